#pragma once

#include "ecs/world/GameComponents.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

/// The body and capsule of an actor. Without a body nothing happens.
class RigibodyComponent final : public IComponent {
public:
    Ref<Rigidbody> rigidbody;
    Ref<CapsuleCollider> collider;
    bool noGravityLock = false;
    /// The skill movement in force.
    PbProtocol::ESkillActionType ActiveActionId = PbProtocol::ESAT_Normal;

    CapsuleCollider* GetCollider() const { return collider.Get(); }
    float GetMass() const { return rigidbody ? rigidbody->Mass() : 1; }
    bool IsGravity() const { return rigidbody && rigidbody->UseGravity(); }
    /// The first heeds `noGravityLock`.
    void SetIsGravity(bool on) {
        if (!on || !noGravityLock) SetGravity(on);
    }
    void SetGravity(bool on) {
        if (rigidbody) rigidbody->SetUseGravity(on);
    }
    void SetKinematic(bool kinematic) {
        if (rigidbody) rigidbody->SetKinematic(kinematic);
    }
    void SetVelocity(const Vector3& velocity) {
        if (rigidbody && !rigidbody->IsKinematic()) rigidbody->SetVelocity(velocity);
    }
};

}  // namespace Quillory
