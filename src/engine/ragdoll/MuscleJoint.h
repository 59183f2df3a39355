#pragma once

#include <btBulletDynamicsCommon.h>

namespace Quillory {

/// A cone-twist joint with a motor of limited strength. Bullet's own motor only works with its old solver.
class MuscleJoint final : public btConeTwistConstraint {
public:
    MuscleJoint(btRigidBody& parent, btRigidBody& child)
        : btConeTwistConstraint(parent, child, btTransform::getIdentity(), btTransform::getIdentity()) {}

    /// Desired angular velocity of the child relative to the parent, in radians per second and in world space.
    btVector3 spin{0, 0, 0};
    /// Maximum impulse of the motor about each axis in one step.
    float impulse = 0;

    void getInfo1(btConstraintInfo1* info) override {
        btConeTwistConstraint::getInfo1(info);
        mOwnRows = info->m_numConstraintRows;
        info->m_numConstraintRows += 3;
    }

    void getInfo2(btConstraintInfo2* info) override {
        btConeTwistConstraint::getInfo2(info);
        for (int axis = 0; axis < 3; ++axis) {
            const int row = (mOwnRows + axis) * info->rowskip;
            const btVector3 about = getRigidBodyB().getWorldTransform().getBasis().getColumn(axis);
            for (int i = 0; i < 3; ++i) {
                info->m_J1angularAxis[row + i] = -about[i];
                info->m_J2angularAxis[row + i] = about[i];
            }
            info->m_constraintError[row] = spin.dot(about);
            info->m_lowerLimit[row] = -impulse;
            info->m_upperLimit[row] = impulse;
        }
    }

private:
    int mOwnRows = 0;
};

}  // namespace Quillory
