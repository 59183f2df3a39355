#include "battle/actors/ragdoll/PVEBehaviourFall.h"

#include "battle/queries/RayQueries.h"
#include "engine/animation/Animator.h"
#include "engine/base/Debug.h"
#include "engine/math/Numbers.h"
#include "engine/physics/Physics.h"
#include "engine/ragdoll/Ragdoll.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Time.h"

namespace Quillory {

void PVEBehaviourFall::OnActivate() {
    forceActive = true;
    StopAllCoroutines();
    StartCoroutine(SmoothActivate());
}

/// Makes the physics bodies of the muscles independent of the animation (pin weight). They keep the speed that they had
/// in it.
static void Unpin(Ragdoll& ragdoll) {
    for (Muscle& muscle : ragdoll.Muscles()) {
        muscle.pinWeightMlp = 0;
        muscle.body->SetVelocity(muscle.mappedVelocity);
        muscle.body->SetAngularVelocity(muscle.mappedAngularVelocity);
    }
}

Routine PVEBehaviourFall::SmoothActivate() {
    OnReactivate();
    const Ref<Ragdoll> ragdoll = Controller();
    if (!ragdoll || !ragdoll->IsValid()) co_return;
    if (Animator* animator = ragdoll->TargetAnimator()) {
        // Start the falling animation: either directly, or with a parameter of the animator.
        if (transitionDuration > 0) animator->CrossFade(stateName, transitionDuration, layer, fixedTime);
        else animator->SetInteger(TriggerName, 1);
    }

    Unpin(*ragdoll);

    // Each muscle connects a physics body with a bone of the visible model. Within one second, the bones start to
    // follow the bodies (mapping weight). The pool may destroy the ragdoll before that.
    float passed = 0;
    while (passed < 1 && ragdoll) {
        const float frame = Time::DeltaTime();
        passed += frame;
        for (Muscle& muscle : ragdoll->Muscles()) {
            // Usually still 0, unless something else has raised it.
            muscle.pinWeightMlp = Clamp01(muscle.pinWeightMlp - frame);
            muscle.mappingWeightMlp = Clamp01(muscle.mappingWeightMlp + frame * blendMappingSpeed);
        }
        co_await NextFrame{};
    }
}

void PVEBehaviourFall::OnReactivate() {
    timer = 0;
    endTriggered = false;
}

float PVEBehaviourFall::GroundHeight(const Vector3& position) const {
    RaycastHit hit;
    const bool found =
        Physics::Raycast(position + Vector3::Up() * kRayRise, Vector3::Down(), 200, {raycastLayers}, &hit);
    return found ? hit.distance : INFINITY;
}

void PVEBehaviourFall::OnFixedUpdate(float seconds) {
    if (raycastLayers == 0) Debug::LogWarning("BehaviourFall has no layers to raycast to.");
    Ragdoll& ragdoll = *Controller();
    const Rigidbody& body = *ragdoll.Muscles().front().body;
    // Measured from a point that is `kRayRise` above the body. Infinite if there is no ground below.
    const float height = GroundHeight(body.Position());
    // The body writhes while it is high above the ground.
    BlendPose(ragdoll, height, seconds);

    timer += seconds;
    if (endTriggered || !canEnd || timer < minTime || ragdoll.IsBlending()) return;

    // The fall ends when the body has come to rest, or when it has sunk into the ground or fallen through it.
    const bool hasGround = !std::isinf(height);
    const bool isInGround = height < kRayRise;
    const bool isAtRest = body.Velocity().Length() < maxEndVelocity;
    if (!hasGround || isInGround || isAtRest) End(ragdoll, hasGround);
}

void PVEBehaviourFall::BlendPose(Ragdoll& ragdoll, float height, float seconds) const {
    Animator* animator = ragdoll.TargetAnimator();
    if (!animator) return;
    const float rising = Dot(ragdoll.Muscles().front().body->Velocity(), ragdoll.TargetRoot()->Up());
    const float target = height > writheHeight || rising > writheYVelocity ? 1 : 0;
    animator->SetFloat(blendParameter, MoveTowards(animator->GetFloat(blendParameter), target, blendSpeed * seconds));
}

void PVEBehaviourFall::End(Ragdoll& ragdoll, bool hasGround) {
    endTriggered = true;
    onEnd.Trigger(ragdoll);
    if (Animator* animator = ragdoll.TargetAnimator()) animator->SetInteger(TriggerName, 0);
    if (hasGround) return;

    // The body has fallen through the ground, so the ground is above it. Cast a ray from high above down to the body.
    constexpr float kMaxDepth = 100;
    Transform& root = *ragdoll.TargetRoot();
    const Vector3 at = root.Position();
    Vector3 ground;
    const bool isFound =
        CheckVerticalCollision(at + Vector3::Up() * kMaxDepth, -kMaxDepth, ground) != HitSurface::Nothing;
    if (isFound) return root.SetPosition({at.x, ground.y, at.z});
    Debug::LogWarning("[Falling][{0}][{1}]PVEBehaviourFall Detect InfiniteHeight , But Can't Find Ground , Pos = {2}",
                      Time::FrameCount(), actorEntity ? actorEntity->Index() : 0,
                      Format("({0:F1}, {1:F1}, {2:F1})", at.x, at.y, at.z));
}

// Moves the root of the visible model along with the falling body, so that the animation continues there after the
// fall.
void PVEBehaviourFall::OnLateUpdate(float) {
    Ragdoll& ragdoll = *Controller();
    const Muscle& hips = ragdoll.Muscles().front();
    // Wait until the visible model completely follows the body.
    if (hips.mappingWeightMlp < 1 || hips.body->IsKinematic() || ragdoll.IsBlending()) return;
    Transform& root = *ragdoll.TargetRoot();
    root.SetPosition(root.Position() + hips.body->Position() - hips.target->Position());

    // Keep the root above the ground.
    RaycastHit hit;
    if (!Physics::Raycast(root.Position() + Vector3::Up() * 0.5f, Vector3::Down(), 0.5f, {raycastLayers}, &hit)) return;
    if (hit.point.Finite()) root.SetPosition(hit.point);
    else Debug::LogWarning("Raycasting against a large collider has produced a NaN hit point.");
}

void PVEBehaviourFall::OnResurrect() {
    for (Muscle& muscle : Controller()->Muscles()) muscle.pinWeightMlp = 0;
}

void PVEBehaviourFall::OnMuscleReconnected(Muscle& muscle) {
    muscle.mappingWeightMlp = muscle.muscleWeightMlp = muscle.maxForceMlp = muscle.muscleDamperMlp = 1;
    muscle.pinWeightMlp = 0;
}

REGISTER_COMPONENT(PVEBehaviourFall)

}  // namespace Quillory
