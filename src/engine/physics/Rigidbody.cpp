#include "engine/physics/Rigidbody.h"

#include "engine/base/Debug.h"
#include "engine/physics/DynamicBody.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

namespace {

bool Accept(float value, const char* what) {
    if (value >= 0 && std::isfinite(value)) return true;
    Debug::LogError("{0} cannot be the {1} of a body", value, what);
    return false;
}

}  // namespace

Rigidbody::Rigidbody() = default;
Rigidbody::~Rigidbody() = default;

void Rigidbody::OnEnable() {
    mRuns = true;
    if (!mKinematic) mBody = std::make_unique<DynamicBody>(*this);
}

void Rigidbody::OnDisable() {
    mRuns = false;
    mBody.reset();
}

void Rigidbody::SetVelocity(const Vector3& velocity) {
    if (mKinematic) return;
    if (!velocity.Finite()) return Debug::LogError("Not a number in the velocity of {0}", Object().Name());
    mVelocity = velocity;
}

void Rigidbody::SetKinematic(bool kinematic) {
    if (kinematic == mKinematic) return;
    mKinematic = kinematic;
    mVelocity = {};
    mBody.reset();
    if (mRuns) OnEnable();
}

void Rigidbody::SetMass(float mass) {
    if (Accept(mass, "mass")) mMass = mass;
}

void Rigidbody::SetDrag(float drag) {
    if (Accept(drag, "drag")) mDrag = drag;
}

REGISTER_COMPONENT(Rigidbody)

}  // namespace Quillory
