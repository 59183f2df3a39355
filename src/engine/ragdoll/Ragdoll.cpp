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
        // The first muscle has no parent.
        const bool isParentValid = i == 0 ? muscle.parent == -1 : muscle.parent >= 0 && muscle.parent < i;
        if (!isParentValid) return Format("the parent of muscle {0} must be an earlier muscle", i);
        const bool isTargetBelowRoot = muscle.target != targetRoot && muscle.target->IsChildOf(*targetRoot);
        const bool isBodyBelowRoot = muscle.body->GetTransform().IsChildOf(*targetRoot);
        if (!isTargetBelowRoot || isBodyBelowRoot) {
            return Format("the target of muscle {0} must be below the target root, and its body must not", i);
        }
    }
    return {};
}

/// Returns the number of joints between two muscles.
int JointsBetween(const std::vector<Muscle>& muscles, int a, int b) {
    // Replace one of them by its parent until they meet. Parents come first in the list, so the muscle with the higher
    // index can't be an ancestor of the other one.
    int joints = 0;
    while (a != b) {
        if (a > b) a = muscles[a].parent;
        else b = muscles[b].parent;
        ++joints;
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

    // Let all bodies pass hits to this ragdoll.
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
    const bool isFirstTime = !std::exchange(mWasEnabled, true);
    if (!isFirstTime) Notify("OnReactivate", [](RagdollBehaviour& behaviour) { behaviour.OnReactivate(); });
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
    // The behaviours can be on siblings of this object. `Controller` adds them to `mBehaviours`.
    const Transform* parent = GetTransform().Parent();
    const SceneObject& top = parent ? parent->Object() : Object();
    for (auto* behaviour : top.GetComponentsInChildren<RagdollBehaviour>(/*withInactive=*/true))
        behaviour->Controller();
}

const std::vector<Ref<RagdollBehaviour>>& Ragdoll::Behaviours() {
    FindBehaviours();
    return mBehaviours;
}

Animator* Ragdoll::TargetAnimator() const {
    return mTargetRoot ? mTargetRoot->Object().GetComponentInChildren<Animator>(/*withInactive=*/true) : nullptr;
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
    // Without a transition, the blend ends immediately.
    if (!(blendTime > 0)) mBlend = WantsActive() ? 1 : 0;
    if (!IsValid() || !IsActiveAndEnabled()) return;

    // The simulation continues during the transition back to the animation. When it starts or ends, the bodies are
    // placed in the animated pose: that is where the simulation starts, and where the bones are when it has ended.
    const bool simulate = WantsActive() || mBlend > 0;
    if (simulate != mRig->IsRunning()) {
        ReadAnimation();
        PlaceBodiesAtGoals();
        mRig->SetRunning(simulate);
    }
    for (const auto& bone : mRig->bones) {
        bone->Owner().SetKinematic(!simulate);
        bone->SetCollidersEnabled(simulate || mMode == RagdollMode::Kinematic);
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

    // Remember where the bodies are relative to the character, then move the character.
    std::vector<BonePose>& currentPoses = mRig->poseBuffer;
    currentPoses.clear();
    for (const Muscle& muscle : mMuscles)
        currentPoses.push_back(BonePose::Of(muscle.body->GetTransform()).RelativeTo(*mTargetRoot));
    mTargetRoot->SetPositionAndRotation(pose.position, pose.rotation);

    // Place the bodies relative to the new position. `Goal` returns the animated poses that `ReadAnimation` has found.
    ReadAnimation();
    for (size_t i = 0; i < mMuscles.size(); ++i) {
        PlaceBody(i, moveToTarget ? mRig->poses[i].Goal(*mTargetRoot) : currentPoses[i].ToWorld(*mTargetRoot));
        // These are the velocities of the visible bones, calculated from their last two positions. A teleport doesn't
        // count as a movement.
        mRig->poses[i].ResetMappedVelocities();
        mMuscles[i].mappedVelocity = mMuscles[i].mappedAngularVelocity = {};
    }
}

void Ragdoll::Hit(size_t muscle, float unpin, const Vector3& force, const Vector3& position) {
    if (!IsValid() || !IsActive() || muscle >= mMuscles.size()) return;
    for (size_t i = 0; unpin > 0 && i < mMuscles.size(); ++i) {
        // Each joint between the muscles halves the effect.
        const float loss = std::ldexp(unpin, -JointsBetween(mMuscles, i, muscle));
        float& pin = mMuscles[i].pinWeightMlp;
        pin = Clamp01(Clamp01(pin) - loss);
    }
    mMuscles[muscle].body->AddForceAtPosition(force, position);
}

void Ragdoll::SetConnected(size_t muscle, bool connected) {
    if (!IsValid() || muscle >= mMuscles.size()) return;
    // Nothing else is needed to disconnect a muscle: the next physics step leaves out its joint.
    const bool wasConnected = std::exchange(mRig->bones[muscle]->connected, connected);
    if (wasConnected || !connected) return;

    // The muscle was reconnected. Move its body back to where it belongs.
    PlaceBody(muscle, mRig->poses[muscle].Goal(*mTargetRoot));
    Notify("OnMuscleReconnected",
           [&](RagdollBehaviour& behaviour) { behaviour.OnMuscleReconnected(mMuscles[muscle]); });
}

void Ragdoll::FixedUpdate() {
    if (!IsValid()) return;
    Notify("OnFixedUpdate", [](RagdollBehaviour& behaviour) { behaviour.OnFixedUpdate(Time::DeltaTime()); });
    ApplyMode();
}

void Ragdoll::GoLimp(float seconds) {
    mStrength = killDuration > 0 ? Clamp01(mStrength - seconds / killDuration) : 0;
    if (mStrength == 0 && IsActive()) SetAnimatorEnabled(false);
}

void Ragdoll::Pose() {
    if (!IsValid()) return;
    const float seconds = Time::DeltaTime();
    if (!mAlive && mStrength > 0) GoLimp(seconds);

    // Continue the transition between the animation and the simulation. If it has no duration, `ApplyMode` ends it.
    if (IsSwitchingMode()) {
        const float change = WantsActive() ? seconds : -seconds;
        if (blendTime > 0) mBlend = Clamp01(mBlend + change / blendTime);
        ApplyMode();
    }

    // Behaviours see the animated pose. They may also destroy parts of the ragdoll.
    ReadAnimation();
    Notify("OnLateUpdate", [&](RagdollBehaviour& behaviour) { behaviour.OnLateUpdate(seconds); });
    if (!IsValid()) return;

    // While the bodies are simulated, the bones follow them. In the kinematic mode, the bodies follow the bones.
    if (IsActive()) ShowBodies();
    else if (mMode == RagdollMode::Kinematic) PlaceBodiesAtGoals();
    for (size_t i = 0; i < mMuscles.size(); ++i) mRig->poses[i].UpdateMappedVelocities(mMuscles[i], seconds);
}

void Ragdoll::ReadAnimation() {
    // Restore all bones before reading any of them, because the pose of a bone depends on its parents.
    for (size_t i = 0; i < mMuscles.size(); ++i) mRig->poses[i].Restore(*mMuscles[i].target);
    for (size_t i = 0; i < mMuscles.size(); ++i) mRig->poses[i].Read(*mMuscles[i].target, *mTargetRoot);
}

void Ragdoll::PlaceBody(size_t muscle, const BonePose& pose) {
    Rigidbody& body = *mMuscles[muscle].body;
    body.GetTransform().SetPositionAndRotation(pose.position, pose.rotation);
    body.SetVelocity({});
    body.SetAngularVelocity({});
    // Without a movement in the last step, there is nothing to interpolate.
    mRig->poses[muscle].SetLastStep(pose, pose);
    mRig->bones[muscle]->ResetGoal();
}

void Ragdoll::PlaceBodiesAtGoals() {
    for (size_t i = 0; i < mMuscles.size(); ++i) PlaceBody(i, mRig->poses[i].Goal(*mTargetRoot));
}

void Ragdoll::ShowBodies() {
    // There can be several frames per physics step. For smooth movement, the bones move from the bodies' poses before
    // the last step (`lag` is 1) to those after it (`lag` is 0), and arrive when the next step is due.
    const float lag = 1 - Clamp01((Time::Now() - Time::FixedNow()) / Time::FixedDeltaTime());

    // Calculate all poses before moving any bone, because moving a bone also moves its children.
    std::vector<BonePose>& newPoses = mRig->poseBuffer;
    newPoses.clear();
    for (size_t i = 0; i < mMuscles.size(); ++i) {
        const float weight = mBlend * Clamp01(mappingWeight) * Clamp01(mMuscles[i].mappingWeightMlp);
        newPoses.push_back(mRig->poses[i].Blend(mMuscles[i], weight, lag));
    }
    for (size_t i = 0; i < mMuscles.size(); ++i) mRig->poses[i].Show(*mMuscles[i].target, newPoses[i]);
}

void MuscleHitReceiver::Hit(float unpin, const Vector3& force, const Vector3& position) {
    if (mRagdoll) mRagdoll->Hit(mMuscle, unpin, force, position);
}

REGISTER_COMPONENT(Ragdoll)
REGISTER_COMPONENT(MuscleHitReceiver)

}  // namespace Quillory
