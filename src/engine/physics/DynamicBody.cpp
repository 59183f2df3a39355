#include "engine/physics/DynamicBody.h"

#include "engine/physics/Layers.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/Rigidbody.h"

namespace Quillory {

namespace {

bool Near(const btTransform& a, const btTransform& b) {
    float apart = (a.getOrigin() - b.getOrigin()).length2();
    for (int row = 0; row < 3; ++row) apart += (a.getBasis()[row] - b.getBasis()[row]).length2();
    return apart < 1e-8f;
}

/// A part stops this much short of its edge when it rushes ahead, so that it does not catch on what it slides along.
constexpr float kInside = 0.8f;

}  // namespace

DynamicBody::DynamicBody(Rigidbody& owner)
    : btRigidBody(1, nullptr, nullptr), mOwner(owner), mWorld(PhysicsWorld::Of(owner.GetTransform())) {
    setCollisionShape(&mShape);
    setActivationState(DISABLE_DEACTIVATION);
    m_checkCollideWith = true;
    mWorld.Add(*this);
    for (Collider* collider : owner.Object().GetComponentsInChildren<Collider>(true)) collider->CatchUpLater();
}

DynamicBody::~DynamicBody() {
    // Without bounds its world has gone first.
    if (getBroadphaseHandle()) mWorld.Remove(*this);
    while (!mParts.empty()) {
        mParts.back()->Owner().CatchUpLater();
        mParts.back()->SetCarrier(nullptr);
    }
}

Transform& DynamicBody::Place() const {
    return mOwner.GetTransform();
}

int DynamicBody::Layer() const {
    return mOwner.Object().Layer();
}

bool DynamicBody::StoppedBy(const ColliderBody& collider) const {
    return !collider.Owner().IsTrigger() && !collider.Carrier() && Layers::Touch(Layer(), collider.Layer());
}

bool DynamicBody::checkCollideWithOverride(const btCollisionObject* other) const {
    if (const auto* body = dynamic_cast<const DynamicBody*>(other)) return Layers::Touch(Layer(), body->Layer());
    return StoppedBy(static_cast<const ColliderBody&>(*other));
}

void DynamicBody::Drop(ColliderBody& part) {
    std::erase(mParts, &part);
    mLostPart = true;
}

void DynamicBody::ArrangeParts() {
    std::vector<std::pair<btCollisionShape*, btTransform>> parts;
    const btTransform inverse = getWorldTransform().inverse();
    for (ColliderBody* part : mParts) {
        if (part->Owner().IsTrigger() || !part->getCollisionShape()->isConvex()) continue;
        parts.emplace_back(part->getCollisionShape(), inverse * part->getWorldTransform());
    }
    // The library starts its contacts anew when the shape changes.
    int same = 0;
    for (const auto& [form, place] : parts) {
        if (mLostPart || same >= mShape.getNumChildShapes() || mShape.getChildShape(same) != form) break;
        if (!Near(mShape.getChildTransform(same), place)) break;
        ++same;
    }
    while (mShape.getNumChildShapes() > same) mShape.removeChildShapeByIndex(mShape.getNumChildShapes() - 1);
    for (size_t i = same; i < parts.size(); ++i) mShape.addChildShape(parts[i].second, parts[i].first);
    mLostPart = false;
}

void DynamicBody::BeginStep(float step, const Vector3& gravity) {
    mStart = ToBullet(Place().Position());
    setCenterOfMassTransform(btTransform(ToBullet(Place().Rotation()), mStart));
    ArrangeParts();
    // Without a mass the library would take it for a wall.
    setMassProps(std::max(mOwner.mMass, 0.001f), {0, 0, 0});
    Vector3 velocity = mOwner.mVelocity;
    if (mOwner.mUseGravity) velocity += gravity * step;
    setLinearVelocity(ToBullet(velocity * std::max(1 - mOwner.mDrag * step, 0.0f)));
}

void DynamicBody::EndStep() {
    mOwner.mVelocity = FromBullet(getLinearVelocity());
    const btVector3 way = getWorldTransform().getOrigin() - mStart;
    if (!way.isZero()) Place().SetPosition(FromBullet(mStart + ClearWay(way)));
}

btVector3 DynamicBody::ClearWay(const btVector3& way) const {
    const float length = way.length();
    const btVector3 direction = way / length;
    float clear = length;
    for (const ColliderBody* part : mParts) {
        Probe probe = Probe::Inside(*part);
        // Shorter steps end in contacts, which the library resolves.
        if (part->Owner().IsTrigger() || length < probe.radius) continue;
        probe.radius *= kInside;
        mWorld.Walk(probe, direction, clear, ~0u, [&](ColliderBody& collider) {
            if (!StoppedBy(collider)) return;
            const auto contact = probe.Sweep(direction, clear, collider, false);
            if (contact && !contact->inside) clear = contact->distance;
        });
    }
    return direction * clear;
}

}  // namespace Quillory
