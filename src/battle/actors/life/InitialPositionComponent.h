#pragma once

#include "ecs/world/GameComponents.h"
#include "engine/math/Quaternion.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// Teleports an actor to a position from the server, and updates every component that has its own copy of the position.
/// Components that the actor lacks are skipped.
class InitialPositionComponent final : public IComponent {
public:
    /// Teleports the actor, for example when it spawns or is revived. `timeStamp` is in milliseconds, `viewYRot` in
    /// hundredths of a degree. The rotation doesn't have to be normalised.
    void SetPositionAndRotation(const Vector3& position, Quaternion rotation, int32_t timeStamp, int32_t viewYRot);
    /// Moves the actor to the pose in a message. Does nothing if the message has no position.
    void SetPositionAndRotation(const PbProtocol::ActorPositionData& placement);
    /// Moves only the visible model. `direction` is a quaternion, with each component encoded as (value + 1) * 100.
    void SetOpenShowPositionAndRotation(const Vector3& position, const Vector4& direction);

private:
    void EndFlight();
    void SetTransform(const Vector3& position, const Quaternion& rotation);
    void SetRenderTransform(const Vector3& position, const Quaternion& rotation);
    void SetForward(const Quaternion& rotation);
    void SetDirectSyncState(const Vector3& position, const Quaternion& rotation, int32_t timeStamp, int32_t viewYRot);
    void SetPhysicSyncRecive(const Vector3& position, const Quaternion& rotation);
    void SetAI(const Vector3& position);
};

}  // namespace Quillory
