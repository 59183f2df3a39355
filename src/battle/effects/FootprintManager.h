#pragma once

#include "battle/effects/EffectLevelManager.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// Shows dust or an ink splash at each footstep of an actor.
class FootprintManager final : public Component, public IManager {
public:
    static constexpr const char* Path = "Prefab/GFX/Game/GFX_Common_FootDust_001";
    static constexpr const char* inkMoveDustPath = "PrefabManagement/High/AmmoNew/GFX_PS_Run";

    static FootprintManager* Instance();

    bool Init() override;
    void Terminate() override { ReleaseMemory(); }

    /// Shows a footprint of dust, unless `forward` is zero or there are five footprints already.
    void CreateFootprint(const Vector3& position, const Vector3& forward, const GameEntity* gameEntity);
    void CreateInkFootprint(PbProtocol::EInkCellState nChannel, const Vector3& position, const Vector3& forward,
                            const GameEntity* owner);
    /// Makes the existing footprints disappear a little earlier than usual. To remove them immediately, use
    /// `ReleaseMemory`.
    void ClearFootprints();
    /// Removes all footprints immediately.
    void ReleaseMemory();

protected:
    void Update() override;

private:
    struct FootprintGfxInfo {
        EffectHandle effect;
        Ref<SceneObject> gameObject;
        float leftTime = 0;
    };

    void FootprintCountDown();

    std::vector<FootprintGfxInfo> FootprintList;
    double LastUpdateTime = 0;
};

}  // namespace Quillory
