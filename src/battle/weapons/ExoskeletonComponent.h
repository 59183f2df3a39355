#pragma once

#include <vector>

#include "assets/pools/Loan.h"
#include "battle/effects/EffectLevelManager.h"
#include "ecs/world/BattleTurns.h"
#include "engine/scene/Transform.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class Animator;

/// The model that some weapons mount on their actor, with its barrels and their flashes.
class ExoskeletonComponent final : public IComponent, public IBattleTurns {
public:
    static constexpr int32_t effectCnt = 5;

    /// The mounted model; none while the actor wears none.
    Ref<Transform> exoskeleton;
    Ref<Animator> animatorController;
    /// How many barrels were handed out.
    uint32_t curIndex = 0;

    /// Tells the weapon whose model the next frame builds.
    void SetData(const PbProtocol::WeaponInfosData& weapon, const PbProtocol::WeaponSkinData& skin);
    bool GetDirty() const { return dirty; }
    void SetDirty(bool value) { dirty = value; }
    /// Builds the model in place of the last weapon's. False when there is none now.
    bool Rebuild(Transform& mount);

    /// The next barrel, in turn; none without any.
    Transform* GetMuzzleNode();
    /// The next flash that does not play, if any; and the object of the one that was handed out last.
    EffectCtrl* GetMuzzleEffect();
    SceneObject* GetMuzzleEffectObject() const;

    void InternalDestroy() override { ClearModel(); }
    void OnGameOver(GameEntity&) override { ResetComponent(*this); }

private:
    struct Flash {
        LentObject object;
        Ref<EffectCtrl> ctrl;
    };

    void InitModel(Transform& model);
    void MakeFlashes(Transform& pool);
    void ClearModel();

    const PbProtocol::WeaponInfosData* mWeapon = nullptr;
    std::string effectPath;
    bool dirty = false;

    EffectHandle mModel;
    std::vector<Ref<Transform>> shootMuzzleNodes;
    std::vector<Flash> effects;
    size_t preEffectIndex = 0;
};

}  // namespace Quillory
