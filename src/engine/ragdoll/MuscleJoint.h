#pragma once

#include <btBulletDynamicsCommon.h>

namespace Quillory {

/// A cone-twist joint with a motor of limited strength. Bullet's own motor only works with its old solver.
class MuscleJoint final : public btConeTwistConstraint {
public:
    MuscleJoint(btRigidBody& parent, btRigidBody& child)
        : btConeTwistConstraint(parent, child, btTransform::getIdentity(), btTransform::getIdentity()) {}

    /// Angular velocity of the child relative to the parent that the motor tries to reach, in radians per second and in
    /// world space.
    btVector3 targetSpin{0, 0, 0};
    /// Maximum angular impulse of the motor about each axis in one step.
    float maxImpulse = 0;

    // Bullet describes a joint as a list of rows. Each row is an equation for the velocities of the two bodies, and
    // limits the impulse that the solver may use to fulfil it. The first rows belong to the cone-twist joint and hold
    // the bodies together. The motor adds three rows, one for each axis of the child.

    /// Called by the solver to find out how many rows the joint needs.
    void getInfo1(btConstraintInfo1* info) override {
        btConeTwistConstraint::getInfo1(info);
        mFirstMotorRow = info->m_numConstraintRows;
        info->m_numConstraintRows += 3;
    }

    /// Called by the solver to fill the rows.
    void getInfo2(btConstraintInfo2* info) override {
        btConeTwistConstraint::getInfo2(info);
        for (int i = 0; i < 3; ++i) {
            // The equation: about this axis, the angular velocity of the child (body 2) minus that of the parent
            // (body 1) is `targetSpin`. Bullet calls the right side of an equation its "error".
            const btVector3 axis = getRigidBodyB().getWorldTransform().getBasis().getColumn(i);
            // In the arrays of `info`, each row has `rowskip` elements.
            const int start = (mFirstMotorRow + i) * info->rowskip;
            for (int component = 0; component < 3; ++component) {
                info->m_J1angularAxis[start + component] = -axis[component];
                info->m_J2angularAxis[start + component] = axis[component];
            }
            info->m_constraintError[start] = targetSpin.dot(axis);
            info->m_lowerLimit[start] = -maxImpulse;
            info->m_upperLimit[start] = maxImpulse;
        }
    }

private:
    /// Index of the first row that belongs to the motor.
    int mFirstMotorRow = 0;
};

}  // namespace Quillory
