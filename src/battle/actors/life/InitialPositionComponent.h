#pragma once

#include "ecs/world/GameComponents.h"
#include "engine/math/Quaternion.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// Puts an actor where the server says, with all that keeps a position of its own. What he lacks is passed over.
class InitialPositionComponent final : public IComponent {
public:
    /// The time is in milliseconds, the yaw in hundredths of a degree. The rotation needs no length of 1.
    void SetPositionAndRotation(const Vector3& position, Quaternion rotation, int32_t timeStamp, int32_t viewYRot);
    /// Puts the actor where the message says; nothing happens without a position.
    void SetPositionAndRotation(const PbProtocol::ActorPositionData& placement);
    /// Moves only what is seen of the actor. The direction is a rotation as it travels.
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
