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

/// Describes how a killed monster's body is thrown. Times are in seconds, fade speeds per second, and `impulse` is a
/// force in newtons that acts for one fixed step. The `pin` and `muscle` values determine how quickly the body goes
/// limp (see `Ragdoll::pinWeight` and `Ragdoll::muscleWeight`).
struct DeathFlight {
    /// Name of the animator's int parameter that starts the death animation. It is set to 1.
    std::string parameter = "Dead";
    Vector3 direction;
    float impulse = 0, duration = 0, unpin = 0;
    float pinFadeSpeed = 0, muscleFadeSpeed = 0, deadMuscleWeight = 0;
    float sinkTime = 0, sinkDistance = 0;
};

/// The ragdoll that replaces a monster's model while physics moves it. It comes from the scene's
/// `PVE2SceneRagdollPoolComponent`.
class RagdollComponent final : public IComponent {
public:
    uint64_t OwnerIndex = 0;

    void InitDeathRagdoll(const std::string& path) { modelPath = path; }
    /// Takes a ragdoll from the pool and places it at this position. Returns false if none is available.
    bool SetUp(const Vector3& position, const Quaternion& rotation);
    bool ActiveDeathModel(const Vector3& position, const Quaternion& rotation);
    void ReturnRagdoll2Pool();

    /// Returns the ragdoll. Null if the monster has none, or if the pool has taken it back.
    Ragdoll* Controller() const;
    RagdollState State() const { return eState; }
    bool CanPunchBack() const { return Controller() && eState == RagdollState::None; }
    bool InRagdollSim() const;

    /// Lets physics push a random bone of the monster for `duration` seconds. The monster then returns to its pose
    /// within `resetTime` seconds.
    void ActivePunchbackRagdoll(const Vector3& hitDir, float force, float duration, float unpin, float resetTime);
    /// Makes the body fly, sink into the ground and return to the pool.
    void ActiveDeathRagdoll(const DeathFlight& flight);
    /// Makes the body fall over the edge in front of it, get up and return to the pool. Returns false if the ground one
    /// metre ahead isn't low enough for a fall.
    bool ActiveFaillingRagdoll(PVE2MonsterFallingComponent& falling);
    /// Moves the body back to its original position within `resetTime` seconds.
    void DeactiveRagdoll(float resetTime);
    void DeactiveRagdollForce();

    void Reactivate(Entity&) override { OwnerIndex = GetEntity()->Index(); }
    void InternalDestroy() override;

private:
    SceneObject* Model() const;
    void Launch(RagdollState state, Routine routine);
    /// Moves the ragdoll to the model's root, into its animated pose, and resets its weights to full strength.
    void ResetToModel() const;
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
    /// Value of the pool's `ClearCount` when this component took the ragdoll. If it has changed since, the ragdoll is
    /// back in the pool.
    int32_t mClearCountWhenBorrowed = 0;
    Ref<SceneObject> modelRoot;
    Ref<Ragdoll> ragdollAnimator;
    Ref<PuppetBehaviour> puppetBehaviour;
    Ref<PVEBehaviourFall> fallBehaviour;
    Ref<Animator> normalAnimator;
    Ref<PuppetBoneFinder> hittableBones;
};

}  // namespace Quillory
