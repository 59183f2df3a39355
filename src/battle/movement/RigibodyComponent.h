#pragma once

#include "ecs/world/GameComponents.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

/// The body and capsule of an actor, and how he moves at present. Without a body nothing happens.
class RigibodyComponent final : public IComponent {
public:
    Ref<Rigidbody> rigidbody;
    Ref<CapsuleCollider> collider;
    /// The last step, in metres; a direction for a remote player.
    Vector3 moveDir;
    bool noGravityLock = false;
    float gravityScale = 1;
    /// The skill movement in force.
    PbProtocol::ESkillActionType ActiveActionId = PbProtocol::ESAT_Normal;
    PbProtocol::EActorSimStateType ActorSimState = PbProtocol::EASST_Normal;
    /// The simulation of the new sync mode has him in the air.
    bool SimulateFreeFall = false;

    void SetRigidbody(Rigidbody* body) { rigidbody = body; }
    bool isRigidbodyNull() const { return !rigidbody; }
    void SetCollider(CapsuleCollider* capsule) { collider = capsule; }
    CapsuleCollider* GetCollider() const { return collider.Get(); }

    bool IsGravity() const { return rigidbody && rigidbody->UseGravity(); }
    bool IsUseGravity() const { return IsGravity(); }
    /// The first heeds `noGravityLock`.
    void SetIsGravity(bool on);
    void SetGravity(bool on);
    Vector3 GetRealGravity() const;
    /// A negative value undoes the positive one, here and in the next.
    void ChangeGravityScale(float value);
    void ChangeActorColliderSize(float sizeScale, const Vector3& centerOffset);

    void SetKinematic(bool kinematic);
    /// Not for a kinematic body.
    void SetVelocity(const Vector3& velocity);
    float GetMass() const { return rigidbody ? rigidbody->Mass() : 1; }
    void SetMass(float mass);

    /// The body shares them with the root of the `TransformComponent`.
    Vector3 GetPosition() const { return rigidbody ? rigidbody->Position() : Vector3(); }
    void SetPosition(const Vector3& position);
    void MovePosition(const Vector3& position) { SetPosition(position); }
    void SetRotation(const Quaternion& rotation);

    bool IsOnPhysicsMover() const { return m_bOnPhysicsMover; }
    void SetOnPhysicsMover(bool on) { m_bOnPhysicsMover = on; }

    /// A red copy of the body's child "DebugNode", to show where the server has him.
    void SetUpNetShadowDebugNode();
    void SetNetPlayerPos(const Vector3& position);

    void InternalDestroy() override;

private:
    bool m_bOnPhysicsMover = false;
    Ref<Transform> serverPlayerDebugNode;
};

}  // namespace Quillory
