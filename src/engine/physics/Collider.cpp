#include "engine/physics/Collider.h"

#include "engine/base/Debug.h"
#include "engine/physics/ColliderBody.h"
#include "engine/physics/ColliderShape.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

namespace {

/// Rounds the edges by so much, which steadies contacts; the faces stay where they are.
constexpr float kMargin = 0.001f;
constexpr float kThinnest = 4 * kMargin;

std::unique_ptr<ColliderShape> Solid(std::unique_ptr<btCollisionShape> form, const Vector3& centre) {
    auto shape = std::make_unique<ColliderShape>();
    shape->form = std::move(form);
    shape->centre = centre;
    return shape;
}

float Measure(float value) {
    return std::max(kThinnest, std::abs(value));
}

}  // namespace

Collider::Collider() = default;
Collider::~Collider() = default;

void Collider::OnEnable() {
    mBody = std::make_unique<ColliderBody>(*this);
}

void Collider::OnDisable() {
    mBody.reset();
}

void Collider::Reshape() {
    if (mBody) mBody->Reshape();
}

void Collider::CatchUpLater() {
    if (mBody) mBody->CatchUpLater();
}

void BoxCollider::SetBox(const Vector3& center, const Vector3& size) {
    mCenter = center;
    mSize = size;
    Reshape();
}

std::unique_ptr<ColliderShape> BoxCollider::MakeShape(const Vector3& scale) const {
    const Vector3 size = Scale(mSize, scale);
    auto box = std::make_unique<btBoxShape>(btVector3(Measure(size.x), Measure(size.y), Measure(size.z)) / 2);
    box->setMargin(kMargin);
    return Solid(std::move(box), Scale(mCenter, scale));
}

void SphereCollider::SetSphere(const Vector3& center, float radius) {
    mCenter = center;
    mRadius = radius;
    Reshape();
}

std::unique_ptr<ColliderShape> SphereCollider::MakeShape(const Vector3& scale) const {
    const float largest = std::max({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)});
    return Solid(std::make_unique<btSphereShape>(Measure(mRadius * largest)), Scale(mCenter, scale));
}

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

std::unique_ptr<ColliderShape> CapsuleCollider::MakeShape(const Vector3& scale) const {
    const float radius = Measure(mRadius * std::max(std::abs(scale.x), std::abs(scale.z)));
    const float middle = std::max(std::abs(mHeight * scale.y) - 2 * radius, 0.0f);
    return Solid(std::make_unique<btCapsuleShape>(radius, middle), Scale(mCenter, scale));
}

void MeshCollider::SetMesh(std::vector<Vector3> vertices, std::vector<uint32_t> triangles) {
    mVertices = std::move(vertices);
    mTriangles = std::move(triangles);
    Reshape();
}

std::unique_ptr<ColliderShape> MeshCollider::MakeShape(const Vector3& scale) const {
    const bool whole = mTriangles.size() % 3 == 0 && std::ranges::all_of(mVertices, &Vector3::Finite) &&
                       std::ranges::all_of(mTriangles, [&](uint32_t index) { return index < mVertices.size(); });
    if (!whole) Debug::LogError("Broken triangles in the collider of {0}", Object().Name());
    if (!whole || mTriangles.empty()) return nullptr;

    auto triangles = std::make_unique<ColliderShape::Triangles>();
    for (const Vector3& vertex : mVertices) triangles->vertices.push_back(Scale(vertex, scale));
    triangles->indices.assign(mTriangles.begin(), mTriangles.end());
    // A mirrored mesh keeps its outside.
    if (scale.x * scale.y * scale.z < 0) std::reverse(triangles->indices.begin(), triangles->indices.end());

    btIndexedMesh mesh;
    mesh.m_numTriangles = static_cast<int>(mTriangles.size() / 3);
    mesh.m_triangleIndexBase = reinterpret_cast<const unsigned char*>(triangles->indices.data());
    mesh.m_triangleIndexStride = 3 * sizeof(int);
    mesh.m_numVertices = static_cast<int>(mVertices.size());
    mesh.m_vertexBase = reinterpret_cast<const unsigned char*>(triangles->vertices.data());
    mesh.m_vertexStride = sizeof(Vector3);
    triangles->view.addIndexedMesh(mesh);
    auto form = std::make_unique<btBvhTriangleMeshShape>(&triangles->view, true);
    form->setMargin(kMargin);
    auto shape = Solid(std::move(form), {});
    shape->triangles = std::move(triangles);
    return shape;
}

REGISTER_COMPONENT(BoxCollider)
REGISTER_COMPONENT(SphereCollider)
REGISTER_COMPONENT(CapsuleCollider)
REGISTER_COMPONENT(MeshCollider)

}  // namespace Quillory
