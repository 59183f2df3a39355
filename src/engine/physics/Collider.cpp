/*
 * Turns the dimensions of box, sphere and capsule colliders into Bullet shapes, and derives world
 * bounds and triangles from these. Setters store a value and call `Reshape`, which empties the
 * cache and marks the body as changed. `Shape` then calls the subclass's `MakeShape` when the
 * shape is next needed. A `ColliderBody` exists only between `OnEnable` and `OnDisable`, but the
 * cache doesn't depend on it, so bounds and surface also work without one.
 */
#include "engine/physics/Collider.h"

#include <BulletCollision/CollisionShapes/btShapeHull.h>

#include "engine/base/Runtime.h"
#include "engine/physics/ColliderBody.h"
#include "engine/physics/ColliderShape.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

namespace {

// Half of this is two margins, so a box still has a positive core after Bullet takes the margin
// off its half extents.
constexpr float kMinDimension = 4 * ColliderShape::kMargin;

std::shared_ptr<ColliderShape> NewShape(std::unique_ptr<btCollisionShape> form, const Vector3& centre) {
    auto shape = std::make_shared<ColliderShape>();
    shape->form = std::move(form);
    shape->centre = centre;
    return shape;
}

// Negative values, as from a mirrored scale, lose their sign. NaN becomes the minimum, because
// `std::max` returns its first argument if the comparison fails; keep this order. Infinity passes
// through, and `ColliderBody::UpdateTransform` rejects it.
float ValidDimension(float value) {
    return std::max(kMinDimension, std::abs(value));
}

struct ColliderCount {
    uint64_t count = 0;
};

std::vector<Vector3> TrianglesOfHull(const btConvexShape& form) {
    btShapeHull hull(&form);
    std::vector<Vector3> corners;
    // If Bullet can't build the hull, the surface is empty.
    if (!hull.buildHull(0)) return corners;
    for (int i = 0; i < hull.numIndices(); ++i)
        corners.push_back(FromBullet(hull.getVertexPointer()[hull.getIndexPointer()[i]]));
    return corners;
}

/// Returns the corners of the triangles, three for each.
std::vector<Vector3> TrianglesOfBox(const btBoxShape& box) {
    // Two triangles for each face. The corners of the box are numbered from 0 to 7: bits 0, 1 and 2 of the number are
    // set if the corner is on the positive side in x, y and z.
    constexpr int kTriangles[][3] = {{2, 6, 7}, {2, 7, 3}, {0, 1, 5}, {0, 5, 4}, {0, 4, 6}, {0, 6, 2},
                                     {1, 3, 7}, {1, 7, 5}, {0, 2, 3}, {0, 3, 1}, {4, 5, 7}, {4, 7, 6}};
    const btVector3 half = box.getHalfExtentsWithMargin();
    std::vector<Vector3> corners;
    for (const auto& triangle : kTriangles) {
        for (const int corner : triangle) {
            // For example, corner 5 is 101 in binary, so its signs are +x, -y, +z.
            const btVector3 side(corner & 1 ? 1 : -1, corner & 2 ? 1 : -1, corner & 4 ? 1 : -1);
            corners.push_back(FromBullet(half * side));
        }
    }
    return corners;
}

}  // namespace

Collider::Collider() : mSerial(++Runtime::State<ColliderCount>().count) {}
// Defined here because the header only declares `ColliderBody`, and destroying `mBody` needs the
// complete type.
Collider::~Collider() = default;

void Collider::OnEnable() {
    ++mEnableCount;
    // The new body puts itself on the list of changes, and only enters the physics world when they
    // are applied.
    mBody = std::make_unique<ColliderBody>(*this);
}

void Collider::OnDisable() {
    // This takes the collider out of the world and its carrier at once, without waiting for the
    // changes to be applied.
    mBody.reset();
}

void Collider::SetTrigger(bool trigger) {
    mTrigger = trigger;
    // The cached shape stays valid, as it doesn't depend on the trigger flag.
    if (mBody) mBody->MarkChanged();
}

void Collider::Reshape() {
    mShapeScale.reset();
    if (mBody) mBody->MarkChanged();
}

const std::shared_ptr<const ColliderShape>& Collider::Shape() const {
    // An empty `mShapeScale` differs from every scale, so this also rebuilds after `Reshape`. A
    // null result is cached too, and isn't retried until the scale or the dimensions change.
    if (const Vector3 scale = GetTransform().LossyScale(); mShapeScale != scale) {
        mShapeScale = scale;
        mShape = MakeShape(scale);
    }
    return mShape;
}

Rigidbody* Collider::AttachedRigidbody() const {
    return Rigidbody::FindInParents(GetTransform());
}

Bounds Collider::GetBounds() const {
    const Transform& transform = GetTransform();
    // `Shape` also refreshes `mShape`, which the lines below use directly.
    if (!Shape()) return {transform.Position(), {}};
    const btTransform at = mShape->At(transform.Position(), transform.Rotation());
    btVector3 low, high;
    mShape->form->getAabb(at, low, high);
    // The exact bounds are those of the middle segment, grown by the radius. With half height 0.5,
    // radius 0.5 and a tilt of 45° about z, the extents are about 0.85, 0.85 and 0.5.
    if (const auto* capsule = dynamic_cast<const btCapsuleShape*>(mShape->form.get())) {
        // Bullet's bounds are too large: they enclose a rotated box around the capsule.
        const Vector3 axis = FromBullet(at.getBasis().getColumn(1).absolute() * capsule->getHalfHeight());
        return {FromBullet(at.getOrigin()), axis + Vector3::One() * capsule->getRadius()};
    }
    return Bounds::MinMax(FromBullet(low), FromBullet(high));
}

std::vector<Vector3> Collider::Surface() const {
    if (!Shape()) return {};
    std::vector<Vector3> corners;
    if (mShape->triangles) {
        for (const int index : mShape->triangles->indices) corners.push_back(mShape->triangles->vertices[index]);
    } else if (const auto* box = dynamic_cast<const btBoxShape*>(mShape->form.get())) {
        corners = TrianglesOfBox(*box);
    } else {
        // Spheres and capsules end up here. The unchecked cast requires every form without
        // `triangles` to be convex.
        corners = TrianglesOfHull(static_cast<const btConvexShape&>(*mShape->form));
    }
    const btTransform at = mShape->At(GetTransform().Position(), GetTransform().Rotation());
    for (Vector3& corner : corners) corner = FromBullet(at * ToBullet(corner));
    return corners;
}

void BoxCollider::SetBox(const Vector3& center, const Vector3& size) {
    mCenter = center;
    mSize = size;
    Reshape();
}

std::shared_ptr<const ColliderShape> BoxCollider::MakeShape(const Vector3& scale) const {
    const Vector3 size = Scale(mSize, scale);
    auto box = std::make_unique<btBoxShape>(
        btVector3(ValidDimension(size.x), ValidDimension(size.y), ValidDimension(size.z)) / 2);
    // Bullet keeps the outer size when the margin changes, and adjusts the core instead.
    box->setMargin(ColliderShape::kMargin);
    return NewShape(std::move(box), Scale(mCenter, scale));
}

void SphereCollider::SetSphere(const Vector3& center, float radius) {
    mCenter = center;
    mRadius = radius;
    Reshape();
}

std::shared_ptr<const ColliderShape> SphereCollider::MakeShape(const Vector3& scale) const {
    // With a radius of 0.5 and a scale of (1, -3, 2), the sphere's radius is 1.5. The centre is
    // still scaled by axis, sign included.
    const float largest = std::max({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)});
    return NewShape(std::make_unique<btSphereShape>(ValidDimension(mRadius * largest)), Scale(mCenter, scale));
}

// Several setters in a row cost one rebuild, provided that nothing asks for the shape in between.
void CapsuleCollider::SetCenter(const Vector3& center) {
    mCenter = center;
    Reshape();
}

void CapsuleCollider::SetRadius(float radius) {
    mRadius = radius;
    Reshape();
}

void CapsuleCollider::SetHeight(float height) {
    mHeight = height;
    Reshape();
}

void CapsuleCollider::SetAxis(int axis) {
    mAxis = axis;
    Reshape();
}

std::shared_ptr<const ColliderShape> CapsuleCollider::MakeShape(const Vector3& scale) const {
    // `SetAxis` and the fields accept any number, but the axis is used as an index below.
    const int axis = std::clamp(mAxis, 0, 2);
    const btVector3 factors = ToBullet(scale).absolute();
    // The cross-section stays a circle, so use the larger of the scales across the axis.
    const float radius = ValidDimension(mRadius * std::max(factors[(axis + 1) % 3], factors[(axis + 2) % 3]));
    // Bullet's height excludes the round ends. Radius 0.5 and height 2 leave a middle of 1; at
    // scale (3, 1, 1) the radius is 1.5, and 2 - 3 is raised to 0, which makes a sphere.
    const float middle = std::max(std::abs(mHeight * factors[axis]) - 2 * radius, 0.0f);
    auto shape = NewShape(std::make_unique<btCapsuleShape>(radius, middle), Scale(mCenter, scale));
    // Bullet's capsules are upright.
    if (axis != 1) shape->localRotation = Quaternion::AngleAxis(90, axis == 0 ? Vector3::Forward() : Vector3::Right());
    return shape;
}

REGISTER_COMPONENT(BoxCollider)
REGISTER_COMPONENT(SphereCollider)
REGISTER_COMPONENT(CapsuleCollider)

}  // namespace Quillory
