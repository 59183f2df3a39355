#include "engine/physics/Rigidbody.h"

#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"
#include "engine/physics/ColliderBody.h"
#include "engine/physics/DynamicBody.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

namespace {

struct RunningBodies {
    std::unordered_map<const Transform*, Rigidbody*> byTransform;
};

bool CheckNotNegative(float value, const char* what) {
    if (value >= 0 && std::isfinite(value)) return true;
    Debug::LogError("{0} is not a valid {1} for a rigid body", value, what);
    return false;
}

}  // namespace

Rigidbody::Rigidbody() = default;
Rigidbody::~Rigidbody() = default;

Rigidbody* Rigidbody::FindInParents(const Transform& transform) {
    const auto& bodies = Runtime::State<RunningBodies>().byTransform;
    if (bodies.empty()) return nullptr;
    for (const Transform* above = &transform; above; above = above->Parent()) {
        if (const auto found = bodies.find(above); found != bodies.end()) return found->second;
    }
    return nullptr;
}

void Rigidbody::OnEnable() {
    mIsEnabled = true;
    // Make sure that the physics world exists. Normally, the first query creates it, but a game that only uses triggers
    // and collisions makes no queries.
    PhysicsWorld::Of(GetTransform());
    Runtime::State<RunningBodies>().byTransform[&GetTransform()] = this;
    UpdateBody();
}

void Rigidbody::OnDisable() {
    mIsEnabled = false;
    auto& bodies = Runtime::State<RunningBodies>().byTransform;
    // Remove only this body: if it was destroyed, its object may already have a new one.
    if (const auto found = bodies.find(&GetTransform()); found != bodies.end() && found->second == this)
        bodies.erase(found);
    mForces = mImpulses = {};
    UpdateBody();
}

void Rigidbody::UpdateBody() {
    mBody.reset();
    const bool isMovedByBullet = mIsEnabled && !mKinematic && !mJointed;
    if (isMovedByBullet) mBody = std::make_unique<DynamicBody>(*this);
    // The colliders now belong to another body, or to none.
    ColliderBody::MarkChangedBelow(Object());
}

bool Rigidbody::AcceptsChange(const Vector3& value, const char* what) const {
    if (mKinematic) return false;
    if (!value.Finite()) Debug::LogError("The {0} of {1} must be finite", what, Object().Name());
    return value.Finite();
}

void Rigidbody::SetVelocity(const Vector3& velocity) {
    if (AcceptsChange(velocity, "velocity")) mVelocity = velocity;
}

void Rigidbody::SetAngularVelocity(const Vector3& velocity) {
    if (AcceptsChange(velocity, "angular velocity") && !mLockRotation) mAngularVelocity = velocity;
}

void Rigidbody::AddForce(const Vector3& force, ForceMode mode) {
    if (!mIsEnabled || !AcceptsChange(force, "force")) return;
    if (mode == ForceMode::Force) mForces.all += force;
    else SetVelocity(mVelocity + force / std::max(mMass, 0.001f));
}

void Rigidbody::AddForceAtPosition(const Vector3& force, const Vector3& position, ForceMode mode) {
    const Vector3 torque = Cross(position - Position(), force);
    if (!mIsEnabled || !AcceptsChange(torque, "force")) return;
    // `AddForce` moves the body.
    AddForce(force, mode);
    // These sums only rotate it. `torque` is about the position of the object. With `atPoints`, the next physics step
    // converts it to the torque about the centre of mass.
    ForceSums& sums = mode == ForceMode::Force ? mForces : mImpulses;
    sums.atPoints += force;
    sums.torque += torque;
}

void Rigidbody::SetKinematic(bool kinematic) {
    if (kinematic == mKinematic) return;
    mKinematic = kinematic;
    mVelocity = mAngularVelocity = {};
    mForces = mImpulses = {};
    UpdateBody();
}

void Rigidbody::SetJointed(bool jointed) {
    if (jointed == mJointed) return;
    mJointed = jointed;
    UpdateBody();
}

void Rigidbody::SetLockRotation(bool lock) {
    mLockRotation = lock;
    if (lock) mAngularVelocity = {};
}

void Rigidbody::SetMass(float mass) {
    if (CheckNotNegative(mass, "mass")) mMass = mass;
}

void Rigidbody::SetAngularDrag(float drag) {
    if (CheckNotNegative(drag, "angular drag")) mAngularDrag = drag;
}

REGISTER_COMPONENT(Rigidbody)

}  // namespace Quillory
