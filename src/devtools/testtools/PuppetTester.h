#pragma once

#include "battle/actors/ragdoll/RagdollComponent.h"
#include "battle/actors/ragdoll/RagdollUtility.h"
#include "engine/animation/Animator.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Rigidbody.h"

namespace Quillory::TestTools {

/// Attached to the root of a character with a ragdoll. Lets a developer test hits, falls and deaths outside a battle.
class PuppetTest final : public Component {
public:
    /// Marks the position of the attacker who deals the fatal blow.
    Ref<Transform> playerDummy;
    Ref<Animator> animator;
    Ref<Ragdoll> ragdollAnimator;
    Ref<PuppetBehaviour> puppet;
    Ref<PuppetBoneFinder> boneRigibodies;
    Ref<ParticleSystem> bloodGFX;
    /// Layers that can be hit with the mouse.
    uint32_t layers = ~0u;
    /// Distances in this class are in metres, and times in seconds.
    float Speed = 1, punchBackDistance = 0.5f;
    int32_t LerpTimeInFixedStep = 1;
    float ragdollImpulse = 1, ragdollDuration = 0.5f, ragdollFadeTime = 0.1f, ragdollUnPin = 5;
    float fadeOutPinWeightSpeed = 5, fadeOutMuscleWeightSpeed = 5, deadMuscleWeight = 0.3f;
    float deadSinkDistance = 1, deadSinkTime = 1;
    FIELDS(PuppetTest, playerDummy, animator, ragdollAnimator, puppet, boneRigibodies, bloodGFX, layers, Speed,
           punchBackDistance, LerpTimeInFixedStep, ragdollImpulse, ragdollDuration, ragdollFadeTime, ragdollUnPin,
           fadeOutPinWeightSpeed, fadeOutMuscleWeightSpeed, deadMuscleWeight, deadSinkDistance, deadSinkTime)

    void HitRagdollDirect();
    void RespawnRagdoll();
    void ActiveFall();
    void ActiveRagdollDeath();
    METHODS(PuppetTest, HitRagdollDirect, RespawnRagdoll, ActiveFall, ActiveRagdollDeath)

    Routine FadeOutPinWeight();
    /// Moves the muscle weight towards `deadMuscleWeight`. The routine only ends on its own if `deadMuscleWeight` is 0.
    Routine FadeOutMuscleWeight();
    Routine OnRagdollFinish(float duration);

    RagdollState eState = RagdollState::None;

protected:
    void Start() override;
    void Update() override;
    void FixedUpdate() override;

private:
    void _updateRenderPos();
    /// Hits the part of the character that the developer has clicked. This pushes it, and lowers the weight that pins
    /// it to its animation by `ragdollUnPin`.
    void HitWithMouse();
    void MoveBy(const Vector3& offset, float forwards);
    void HitAllBones(const Vector3& direction);
    void DisableRagdoll();

    Routine Wait(float duration);
    /// Unless the ragdoll is already active, activates it and waits for two fixed steps.
    Routine ActivateRagdoll();
    /// Hits a random bone from the front. After `duration` seconds, returns to the animation within `fadeTime` seconds.
    Routine OnRagdollStart(float duration, float fadeTime);
    Routine ActiveFallRagdoll();
    /// Kills the character: it falls down, sinks into the ground, and is hidden.
    Routine ActiveDeathRagdoll();

    /// Direction of the last hit; zero once the character has been pushed back.
    Vector3 HitDir;
    /// Position to which the character is moving; zero before the first move.
    Vector3 targetPos;
    float fLerpTime = 0;
    Vector3 defaultPos;
    Quaternion defaultRot;
};

}  // namespace Quillory::TestTools
