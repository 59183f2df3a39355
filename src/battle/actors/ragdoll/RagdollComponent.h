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
/// force in newtons that acts for one fixed step.
struct DeathFlight {
    /// Name of the animator's int parameter that is set to 1.
    std::string parameter = "Dead";
    Vector3 direction;
    float impulse = 0, duration = 0, unpin = 0;
    float pinFadeSpeed = 0, muscleFadeSpeed = 0, deadMuscleWeight = 0;
    float sinkTime = 0, sinkDistance = 0;
};

/// The ragdoll that replaces a monster's model while physics moves it. It is borrowed from the scene's pool.
class RagdollComponent final : public IComponent {
public:
    uint64_t OwnerIndex = 0;

    void InitDeathRagdoll(const std::string& path) { modelPath = path; }
    /// Borrows a ragdoll and places it at this position. Returns false if none is available.
    bool SetUp(const Vector3& position, const Quaternion& rotation);
    bool ActiveDeathModel(const Vector3& position, const Quaternion& rotation);
    void ReturnRagdoll2Pool();

    /// Returns the ragdoll. Null if the monster has none, or if the pool has taken it back.
    Ragdoll* Controller() const;
    RagdollState State() const { return eState; }
    bool CanPunchBack() const { return Controller() && eState == RagdollState::None; }
    bool InRagdollSim() const;

    /// Hits a random bone. After `duration` seconds, the monster returns to its pose within `resetTime` seconds.
    void ActivePunchbackRagdoll(const Vector3& hitDir, float force, float duration, float unpin, float resetTime);
    /// Makes the body fly, sink into the ground and return to the pool.
    void ActiveDeathRagdoll(const DeathFlight& flight);
    /// Makes the body fall, get up and return to the pool. Returns false if there is no deep enough drop one metre
    /// ahead.
    bool ActiveFaillingRagdoll(PVE2MonsterFallingComponent& falling);
    /// Moves the body back to its original position within `resetTime` seconds.
    void DeactiveRagdoll(float resetTime);
    void DeactiveRagdollForce();

    void Reactivate(Entity&) override { OwnerIndex = GetEntity()->Index(); }
    void InternalDestroy() override;

private:
    SceneObject* Model() const;
    void Launch(RagdollState state, Routine routine);
    /// Moves the ragdoll to the model's root and resets its weights to full strength.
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
    /// The pool's `ClearCount` when the ragdoll was borrowed.
    int32_t mClearCountWhenBorrowed = 0;
    Ref<SceneObject> modelRoot;
    Ref<Ragdoll> ragdollAnimator;
    Ref<PuppetBehaviour> puppetBehaviour;
    Ref<PVEBehaviourFall> fallBehaviour;
    Ref<Animator> normalAnimator;
    Ref<PuppetBoneFinder> hittableBones;
};

}  // namespace Quillory
