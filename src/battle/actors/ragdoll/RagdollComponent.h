#pragma once

#include <string>

#include "ecs/world/GameEntity.h"
#include "engine/math/Quaternion.h"
#include "engine/scene/Routine.h"

namespace Quillory {

class Animator;
class PuppetBehaviour;
class PuppetBoneFinder;
class PVE2MonsterFallingComponent;
class PVE2SceneRagdollPoolComponent;
class PVEBehaviourFall;
class Ragdoll;
class SceneObject;

enum class RagdollState { None = 0, BeAttack = 1, DeadFly = 2, Fall = 3 };

/// How a body is thrown. Forces are newtons for one step, times are seconds, and weights fade so much in a second.
struct DeathFlight {
    /// The animator's int that is set to 1.
    std::string parameter = "Dead";
    Vector3 direction;
    float impulse = 0, duration = 0, unpin = 0;
    float pinFadeSpeed = 0, muscleFadeSpeed = 0, deadMuscleWeight = 0;
    float sinkTime = 0, sinkDistance = 0;
};

/// The body that the physics moves in place of a monster's model. It is borrowed from the scene's pool.
class RagdollComponent final : public IComponent {
public:
    uint64_t OwnerIndex = 0;

    void InitDeathRagdoll(const std::string& path) { modelPath = path; }
    /// Borrows a ragdoll and puts it there. False when the pool has none left.
    bool SetUp(const Vector3& position, const Quaternion& rotation);
    bool ActiveDeathModel(const Vector3& position, const Quaternion& rotation);
    void ReturnRagdoll2Pool();

    /// The ragdoll; none while it has none, also when the pool has taken that back.
    Ragdoll* Controller() const;
    RagdollState State() const { return eState; }
    bool CanPunchBack() const { return Controller() && eState == RagdollState::None; }
    bool InRagdollSim() const;

    /// Hits one bone, and recovers after the duration.
    void ActivePunchbackRagdoll(const Vector3& hitDir, float force, float duration, float unpin, float resetTime);
    /// Lets the body fly, sink into the ground and go back to the pool.
    void ActiveDeathRagdoll(const DeathFlight& flight);
    /// Lets the body fall, get up and go back to the pool. False unless the ground a metre ahead lies far enough below.
    bool ActiveFaillingRagdoll(PVE2MonsterFallingComponent& falling);
    /// Takes the body back to its place in so many seconds.
    void DeactiveRagdoll(float resetTime);
    void DeactiveRagdollForce();

    void Reactivate(Entity&) override { OwnerIndex = GetEntity()->Index(); }
    void InternalDestroy() override;

private:
    SceneObject* Model() const;
    void Launch(RagdollState state, Routine routine);
    /// Puts the ragdoll at the model's root, at full strength.
    void Brace() const;
    void HitAllBones(float unpin, const Vector3& force) const;
    void ShowFlash(bool on) const;
    void SwitchPhysicsOff() const;
    Routine PunchBack(Vector3 force, float duration, float unpin, float resetTime);
    Routine Die(DeathFlight flight);
    Routine Fade(float Ragdoll::*weight, float to, float speed);
    Routine Fall(Ref<PVE2MonsterFallingComponent> falling);

    std::string modelPath;
    RagdollState eState = RagdollState::None;
    Ref<PVE2SceneRagdollPoolComponent> ragdollPoolComp;
    /// The pool's count of clearings when the model was borrowed.
    int32_t mBorrowedIn = 0;
    Ref<SceneObject> modelRoot;
    Ref<Ragdoll> ragdollAnimator;
    Ref<PuppetBehaviour> puppetBehaviour;
    Ref<PVEBehaviourFall> fallBehaviour;
    Ref<Animator> normalAnimator;
    Ref<PuppetBoneFinder> hittableBones;
};

}  // namespace Quillory
