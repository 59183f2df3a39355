#include "battle/actors/ragdoll/RagdollComponent.h"

#include "battle/BattleWorld.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/actors/ragdoll/PVE2MonsterFallingComponent.h"
#include "battle/actors/ragdoll/PVE2SceneRagdollPoolComponent.h"
#include "battle/actors/ragdoll/PVEBehaviourFall.h"
#include "battle/actors/ragdoll/RagdollUtility.h"
#include "battle/queries/RayQueries.h"
#include "engine/animation/Animator.h"
#include "engine/base/Debug.h"
#include "engine/math/Numbers.h"
#include "engine/math/Random.h"
#include "engine/render/Renderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Time.h"
#include "engine/tween/Tween.h"

namespace Quillory {
namespace {

/// Returns the number of fixed steps after which more than `seconds` seconds have passed.
int32_t RagdollStepsOf(float seconds) {
    return ToInt(std::ceil((seconds + 0.0001f) / Time::FixedDeltaTime()));
}

/// Hits a bone. Returns false if the bone doesn't react to hits.
bool HitRagdollBone(const Ref<Rigidbody>& bone, float unpin, const Vector3& force) {
    auto* receiver = bone ? bone->GetComponent<MuscleHitReceiver>() : nullptr;
    if (receiver) receiver->Hit(unpin, force, bone->GetTransform().Position());
    return receiver != nullptr;
}

}  // namespace

SceneObject* RagdollComponent::Model() const {
    const bool isStillBorrowed = ragdollPoolComp && ragdollPoolComp->ClearCount() == mClearCountWhenBorrowed;
    return isStillBorrowed ? modelRoot.Get() : nullptr;
}

Ragdoll* RagdollComponent::Controller() const {
    return Model() ? ragdollAnimator.Get() : nullptr;
}

bool RagdollComponent::InRagdollSim() const {
    const Ragdoll* ragdoll = Controller();
    return ragdoll &&
           (eState != RagdollState::None || ragdoll->Mode() == RagdollMode::Active || ragdoll->IsSwitchingMode());
}

bool RagdollComponent::SetUp(const Vector3& position, const Quaternion& rotation) {
    ReturnRagdoll2Pool();
    ragdollPoolComp = GetSceneComponent<PVE2SceneRagdollPoolComponent>();
    modelRoot = ragdollPoolComp ? ragdollPoolComp->GetRagdoll(modelPath) : nullptr;
    if (!modelRoot) return false;
    // `Model` needs this number to notice that the pool has taken the ragdoll back.
    mClearCountWhenBorrowed = ragdollPoolComp->ClearCount();

    normalAnimator = modelRoot->GetComponentInChildren<Animator>(/*withInactive=*/true);
    puppetBehaviour = modelRoot->GetComponentInChildren<PuppetBehaviour>(/*withInactive=*/true);
    ragdollAnimator = puppetBehaviour ? puppetBehaviour->Controller() : nullptr;
    if (!normalAnimator || !ragdollAnimator || !ragdollAnimator->TargetRoot()) {
        Debug::LogError("Ragdoll SetUp Failed , modelPath = {0}", modelPath);
        ReturnRagdoll2Pool();
        return false;
    }

    fallBehaviour = modelRoot->GetComponentInChildren<PVEBehaviourFall>(/*withInactive=*/true);
    if (fallBehaviour) fallBehaviour->SetActorEntity(GetEntity());
    hittableBones = ragdollAnimator->GetComponent<PuppetBoneFinder>();
    RagdollUtility::SetUpRagdollFromPool(*modelRoot, *normalAnimator, *puppetBehaviour, *ragdollAnimator, position,
                                         rotation);
    ShowFlash(false);
    return true;
}

bool RagdollComponent::ActiveDeathModel(const Vector3& position, const Quaternion& rotation) {
    if (!Model()) return false;
    modelRoot->SetActive(true);
    modelRoot->GetTransform().SetPositionAndRotation(position, rotation);
    return true;
}

void RagdollComponent::ReturnRagdoll2Pool() {
    SceneObject* model = Model();
    modelRoot = nullptr;
    eState = RagdollState::None;
    if (!model) return;
    model->SetActive(false);
    ragdollPoolComp->ReleaseRagdoll(modelPath, model);
}

void RagdollComponent::DeactiveRagdoll(float resetTime) {
    if (!Controller() || eState == RagdollState::None) return;
    Tween::LocalMove(*ragdollAnimator->TargetRoot(), {}, resetTime);
    Tween::LocalRotate(*ragdollAnimator->TargetRoot(), {}, resetTime);
    DeactiveRagdollForce();
}

void RagdollComponent::DeactiveRagdollForce() {
    if (!Controller()) return;
    ragdollAnimator->DisableImmediately();
    eState = RagdollState::None;
}

void RagdollComponent::InternalDestroy() {
    DeactiveRagdollForce();
    ReturnRagdoll2Pool();
}

// Starts the routine on the ragdoll, not on the monster. So it ends when the ragdoll returns to its pool.
void RagdollComponent::Launch(RagdollState state, Routine routine) {
    eState = state;
    ragdollAnimator->StopAllCoroutines();
    ragdollAnimator->StartCoroutine(std::move(routine));
}

void RagdollComponent::ResetToModel() const {
    Ragdoll& ragdoll = *ragdollAnimator;
    ragdoll.Teleport(modelRoot->GetTransform().Position(), modelRoot->GetTransform().Rotation(),
                     /*moveToTarget=*/true);
    ragdoll.pinWeight = ragdoll.muscleWeight = 1;
    ragdoll.blendTime = 0;
}

void RagdollComponent::HitAllBones(float unpin, const Vector3& force) const {
    if (!hittableBones) return;
    for (const Ref<Rigidbody>& bone : hittableBones->rigidbodies) HitRagdollBone(bone, unpin, force);
}

void RagdollComponent::ShowFlash(bool on) const {
    for (Renderer* renderer : ragdollAnimator->TargetRoot()->Object().GetComponentsInChildren<Renderer>()) {
        renderer->properties.SetColor("_FresnalColor", on ? Color::White() : Color::Black());
        renderer->properties.SetFloat("_FresnalIntensity", on ? 0.85f : 0);
    }
}

void RagdollComponent::SwitchPhysicsOff() const {
    if (puppetBehaviour) puppetBehaviour->SetEnabled(false);
    ragdollAnimator->SetEnabled(false);
}

void RagdollComponent::ActivePunchbackRagdoll(const Vector3& hitDir, float force, float duration, float unpin,
                                              float resetTime) {
    if (CanPunchBack()) Launch(RagdollState::BeAttack, PunchBack(hitDir * force, duration, unpin, resetTime));
}

/// Hits a random bone, so that the body staggers for `duration` seconds. The higher `unpin`, the more the body gives
/// way to the hit. Then the animation takes over again, and the body returns to its place within `resetTime` seconds.
Routine RagdollComponent::PunchBack(Vector3 force, float duration, float unpin, float resetTime) {
    ResetToModel();
    // Let the physics simulation run for two steps before the hit.
    ragdollAnimator->SetMode(RagdollMode::Active);
    co_await FixedStep{};
    co_await FixedStep{};

    const auto bones = static_cast<int32_t>(hittableBones ? hittableBones->rigidbodies.size() : 0);
    if (bones == 0 || !HitRagdollBone(hittableBones->rigidbodies[Random::Range(0, bones)], unpin, force)) {
        DeactiveRagdollForce();
        co_return;
    }
    for (int32_t steps = RagdollStepsOf(duration); steps > 0; --steps) co_await FixedStep{};
    DeactiveRagdoll(resetTime);
}

void RagdollComponent::ActiveDeathRagdoll(const DeathFlight& flight) {
    if (!Controller()) return;
    normalAnimator->SetInteger(flight.parameter, 1);
    puppetBehaviour->canGetUp = false;
    Launch(RagdollState::DeadFly, Die(flight));
}

Routine RagdollComponent::Die(DeathFlight flight) {
    // Let the new behaviour run for two steps before the hit. If the physics simulation was disabled, let it also run
    // for two steps.
    Ragdoll& ragdoll = *ragdollAnimator;
    RagdollUtility::SwitchBehaviour(ragdoll, RagdollUtility::BehaviourName_Puppet);
    co_await FixedStep{};
    co_await FixedStep{};
    ResetToModel();
    if (ragdoll.Mode() == RagdollMode::Disabled) {
        ragdoll.SetMode(RagdollMode::Active);
        co_await FixedStep{};
        co_await FixedStep{};
    }

    // The hit hurls the body away. It flashes for a moment, and goes limp.
    ShowFlash(true);
    ragdoll.StartCoroutine(Fade(&Ragdoll::pinWeight, 0, flight.pinFadeSpeed));
    ragdoll.StartCoroutine(Fade(&Ragdoll::muscleWeight, flight.deadMuscleWeight, flight.muscleFadeSpeed));
    HitAllBones(flight.unpin, flight.direction * flight.impulse);
    ragdoll.Kill();
    for (int32_t step = 0; step < RagdollStepsOf(flight.duration); ++step) {
        if (step == PVE2GamePlayConstant::Get().MonsterHitEffectFrameCount) ShowFlash(false);
        co_await FixedStep{};
    }

    // Let the body sink into the ground.
    SwitchPhysicsOff();
    Transform& body = *ragdoll.TargetRoot();
    Tween::Move(body, body.Position() + Vector3::Down() * flight.sinkDistance, flight.sinkTime);
    for (int32_t steps = RagdollStepsOf(flight.sinkTime); steps > 0; --steps) co_await FixedStep{};
    ReturnRagdoll2Pool();
}

Routine RagdollComponent::Fade(float Ragdoll::*weight, float to, float speed) {
    Ragdoll* ragdoll = Controller();
    while (ragdoll && ragdoll->*weight > 0) {
        ragdoll->*weight = MoveTowards(ragdoll->*weight, to, Time::DeltaTime() * speed);
        co_await NextFrame{};
        // The pool may have taken the ragdoll back in the meantime.
        ragdoll = Controller();
    }
}

bool RagdollComponent::ActiveFaillingRagdoll(PVE2MonsterFallingComponent& falling) {
    if (!Controller() || !fallBehaviour) return false;
    const PVE2GamePlayConstant& tuning = PVE2GamePlayConstant::Get();
    const Vector3 nextPosition = modelRoot->GetTransform().Position() + modelRoot->GetTransform().Forward();
    const Vector3 above = nextPosition + Vector3::Up() * tuning.MonsterBornHeightSearchOffset;
    constexpr float kMaxDepth = 30;
    Vector3 ground;
    const bool isFound =
        CheckVerticalCollisionNearPlayerPos(nextPosition, above, -kMaxDepth, ground) == HitSurface::Ground &&
        ground != Vector3();
    if (!isFound || nextPosition.y - ground.y <= tuning.MonsterFallHeight) return false;

    puppetBehaviour->canGetUp = true;
    Launch(RagdollState::Fall, Fall(&falling));
    return true;
}

Routine RagdollComponent::Fall(Ref<PVE2MonsterFallingComponent> falling) {
    Ragdoll& ragdoll = *ragdollAnimator;
    RagdollUtility::SwitchBehaviour(ragdoll, RagdollUtility::BehaviourName_Falling);
    while (fallBehaviour && !fallBehaviour->IsActiveAndEnabled()) co_await FixedStep{};
    ResetToModel();
    if (ragdoll.Mode() == RagdollMode::Disabled) {
        ragdoll.SetMode(RagdollMode::Active);
        co_await FixedStep{};
    }

    // Push the body over the edge.
    constexpr float kUnpin = 5, kForce = 1000;
    HitAllBones(kUnpin, (modelRoot->GetTransform().Forward() + Vector3::Up()).Normalized() * kForce);
    while (fallBehaviour && fallBehaviour->IsActiveAndEnabled()) co_await FixedStep{};

    // The body has landed, and `puppetBehaviour` lets the monster get up. Keep the body at this height until the
    // monster stands again (`PuppetState::Puppet`).
    Transform& body = *ragdoll.TargetRoot();
    const float getUpHeight = body.Position().y;
    for (const Muscle& muscle : ragdoll.Muscles()) muscle.body->SetVelocity(Scale(muscle.body->Velocity(), {1, 0, 1}));
    while (puppetBehaviour && puppetBehaviour->State() != PuppetState::Puppet) {
        body.SetPosition({body.Position().x, getUpHeight, body.Position().z});
        co_await FixedStep{};
    }

    if (puppetBehaviour) SwitchPhysicsOff();
    else Debug::LogWarning("[Falling][{0}][{1}]puppetBehaviour == null", Time::FrameCount(), OwnerIndex);
    if (falling) falling->OnFinish();
    ReturnRagdoll2Pool();
}

REGISTER_ENTITY_COMPONENT(RagdollComponent)

}  // namespace Quillory
