#include "engine/ragdoll/RagdollRig.h"

#include "engine/math/Numbers.h"
#include "engine/ragdoll/Ragdoll.h"

namespace Quillory {

namespace {

constexpr int kSubSteps = 4;
/// With more iterations, the joints hold together better, but each sub-step takes longer.
constexpr int kSolverIterations = 20;

}  // namespace

RagdollRig::RagdollRig(Ragdoll& ragdoll) : mRagdoll(ragdoll) {
    for (const Muscle& muscle : ragdoll.Muscles()) {
        muscle.body->SetJointed(true);
        muscle.body->SetLockRotation(false);
        // The parent always comes earlier in the list, so its bone already exists. The first muscle has no parent.
        RagdollBone* parent = muscle.parent < 0 ? nullptr : bones[muscle.parent].get();
        bones.push_back(std::make_unique<RagdollBone>(muscle, parent));
        poses.emplace_back(muscle);
        mBodyList.push_back(bones.back().get());
    }
}

RagdollRig::~RagdollRig() {
    SetRunning(false);
}

void RagdollRig::SetRunning(bool run) {
    if (std::exchange(mIsRunning, run) == run) return;
    if (run) PhysicsWorld::Get().Add(*this);
    else PhysicsWorld::Get().Remove(*this);
}

// Called in each physics step. Divides it into sub-steps, in which the bones are first pulled towards the animation,
// then held together and out of the scenery, and finally moved.
void RagdollRig::Step(float step) {
    if (!mRagdoll.IsValid()) return;
    BeginStep(step);

    PhysicsWorld& world = PhysicsWorld::Get();
    const float seconds = step / kSubSteps;
    for (int i = 0; i < kSubSteps; ++i) {
        const float stepProgress = static_cast<float>(i) / kSubSteps;
        for (const auto& bone : bones) bone->ApplyForces(stepProgress, seconds, ToBullet(Physics::Gravity()));
        Solve(world, seconds);
        for (const auto& bone : bones) bone->Move(world, seconds);
    }
    EndStep();
}

void RagdollRig::BeginStep(float step) {
    const std::span<const Muscle> muscles = mRagdoll.Muscles();
    for (size_t i = 0; i < bones.size(); ++i) {
        const Muscle& muscle = muscles[i];
        // The torque of a muscle is proportional to the square of its strength. With the square root, it is
        // proportional to `maxForceMlp`.
        const float strength = mRagdoll.MuscleWeightOf(muscle) * std::sqrt(Clamp01(muscle.maxForceMlp));
        bones[i]->Begin({.goal = poses[i].Goal(*mRagdoll.TargetRoot()),
                         .pin = mRagdoll.PinWeightOf(muscle),
                         .muscle = strength,
                         .damper = Clamp01(muscle.muscleDamperMlp)},
                        step);
    }
}

void RagdollRig::EndStep() {
    // `SetLastStep` needs the poses before and after the step, to move the visible character smoothly between them.
    // Read all poses before moving any object, because a body may be a descendant of another body and move with it.
    poseBuffer.clear();
    for (const auto& bone : bones) poseBuffer.push_back(BonePose::Of(bone->GetTransform()));
    for (size_t i = 0; i < bones.size(); ++i) {
        bones[i]->StoreToOwner();
        poses[i].SetLastStep(poseBuffer[i], BonePose::Of(bones[i]->GetTransform()));
    }
}

/// Changes the velocities of all bones so that the joints hold together, and no bone moves into the scenery. Called in
/// each sub-step, after the forces were applied and before the bones move. `seconds` is the length of the sub-step.
void RagdollRig::Solve(PhysicsWorld& world, float seconds) {
    FindConstraints(world, seconds);

    btContactSolverInfo settings;
    settings.m_timeStep = seconds;
    settings.m_numIterations = kSolverIterations;
    settings.m_solverMode |= SOLVER_USE_2_FRICTION_DIRECTIONS;
    // Split impulses would move the bodies without checking for scenery in their way.
    settings.m_splitImpulse = false;
    // `mBodyList` contains all bones.
    mSolver.solveGroup(mBodyList.data(), mBodyList.size(), mManifoldList.data(), mManifoldList.size(),
                       mJointList.data(), mJointList.size(), settings, /*debugDrawer=*/nullptr,
                       /*dispatcher=*/nullptr);
}

void RagdollRig::FindConstraints(PhysicsWorld& world, float seconds) {
    mManifolds.clear();
    mManifoldList.clear();
    mJointList.clear();
    for (const auto& bone : bones) {
        if (bone->Joint()) mJointList.push_back(bone->Joint());
        mContacts.clear();
        bone->FindContacts(world, seconds, mContacts);
        for (size_t i = 0; i < mContacts.size(); ++i) {
            // A manifold has room for only a few contacts, so a bone may need several manifolds.
            const bool needsNewManifold = i % MANIFOLD_CACHE_SIZE == 0;
            if (needsNewManifold) {
                // The thresholds make Bullet use every contact that `FindContacts` has added, whatever its distance.
                mManifolds.emplace_back(bone.get(), &mScenery, /*unused=*/0,
                                        /*contactBreakingThreshold=*/BT_LARGE_FLOAT,
                                        /*contactProcessingThreshold=*/BT_LARGE_FLOAT);
            }
            mManifolds.back().addManifoldPoint(mContacts[i]);
        }
    }
    // Only take the addresses now: while `mManifolds` was growing, its elements could still move in memory.
    for (btPersistentManifold& manifold : mManifolds) mManifoldList.push_back(&manifold);
}

}  // namespace Quillory
