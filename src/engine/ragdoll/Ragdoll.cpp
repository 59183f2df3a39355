#include "engine/ragdoll/Ragdoll.h"

#include "engine/animation/Animator.h"
#include "engine/math/Numbers.h"
#include "engine/ragdoll/RagdollBehaviour.h"
#include "engine/ragdoll/RagdollRig.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/StageMembers.h"
#include "engine/time/Time.h"

namespace Quillory {

namespace {

constexpr size_t kMaxMuscles = 64;

/// Returns what is wrong with the muscles; empty if they are valid.
std::string FindError(const std::vector<Muscle>& muscles, const Transform* targetRoot) {
    if (!targetRoot) return "it has no target root";
    if (muscles.empty() || muscles.size() > kMaxMuscles) return Format("it needs 1 to {0} muscles", kMaxMuscles);
    for (int i = 0; i < std::ssize(muscles); ++i) {
        const Muscle& muscle = muscles[i];
        if (!muscle.body || !muscle.target) return Format("muscle {0} has no body or no target", i);
        if (i == 0 ? muscle.parent != -1 : muscle.parent < 0 || muscle.parent >= i)
            return Format("the parent of muscle {0} must be an earlier muscle", i);
        if (muscle.target == targetRoot || !muscle.target->IsChildOf(*targetRoot) ||
            muscle.body->GetTransform().IsChildOf(*targetRoot)) {
            return Format("the target of muscle {0} must be below the target root, and its body must not", i);
        }
    }
    return {};
}

/// Returns the number of joints between two muscles.
int JointsBetween(const std::vector<Muscle>& muscles, int a, int b) {
    int joints = 0;
    for (; a != b; ++joints) {
        int& later = a > b ? a : b;
        later = muscles[later].parent;
    }
    return joints;
}

}  // namespace

Ragdoll::Ragdoll() = default;
Ragdoll::~Ragdoll() = default;

template <class Call>
void Ragdoll::Notify(const char* hook, Call&& call) {
    for (size_t i = 0; i < mBehaviours.size() && Alive(); ++i) {
        RagdollBehaviour* behaviour = mBehaviours[i].Get();
        if (behaviour && behaviour->IsActiveAndEnabled())
            CallGuarded(typeid(*behaviour), hook, [&] { call(*behaviour); });
    }
}

void Ragdoll::Awake() {
    if (!mRig && (mTargetRoot || !mMuscles.empty())) Assemble();
}

void Ragdoll::SetUp(Transform& targetRoot, std::vector<Muscle> muscles) {
    mTargetRoot = &targetRoot;
    mMuscles = std::move(muscles);
    Assemble();
    if (IsActiveAndEnabled()) Restart();
}

void Ragdoll::Assemble() {
    mRig.reset();
    if (const std::string error = FindError(mMuscles, TargetRoot()); !error.empty()) {
        return Debug::LogError("The ragdoll {0} is broken: {1}", Object().Name(), error);
    }
    mRig = std::make_unique<RagdollRig>(*this);
    for (size_t i = 0; i < mMuscles.size(); ++i) {
        SceneObject& object = mMuscles[i].body->Object();
        auto* receiver = object.GetComponent<MuscleHitReceiver>();
        if (!receiver) receiver = &object.AddComponent<MuscleHitReceiver>();
        receiver->mRagdoll = this;
        receiver->mMuscle = i;
    }
}

bool Ragdoll::IsValid() const {
    return mRig && Alive() && mTargetRoot &&
           std::ranges::all_of(mMuscles, [](const Muscle& muscle) { return muscle.body && muscle.target; });
}

void Ragdoll::OnEnable() {
    StageMembers<FrameStage::Ragdolls, Ragdoll, &Ragdoll::Pose>::Join(*this);
    Restart();
    if (std::exchange(mWasEnabled, true))
        Notify("OnReactivate", [](RagdollBehaviour& behaviour) { behaviour.OnReactivate(); });
}

void Ragdoll::Restart() {
    FindBehaviours();
    if (!IsValid()) return;
    mBlend = WantsActive() ? 1 : 0;
    ReadAnimation();
    for (MusclePose& pose : mRig->poses) pose.ResetMappedVelocities();
    PlaceBodiesAtGoals();
    ApplyMode();
}

void Ragdoll::OnDisable() {
    if (mRig) mRig->SetRunning(false);
    if (!mAlive) SetAnimatorEnabled(false);
}

void Ragdoll::FindBehaviours() {
    const Transform* parent = GetTransform().Parent();
    for (auto* behaviour : (parent ? parent->Object() : Object()).GetComponentsInChildren<RagdollBehaviour>(true))
        behaviour->Controller();
}

const std::vector<Ref<RagdollBehaviour>>& Ragdoll::Behaviours() {
    FindBehaviours();
    return mBehaviours;
}

Animator* Ragdoll::TargetAnimator() const {
    return mTargetRoot ? mTargetRoot->Object().GetComponentInChildren<Animator>(true) : nullptr;
}

void Ragdoll::SetAnimatorEnabled(bool on) {
    if (Animator* animator = TargetAnimator()) animator->SetEnabled(on);
}

bool Ragdoll::WantsActive() const {
    return mMode == RagdollMode::Active || std::ranges::any_of(mBehaviours, [](const Ref<RagdollBehaviour>& behaviour) {
               return behaviour && behaviour->forceActive && behaviour->IsActiveAndEnabled();
           });
}

bool Ragdoll::IsActive() const {
    return mRig && mRig->IsRunning();
}

void Ragdoll::SetMode(RagdollMode mode) {
    mMode = mode;
    ApplyMode();
}

void Ragdoll::DisableImmediately() {
    for (const auto& behaviour : mBehaviours) {
        if (behaviour) behaviour->forceActive = false;
    }
    mBlend = 0;
    SetMode(RagdollMode::Disabled);
}

void Ragdoll::ApplyMode() {
    if (!(blendTime > 0)) mBlend = WantsActive() ? 1 : 0;
    if (!IsValid() || !IsActiveAndEnabled()) return;
    const bool active = WantsActive() || mBlend > 0;
    if (active != mRig->IsRunning()) {
        ReadAnimation();
        PlaceBodiesAtGoals();
        mRig->SetRunning(active);
    }
    for (const auto& bone : mRig->bones) {
        bone->Owner().SetKinematic(!active);
        bone->SetCollidersEnabled(active || mMode == RagdollMode::Kinematic);
    }
}

void Ragdoll::Kill() {
    if (std::exchange(mAlive, false)) Notify("OnKill", [](RagdollBehaviour& behaviour) { behaviour.OnKill(); });
}

void Ragdoll::Resurrect() {
    if (std::exchange(mAlive, true)) return;
    mStrength = 1;
    SetAnimatorEnabled(true);
    Notify("OnResurrect", [](RagdollBehaviour& behaviour) { behaviour.OnResurrect(); });
}

float Ragdoll::PinWeightOf(const Muscle& muscle) const {
    return mAlive ? Clamp01(pinWeight) * Clamp01(muscle.pinWeightMlp) : 0;
}

float Ragdoll::MuscleWeightOf(const Muscle& muscle) const {
    return mStrength * Clamp01(muscleWeight) * Clamp01(muscle.muscleWeightMlp);
}

Vector3 Ragdoll::GoalOf(size_t muscle) const {
    return IsValid() && muscle < mMuscles.size() ? mRig->poses[muscle].Goal(*mTargetRoot).position : Vector3();
}

void Ragdoll::Teleport(const Vector3& position, const Quaternion& rotation, bool moveToTarget) {
    if (!IsValid()) return;
    // Copy the arguments, because they may refer to the root's own position and rotation.
    const BonePose pose{position, rotation};
    mRig->poseBuffer.clear();
    for (const Muscle& muscle : mMuscles)
        mRig->poseBuffer.push_back(BonePose::Of(muscle.body->GetTransform()).RelativeTo(*mTargetRoot));
    mTargetRoot->SetPositionAndRotation(pose.position, pose.rotation);
    ReadAnimation();
    for (size_t i = 0; i < mMuscles.size(); ++i) {
        PlaceBody(i, moveToTarget ? mRig->poses[i].Goal(*mTargetRoot) : mRig->poseBuffer[i].ToWorld(*mTargetRoot));
        mRig->poses[i].ResetMappedVelocities();
        mMuscles[i].mappedVelocity = mMuscles[i].mappedAngularVelocity = {};
    }
}

void Ragdoll::Hit(size_t muscle, float unpin, const Vector3& force, const Vector3& position) {
    if (!IsValid() || !IsActive() || muscle >= mMuscles.size()) return;
    for (size_t i = 0; unpin > 0 && i < mMuscles.size(); ++i) {
        float& pin = mMuscles[i].pinWeightMlp;
        pin = Clamp01(Clamp01(pin) - std::ldexp(unpin, -JointsBetween(mMuscles, i, muscle)));
    }
    mMuscles[muscle].body->AddForceAtPosition(force, position);
}

void Ragdoll::SetConnected(size_t muscle, bool connected) {
    if (!IsValid() || muscle >= mMuscles.size()) return;
    if (std::exchange(mRig->bones[muscle]->connected, connected) || !connected) return;
    PlaceBody(muscle, mRig->poses[muscle].Goal(*mTargetRoot));
    Notify("OnMuscleReconnected",
           [&](RagdollBehaviour& behaviour) { behaviour.OnMuscleReconnected(mMuscles[muscle]); });
}

void Ragdoll::FixedUpdate() {
    if (!IsValid()) return;
    Notify("OnFixedUpdate", [](RagdollBehaviour& behaviour) { behaviour.OnFixedUpdate(Time::DeltaTime()); });
    ApplyMode();
}

void Ragdoll::Pose() {
    if (!IsValid()) return;
    const float seconds = Time::DeltaTime();
    if (!mAlive && mStrength > 0) {
        mStrength = killDuration > 0 ? Clamp01(mStrength - seconds / killDuration) : 0;
        if (mStrength == 0 && IsActive()) SetAnimatorEnabled(false);
    }
    if (IsSwitchingMode()) {
        mBlend = blendTime > 0 ? Clamp01(mBlend + (WantsActive() ? seconds : -seconds) / blendTime) : mBlend;
        ApplyMode();
    }
    ReadAnimation();
    Notify("OnLateUpdate", [&](RagdollBehaviour& behaviour) { behaviour.OnLateUpdate(seconds); });
    if (!IsValid()) return;
    if (IsActive()) ShowBodies();
    else if (mMode == RagdollMode::Kinematic) PlaceBodiesAtGoals();
    for (size_t i = 0; i < mMuscles.size(); ++i) mRig->poses[i].UpdateMappedVelocities(mMuscles[i], seconds);
}

void Ragdoll::ReadAnimation() {
    for (size_t i = 0; i < mMuscles.size(); ++i) mRig->poses[i].Restore(*mMuscles[i].target);
    for (size_t i = 0; i < mMuscles.size(); ++i) mRig->poses[i].Read(*mMuscles[i].target, *mTargetRoot);
}

void Ragdoll::PlaceBody(size_t muscle, const BonePose& pose) {
    Rigidbody& body = *mMuscles[muscle].body;
    body.GetTransform().SetPositionAndRotation(pose.position, pose.rotation);
    body.SetVelocity({});
    body.SetAngularVelocity({});
    mRig->poses[muscle].SetLastStep(pose, pose);
    mRig->bones[muscle]->ResetGoal();
}

void Ragdoll::PlaceBodiesAtGoals() {
    for (size_t i = 0; i < mMuscles.size(); ++i) PlaceBody(i, mRig->poses[i].Goal(*mTargetRoot));
}

void Ragdoll::ShowBodies() {
    // There can be several frames per physics step. For smooth movement, interpolate between the last two poses of the
    // bodies.
    const float lag = 1 - Clamp01((Time::Now() - Time::FixedNow()) / Time::FixedDeltaTime());
    // Calculate all poses first, because moving a bone also moves its children.
    mRig->poseBuffer.clear();
    for (size_t i = 0; i < mMuscles.size(); ++i) {
        const float weight = mBlend * Clamp01(mappingWeight) * Clamp01(mMuscles[i].mappingWeightMlp);
        mRig->poseBuffer.push_back(mRig->poses[i].Blend(mMuscles[i], weight, lag));
    }
    for (size_t i = 0; i < mMuscles.size(); ++i) mRig->poses[i].Show(*mMuscles[i].target, mRig->poseBuffer[i]);
}

void MuscleHitReceiver::Hit(float unpin, const Vector3& force, const Vector3& position) {
    if (mRagdoll) mRagdoll->Hit(mMuscle, unpin, force, position);
}

REGISTER_COMPONENT(Ragdoll)
REGISTER_COMPONENT(MuscleHitReceiver)

}  // namespace Quillory
