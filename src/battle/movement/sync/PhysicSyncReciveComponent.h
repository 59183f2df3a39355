#pragma once

#include <vector>

#include "battle/movement/sync/DrHelpUtil.h"
#include "ecs/world/GameComponents.h"

namespace Quillory {

/// On an actor that another client drives and this one reckons.
class PhysicSyncReciveComponent final : public IComponent {
public:
    DrHelpUtil DrUtil;
    /// He was placed; and blending was started anew after that.
    bool dontLerp = false, skipLerp = false;
    /// Real seconds, and milliseconds of his driver.
    float lastTimeStateWasReceived = 0;
    int64_t lastTeleportOwnerTime = 0;

    /// One fixed step of the reckoning.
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
