#pragma once

#include <vector>

#include "battle/movement/sync/DrHelpUtil.h"
#include "ecs/world/GameComponents.h"

namespace Quillory {

/// Attached to an actor that another client controls. Estimates the actor's movement by dead reckoning.
class PhysicSyncReciveComponent final : public IComponent {
public:
    DrHelpUtil DrUtil;
    /// `dontLerp`: set when the actor is moved to a new position without interpolation. `skipLerp`: set when
    /// `RestartLerping` is called after that.
    bool dontLerp = false, skipLerp = false;
    /// `lastTimeStateWasReceived`: when the last state arrived, in seconds of real time. `lastTeleportOwnerTime`: when
    /// the actor last teleported, in milliseconds of the controlling client's clock.
    float lastTimeStateWasReceived = 0;
    int64_t lastTeleportOwnerTime = 0;

    /// Advances dead reckoning by one fixed step.
    void CalcPos();

    /// The last 30 states, newest first. Dead reckoning doesn't use them.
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
