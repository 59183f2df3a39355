#pragma once

#include <vector>

#include "battle/movement/sync/DrHelpUtil.h"
#include "ecs/world/GameComponents.h"

namespace Quillory {

/// On an actor that another client drives and this one reckons.
class PhysicSyncReciveComponent final : public IComponent {
public:
    DrHelpUtil DrUtil;
    /// Whether the actor was placed; and whether blending was started anew after that.
    bool dontLerp = false, skipLerp = false;
    /// When the last state came: in real seconds, and in milliseconds of the actor's driver.
    float lastTimeStateWasReceived = 0;
    int64_t lastTeleportOwnerTime = 0;

    /// Does one fixed step of the reckoning.
    void CalcPos();

    /// The last 30 states, the newest first. The reckoning does not need them.
    const std::vector<PhysicSyncState>& States() const { return stateBuffer; }
    void AddState(const PhysicSyncState& state);
    void ClearStateBuffs() { stateBuffer.clear(); }
    void Teleport(int64_t networkTimestamp);
    void RestartLerping() { skipLerp = skipLerp || dontLerp; }
    void ResetLerp() { dontLerp = skipLerp = false; }

private:
    std::vector<PhysicSyncState> stateBuffer;
};

}  // namespace Quillory
