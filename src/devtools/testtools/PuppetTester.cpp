/*
 * Drives a character with a ragdoll through hits, falls and deaths on request. Movement has two
 * halves: `FixedUpdate` chooses a target position through `MoveBy`, and `Update` moves the
 * transform towards it. `eState` decides whether the character walks or is pushed back, and
 * `HitDir` carries the direction of a hit from the coroutines to `FixedUpdate`. The coroutines
 * activate the ragdoll before they hit its bones, and count their waiting time in fixed steps.
 * `Start` has to run first, because it disables the ragdoll and saves the pose that
 * `RespawnRagdoll` restores.
 */
#include "devtools/testtools/PuppetTester.h"

#include "devtools/testtools/PickAt.h"
#include "engine/application/Application.h"
#include "engine/base/Debug.h"
#include "engine/input/Mouse.h"
#include "engine/math/Random.h"
#include "engine/render/Camera.h"
#include "engine/render/DebugDraw.h"
#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"
#include "engine/tween/Tween.h"

namespace Quillory::TestTools {

namespace {

// Accepts null, so that callers can pass on a failed search without a check of their own.
MuscleHitReceiver* ReceiverOf(const Rigidbody* bone) {
    return bone ? bone->GetComponent<MuscleHitReceiver>() : nullptr;
}

}  // namespace

void PuppetTest::Start() {
    Application::Current().targetFrameRate = 60;
    animator->Play("idle", 0);
    ragdollAnimator->SetMode(RagdollMode::Disabled);
    // `RespawnRagdoll` puts the character back into this pose.
    defaultPos = animator->GetTransform().Position();
    defaultRot = animator->GetTransform().Rotation();
}

void PuppetTest::Update() {
    _updateRenderPos();
    if (Mouse::WentDown(MouseButton::Left)) HitWithMouse();
}

void PuppetTest::_updateRenderPos() {
    if (targetPos == Vector3() || fLerpTime <= 0.00001f) return;
    // Dividing by the time that is left, not by the whole time, keeps the speed constant. With
    // 0.02 s left and frames of 0.01 s, the first frame covers half of the way, and the second the
    // whole rest. The check above prevents a division by zero once the time is used up.
    GetTransform().SetPosition(Lerp(GetTransform().Position(), targetPos, Time::DeltaTime() / fLerpTime));
    fLerpTime -= Time::DeltaTime();
}

void PuppetTest::HitWithMouse() {
    constexpr float kMaxDistance = 100;
    const auto hit = PickAt(Mouse::Position(), kMaxDistance, layers);
    MuscleHitReceiver* receiver = hit ? ReceiverOf(Rigidbody::FindInParents(hit->Object()->GetTransform())) : nullptr;
    // This also covers a missing main camera, since `PickAt` then finds nothing. The next line
    // relies on that.
    if (!receiver) return;
    const Vector3 direction = Camera::Main()->ScreenPointToRay(Mouse::Position()).direction;
    receiver->Hit(ragdollUnPin, direction * ragdollImpulse, hit->point);
    Debug::LogWarning("Hit {0} , Dir = {1}", receiver->Object().Name(),
                      Format("({0:F2}, {1:F2}, {2:F2})", direction.x, direction.y, direction.z));
    if (!bloodGFX) return;
    // The effect faces against the ray, so it points back towards the camera.
    bloodGFX->GetTransform().SetPositionAndRotation(hit->point, Quaternion::LookRotation(-direction));
    bloodGFX->Emit(5);
}

void PuppetTest::FixedUpdate() {
    if (eState == RagdollState::None && Speed > 0) {
        MoveBy(GetTransform().Forward() * Speed * Time::FixedDeltaTime(), 1);
    } else if (eState == RagdollState::BeAttack && HitDir != Vector3()) {
        MoveBy(Vector3{HitDir.x, 0, HitDir.z} * punchBackDistance, -1);
        // Clearing the direction makes this a single push. Otherwise, the character would be
        // pushed again in every fixed step until `eState` changes.
        HitDir = {};
    }
}

void PuppetTest::MoveBy(const Vector3& offset, float forwards) {
    // The offset counts from the current position, so a new call replaces a move that hasn't
    // finished.
    targetPos = GetTransform().Position() + offset;
    fLerpTime = Time::FixedDeltaTime() * LerpTimeInFixedStep;
    animator->SetFloat("AxisX", 0);
    animator->SetFloat("AxisZ", forwards);
    animator->SetFloat("MoveScale", forwards);
}

void PuppetTest::HitRagdollDirect() {
    // Sets the state and checks the old one in one step. A second hit is ignored until the first
    // has ended, so two `OnRagdollStart` routines started here don't overlap.
    if (std::exchange(eState, RagdollState::BeAttack) == RagdollState::BeAttack) return;
    animator->SetTrigger("Hurt1");
    StartCoroutine(OnRagdollStart(ragdollDuration, ragdollFadeTime));
}

void PuppetTest::RespawnRagdoll() {
    SceneObject& character = need(ragdollAnimator->GetTransform().Parent(), "parent of the ragdoll").Object();
    RagdollUtility::SetUpRagdollFromPool(character, *animator, *puppet, *ragdollAnimator, defaultPos, defaultRot);
}

void PuppetTest::ActiveFall() {
    StartCoroutine(ActiveFallRagdoll());
}

void PuppetTest::ActiveRagdollDeath() {
    animator->SetInteger("Dead", 1);
    StartCoroutine(ActiveDeathRagdoll());
}

Routine PuppetTest::Wait(float duration) {
    // The start slightly below zero makes the wait one step longer if the duration is a multiple
    // of the step. With steps of 0.02 s, 0.5 s takes 26 steps: after 25, `elapsed` is 0.4999. A
    // duration of 0 still waits for one step.
    for (float elapsed = -0.0001f; elapsed < duration; elapsed += Time::FixedDeltaTime()) co_await FixedStep{};
}

Routine PuppetTest::ActivateRagdoll() {
    if (ragdollAnimator->Mode() != RagdollMode::Disabled) co_return;
    Debug::LogWarning("Switch Ragdoll To Active , Frame = {0}", Time::FrameCount());
    ragdollAnimator->blendTime = 0;
    ragdollAnimator->SetMode(RagdollMode::Active);
    co_await FixedStep{};
    co_await FixedStep{};
}

void PuppetTest::DisableRagdoll() {
    Debug::Log("Switch Ragdoll To Disable , Frame = {0}", Time::FrameCount());
    ragdollAnimator->SetMode(RagdollMode::Disabled);
}

Routine PuppetTest::OnRagdollStart(float duration, float fadeTime) {
    co_await StartCoroutine(ActivateRagdoll());
    Debug::Log("Active Ragdoll Animation , Frame = {0}", Time::FrameCount());
    const auto& bones = boneRigibodies->rigidbodies;
    // The upper bound is excluded. An empty list gives a null bone, which ends in the error below.
    const Rigidbody* bone = bones.empty() ? nullptr : bones[Random::Range(0, static_cast<int32_t>(bones.size()))].Get();
    MuscleHitReceiver* hitMuscle = ReceiverOf(bone);
    if (!hitMuscle) {
        // The character was set up wrongly, so the test ends here, with the ragdoll still active.
        Debug::LogError("The bone's MuscleHitReceiver is missing");
        // `eState` stays `BeAttack`, so `HitRagdollDirect` ignores later calls.
        co_return;
    }
    HitDir = -GetTransform().Forward();  // `FixedUpdate` also pushes the whole character in this direction.
    // Adding the upward vector tilts a horizontal direction by 45 degrees. The sum isn't
    // normalized, so the impulse is about 1.41 times `ragdollImpulse`.
    hitMuscle->Hit(ragdollUnPin, (Vector3::Up() + HitDir) * ragdollImpulse, bone->Position());
    co_await StartCoroutine(Wait(duration));

    // Return to the animation.
    DisableRagdoll();
    Transform& root = need(ragdollAnimator->TargetRoot(), "target of the ragdoll");
    Tween::LocalMove(root, {}, fadeTime);
    Tween::LocalRotate(root, {}, fadeTime);
    // The tweens aren't awaited, so the character can walk again while its pose still fades back.
    eState = RagdollState::None;
}

/// Hits all bones in the given direction, tilted upwards.
void PuppetTest::HitAllBones(const Vector3& direction) {
    for (const Ref<Rigidbody>& bone : boneRigibodies->rigidbodies) {
        MuscleHitReceiver* hitMuscle = ReceiverOf(bone.Get());
        if (!hitMuscle) continue;
        // Normalizing first removes the influence of the distance, as `ActiveDeathRagdoll` passes
        // a difference of positions. For example, {0, 0, 2} becomes about {0, 0.71, 0.71}.
        HitDir = (direction.Normalized() + Vector3::Up()).Normalized();
        DebugDraw::Ray(GetTransform().Position(), HitDir, {1, 0, 0}, 5);
        hitMuscle->Hit(ragdollUnPin, HitDir * ragdollImpulse, bone->Position());
    }
}

// Leaves the ragdoll active at the end. To return to the animation, the caller has to run
// something like `OnRagdollFinish` as well.
Routine PuppetTest::ActiveFallRagdoll() {
    RagdollUtility::SwitchBehaviour(*ragdollAnimator, RagdollUtility::BehaviourName_Falling);
    if (ragdollAnimator->Mode() == RagdollMode::Disabled) {
        const Transform& root = need(ragdollAnimator->TargetRoot(), "target of the ragdoll");
        ragdollAnimator->Teleport(Vector3(root.Position()), Quaternion(root.Rotation()), true);
        co_await StartCoroutine(ActivateRagdoll());
    }
    ragdollAnimator->Resurrect();
    HitAllBones(GetTransform().Forward());
}

Routine PuppetTest::ActiveDeathRagdoll() {
    // Switch to the default behaviour.
    RagdollUtility::SwitchBehaviour(*ragdollAnimator, RagdollUtility::BehaviourName_Puppet);
    co_await StartCoroutine(ActivateRagdoll());
    ragdollAnimator->Kill();
    HitAllBones(GetTransform().Position() - playerDummy->Position());
    Debug::Log("Active Ragdoll Animation , Frame = {0}", Time::FrameCount());
    co_await StartCoroutine(Wait(ragdollDuration));

    // Disable the ragdoll and, two fixed steps later, also its components.
    DisableRagdoll();
    co_await FixedStep{};
    co_await FixedStep{};
    puppet->SetEnabled(false);
    ragdollAnimator->SetEnabled(false);

    // The corpse sinks into the ground, and is hidden.
    Transform& root = need(ragdollAnimator->TargetRoot(), "target of the ragdoll");
    Tween::Move(root, root.Position() + Vector3::Down() * deadSinkDistance, deadSinkTime);
    // The tween runs on its own, so this wait of the same length keeps the character visible until
    // it has sunk.
    co_await StartCoroutine(Wait(deadSinkTime));
    need(ragdollAnimator->GetTransform().Parent(), "parent of the ragdoll").Object().SetActive(false);
}

Routine PuppetTest::FadeOutPinWeight() {
    while (ragdollAnimator->pinWeight > 0) {
        // At the default speed of 5 per second, a weight of 1 is gone after 0.2 s.
        ragdollAnimator->pinWeight =
            MoveTowards(ragdollAnimator->pinWeight, 0, Time::DeltaTime() * fadeOutPinWeightSpeed);
        co_await NextFrame{};
    }
}

Routine PuppetTest::FadeOutMuscleWeight() {
    while (ragdollAnimator->muscleWeight > 0) {
        // If `deadMuscleWeight` is positive, this keeps writing the weight in every frame, even
        // after reaching it, and so overrides changes made elsewhere.
        ragdollAnimator->muscleWeight =
            MoveTowards(ragdollAnimator->muscleWeight, deadMuscleWeight, Time::DeltaTime() * fadeOutMuscleWeightSpeed);
        co_await NextFrame{};
    }
}

Routine PuppetTest::OnRagdollFinish(float duration) {
    co_await StartCoroutine(Wait(duration));
    ragdollAnimator->SetMode(RagdollMode::Disabled);
    need(ragdollAnimator->TargetRoot(), "target of the ragdoll").SetPositionAndRotation({}, {});
    eState = RagdollState::None;
}

REGISTER_COMPONENT(PuppetTest)

}  // namespace Quillory::TestTools
