#pragma once

#include <map>

#include "battle/effects/EffectLevelManager.h"
#include "ecs/world/GameEntity.h"
#include "ui/battleinfo/modes/IngameCowBattleView.h"
#include "ui/hud/common/PooledUIObject.h"
#include "ui/hud/common/UIController.h"

namespace Quillory {

struct CowHatPreCreateEvent;

/// The minimap of the cowboy modes, in which players fight for a hat. Shows where the hat and the mystery boxes are.
/// Also marks the hat's position in the scene.
class CowBattleMiniMapController final : public UIController<IngameCowBattleView> {
public:
    void OnDestroy() override;

private:
    enum class CowHatState { None, PreCreate, Create, PickUp };

    static constexpr const char* PROFILER_MARKER = "CowBattleMiniMapController::Update";

    void SetUp() override;
    void Attach() override;
    void Tick() override;

    Vector3 WorldToMap(const Vector3& point) const { return {point.x * MiniMapRatio, point.z * MiniMapRatio, 0}; }
    void UpdatePlayerPosition(const Transform& root);
    void UpdateCowHatPosition(const Vector3& hat) const;
    void UpdateCowHatDirection(const Vector3& hat) const;

    void OnHatAnnounced(const CowHatPreCreateEvent& event);
    void OnHatCreated(const EvtParam& event);
    void OnHatTaken(const EvtParam& event);
    void SetHatState(CowHatState state);
    void ShowPreCreateGFX(Transform& parent);
    void RemoveGFX();

    void OnBoxCreated(const EvtParam& event);
    void OnBoxRemoved(const EvtParam& event);

    /// Scale of the map, in map units per metre.
    float MiniMapRatio = 0;
    Vector3 playerLastPosition, preCreatePosition;
    CowHatState currentState = CowHatState::None;
    /// The hat or, once picked up, the player wearing it.
    EntityRef cowHatEntity;
    PooledObject CowHatPreCreateNode;
    EffectHandle CowHatPreCreateGFX;
    /// Markers for the mystery boxes, by the entity index of the box.
    std::map<uint64_t, PooledUIObject> MysteriousBoxs;
};

}  // namespace Quillory
