#pragma once

#include "engine/ragdoll/RagdollBone.h"

namespace Quillory {

class Ragdoll;

/// The physical side of a ragdoll. It makes its own sub-steps: in the long steps of a battle its joints would open.
class RagdollRig final : public BodyGroup {
public:
    /// The muscles are sound.
    explicit RagdollRig(Ragdoll& ragdoll);
    ~RagdollRig();

    /// Whether the physics steps move it.
    void Run(bool run);
    bool Runs() const { return mRuns; }

    std::vector<std::unique_ptr<RagdollBone>> bones;
    std::vector<MusclePose> poses;
    /// Used again in every frame.
    std::vector<BonePlace> shown;

private:
    void Step(float step) override;
    void Solve(PhysicsWorld& world, float seconds);

    Ragdoll& mRagdoll;
    bool mRuns = false;
    btSequentialImpulseConstraintSolver mSolver;
    btCollisionObject mScenery;

    // Used again in every step.
    std::vector<btManifoldPoint> mContacts;
    std::vector<btPersistentManifold> mManifolds;
    std::vector<btPersistentManifold*> mManifoldList;
    std::vector<btCollisionObject*> mBodyList;
    std::vector<btTypedConstraint*> mJointList;
};

}  // namespace Quillory
