#pragma once

#include "engine/ragdoll/RagdollBone.h"

namespace Quillory {

class Ragdoll;

/// Simulates a ragdoll. Divides each physics step into sub-steps, because the joints would come apart in longer ones.
class RagdollRig final : public BodyGroup {
public:
    /// Creates a bone for each muscle. The caller must have checked that all muscles are complete.
    explicit RagdollRig(Ragdoll& ragdoll);
    ~RagdollRig();

    /// Sets whether physics steps move the rig.
    void SetRunning(bool run);
    bool IsRunning() const { return mIsRunning; }

    /// `bones` and `poses` have the same indices as the muscles of the ragdoll.
    std::vector<std::unique_ptr<RagdollBone>> bones;
    std::vector<MusclePose> poses;
    /// Buffer that is reused in every frame.
    std::vector<BonePose> poseBuffer;

private:
    void Step(float step) override;
    /// Copies the state of the bodies to the bones, and sets their goals for the physics step.
    void BeginStep(float step);
    /// Moves the objects of the bodies to where the bones are now.
    void EndStep();
    void Solve(PhysicsWorld& world, float seconds);
    /// Fills the lists of joints, and of contacts between bones and scenery.
    void FindConstraints(PhysicsWorld& world, float seconds);

    Ragdoll& mRagdoll;
    bool mIsRunning = false;
    btSequentialImpulseConstraintSolver mSolver;
    btCollisionObject mScenery;

    // Buffers that are reused in every step.
    std::vector<btManifoldPoint> mContacts;
    std::vector<btPersistentManifold> mManifolds;
    std::vector<btPersistentManifold*> mManifoldList;
    std::vector<btCollisionObject*> mBodyList;
    std::vector<btTypedConstraint*> mJointList;
};

}  // namespace Quillory
