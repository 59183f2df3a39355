#include "engine/physics/DynamicBody.h"

#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Layers.h"

namespace Quillory {

namespace {

bool NearlyEqual(const btTransform& a, const btTransform& b) {
    float difference = (a.getOrigin() - b.getOrigin()).length2();
    for (int row = 0; row < 3; ++row) difference += (a.getBasis()[row] - b.getBasis()[row]).length2();
    return difference < 1e-8f;
}

/// Minimum radius for checking the path of a fast collider, as a fraction of the collider's radius. With the full
/// radius, the collider would catch on surfaces that it slides along.
constexpr float kMinProbeRadiusFraction = 0.8f;
/// Maximum depth, in metres, to which a collider that doesn't bounce may sink into an obstacle before it is stopped.
/// Bullet needs many steps to push it out of a deeper overlap.
constexpr float kMaxSink = 0.05f;

}  // namespace

DynamicBody::DynamicBody(Rigidbody& owner) : MovingBody(owner), mWorld(PhysicsWorld::Of(owner.GetTransform())) {
    setCollisionShape(&mShape);
    setActivationState(DISABLE_DEACTIVATION);
    m_checkCollideWith = true;
    setCollisionFlags(getCollisionFlags() | CF_CUSTOM_MATERIAL_CALLBACK);
    mWorld.Add(*this);
}

DynamicBody::~DynamicBody() {
    // If the world was destroyed before this body, there is no broadphase handle any more.
    if (getBroadphaseHandle()) mWorld.Remove(*this);
    while (!mParts.empty()) {
        mParts.back()->MarkChanged();
        mParts.back()->SetCarrier(nullptr);
    }
}

const ColliderBody* DynamicBody::PartOf(const btCollisionObject& object, int index) {
    if (!btRigidBody::upcast(&object)) return static_cast<const ColliderBody*>(&object);
    const auto& solids = static_cast<const DynamicBody&>(object).mSolids;
    return static_cast<size_t>(index) < solids.size() ? solids[index] : nullptr;
}

int DynamicBody::Layer() const {
    return Owner().Object().Layer();
}

bool DynamicBody::IsStoppedBy(const ColliderBody& collider) const {
    return collider.IsObstacle() && Layers::Collide(Layer(), collider.Layer());
}

bool DynamicBody::checkCollideWithOverride(const btCollisionObject* other) const {
    if (const auto* body = dynamic_cast<const DynamicBody*>(other)) return Layers::Collide(Layer(), body->Layer());
    return IsStoppedBy(static_cast<const ColliderBody&>(*other));
}

void DynamicBody::RemovePart(ColliderBody& part) {
    std::erase(mParts, &part);
    mSolids.clear();
    mPartWasRemoved = true;
}

void DynamicBody::UpdateChildShapes() {
    const auto transformOf = [&](size_t i) {
        return getWorldTransform().inverseTimes(mSolids[i]->getWorldTransform());
    };
    const auto isUnchanged = [&](int i) {
        return mShape.getChildShape(i) == mSolids[i]->getCollisionShape() &&
               NearlyEqual(mShape.getChildTransform(i), transformOf(i));
    };

    // Keep the child shapes up to the first one that has changed, because Bullet discards the contacts of a changed
    // shape. If a part was removed, replace all of them: a new shape may have the address of a removed one, and would
    // seem to be unchanged.
    const int maxKept = mPartWasRemoved ? 0 : std::min<int>(mShape.getNumChildShapes(), mSolids.size());
    int kept = 0;
    while (kept < maxKept && isUnchanged(kept)) ++kept;

    while (mShape.getNumChildShapes() > kept) mShape.removeChildShapeByIndex(mShape.getNumChildShapes() - 1);
    for (size_t i = kept; i < mSolids.size(); ++i)
        mShape.addChildShape(transformOf(i), mSolids[i]->getCollisionShape());
    mPartWasRemoved = false;
}

void DynamicBody::BeginStep(float step, const btVector3& gravity) {
    // Triggers stop nothing. Neither do meshes on a moving body, which aren't convex.
    mSolids.clear();
    for (ColliderBody* part : mParts) {
        if (!part->Owner().IsTrigger() && part->getCollisionShape()->isConvex()) mSolids.push_back(part);
    }
    LoadFromOwner(mSolids, step, gravity);
    mStart = getWorldTransform().getOrigin();
    UpdateChildShapes();
}

void DynamicBody::EndStep() {
    const btVector3 movement = getWorldTransform().getOrigin() - mStart;
    if (!movement.isZero() && IsInRange(movement)) getWorldTransform().setOrigin(mStart + ShortenToObstacle(movement));
    StoreToOwner();
}

btVector3 DynamicBody::ShortenToObstacle(const btVector3& movement) const {
    const float length = movement.length();
    const btVector3 direction = movement / length;
    // How far the body can move before one of its colliders hits something.
    float clearDistance = length;
    for (const ColliderBody* part : mSolids) {
        Probe probe = Probe::InscribedIn(*part);
        // A collider that bounces may sink in deeper, because it leaves the obstacle again by itself.
        const bool bounces = part->Owner().Bounce() > 0;
        const float maxSink = bounces ? probe.radius : std::min(probe.radius, kMaxSink);
        // A short movement needs no check: the collider still touches the obstacle afterwards, and Bullet resolves the
        // contact.
        if (length < maxSink) continue;

        // Sweep a smaller sphere or capsule along the path. When it hits an obstacle, the collider itself has already
        // sunk in by the difference of the radii. A much smaller one could slip through gaps that are too narrow for
        // the collider.
        probe.radius = std::max(probe.radius * kMinProbeRadiusFraction, probe.radius - maxSink);
        mWorld.VisitColliders(probe, direction, clearDistance, /*layers=*/~0u, [&](ColliderBody& collider) {
            if (!IsStoppedBy(collider)) return;
            const auto contact = probe.Sweep(direction, clearDistance, collider);
            // An obstacle in which the body is already stuck must not hold it there. Bullet pushes the body out.
            if (contact && !contact->inside) clearDistance = contact->distance;
        });
    }
    return direction * clearDistance;
}

}  // namespace Quillory
