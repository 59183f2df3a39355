#include "engine/ragdoll/RagdollRig.h"

#include "engine/math/Numbers.h"
#include "engine/ragdoll/Ragdoll.h"

namespace Quillory {

namespace {

constexpr int kSubSteps = 4;

}  // namespace

RagdollRig::RagdollRig(Ragdoll& ragdoll) : mRagdoll(ragdoll) {
    for (const Muscle& muscle : ragdoll.Muscles()) {
        muscle.body->SetJointed(true);
        muscle.body->SetLockRotation(false);
        bones.push_back(
            std::make_unique<RagdollBone>(muscle, muscle.parent < 0 ? nullptr : bones[muscle.parent].get()));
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

void RagdollRig::Step(float step) {
    if (!mRagdoll.IsValid()) return;
    const std::span<const Muscle> muscles = mRagdoll.Muscles();
    for (size_t i = 0; i < bones.size(); ++i) {
        const Muscle& muscle = muscles[i];
        const float strength = mRagdoll.MuscleWeightOf(muscle) * std::sqrt(Clamp01(muscle.maxForceMlp));
        bones[i]->Begin({poses[i].Goal(*mRagdoll.TargetRoot()), mRagdoll.PinWeightOf(muscle), strength,
                         Clamp01(muscle.muscleDamperMlp)},
                        step);
    }
    PhysicsWorld& world = PhysicsWorld::Get();
    const float seconds = step / kSubSteps;
    for (int i = 0; i < kSubSteps; ++i) {
        for (const auto& bone : bones)
            bone->ApplyForces(static_cast<float>(i) / kSubSteps, seconds, ToBullet(Physics::Gravity()));
        Solve(world, seconds);
        for (const auto& bone : bones) bone->Move(world, seconds);
    }
    // Store all poses first, because a body may be a descendant of another body and move with it.
    poseBuffer.clear();
    for (const auto& bone : bones) poseBuffer.push_back(BonePose::Of(bone->GetTransform()));
    for (size_t i = 0; i < bones.size(); ++i) {
        bones[i]->Store();
        poses[i].SetLastStep(poseBuffer[i], BonePose::Of(bones[i]->GetTransform()));
    }
}

void RagdollRig::Solve(PhysicsWorld& world, float seconds) {
    mManifolds.clear();
    mManifoldList.clear();
    mJointList.clear();
    for (const auto& bone : bones) {
        if (bone->Joint()) mJointList.push_back(bone->Joint());
        mContacts.clear();
        bone->FindContacts(world, seconds, mContacts);
        for (size_t i = 0; i < mContacts.size(); ++i) {
            if (i % MANIFOLD_CACHE_SIZE == 0)
                mManifolds.emplace_back(bone.get(), &mScenery, 0, BT_LARGE_FLOAT, BT_LARGE_FLOAT);
            mManifolds.back().addManifoldPoint(mContacts[i]);
        }
    }
    for (btPersistentManifold& manifold : mManifolds) mManifoldList.push_back(&manifold);

    btContactSolverInfo settings;
    settings.m_timeStep = seconds;
    settings.m_numIterations = 20;
    settings.m_solverMode |= SOLVER_USE_2_FRICTION_DIRECTIONS;
    // Split impulses would move the bodies without checking for scenery in their way.
    settings.m_splitImpulse = false;
    mSolver.solveGroup(mBodyList.data(), mBodyList.size(), mManifoldList.data(), mManifoldList.size(),
                       mJointList.data(), mJointList.size(), settings, nullptr, nullptr);
}

}  // namespace Quillory
