#include "battle/movement/sync/PhysicSyncReciveComponent.h"

#include "engine/math/Numbers.h"
#include "engine/time/Time.h"

namespace Quillory {

void PhysicSyncReciveComponent::CalcPos() {
    DrUtil.DoDr(ToLong(Time::FixedDeltaTime() * 1000));
}

void PhysicSyncReciveComponent::AddState(const PhysicSyncState& state) {
    constexpr size_t kKept = 30;
    if (stateBuffer.size() > 1 && state.mTimeStamp < stateBuffer[0].mTimeStamp) return;
    lastTimeStateWasReceived = static_cast<float>(Time::RealtimeSinceStartup());
    stateBuffer.insert(stateBuffer.begin(), state);
    if (stateBuffer.size() > kKept) stateBuffer.pop_back();
}

void PhysicSyncReciveComponent::Teleport(int64_t networkTimestamp) {
    lastTeleportOwnerTime = networkTimestamp;
    ClearStateBuffs();
    dontLerp = true;
}

REGISTER_ENTITY_COMPONENT(PhysicSyncReciveComponent)

}  // namespace Quillory
