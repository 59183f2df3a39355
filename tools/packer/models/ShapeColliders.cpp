#include "ShapeColliders.h"

#include <algorithm>

#include "ModelOutput.h"
#include "ShapeMesh.h"

namespace Quillory {

namespace {

Json::Members MeshFields(ModelShape shape, const Vector3& origin) {
    shape.flat = false;
    MeshData mesh;
    AppendShape(shape, 0, mesh);
    Json::List vertices, triangles;
    for (const Vector3& vertex : mesh.vertices) vertices.push_back(ShortJson(vertex - origin));
    for (const uint32_t index : mesh.indices) triangles.emplace_back(int64_t(index));
    return {{"vertices", std::move(vertices)}, {"triangles", std::move(triangles)}};
}

}  // namespace

void AppendColliders(const ModelShape& shape, const Vector3& origin, Json::List& objects) {
    using Kind = ModelShape::Kind;
    const auto add = [&](const Vector3& position, const Quaternion& rotation, const char* type, Json::Members fields) {
        Json::Members object = PlacedObject("Solid", position, rotation.EulerAngles());
        object.emplace_back("layer", shape.colliderLayer);
        object.emplace_back(type, std::move(fields));
        objects.emplace_back(std::move(object));
    };
    // Ignore the x axis, which may be mirrored. These shapes are symmetric in x, so the other two axes define the
    // rotation.
    const Quaternion rotation = Quaternion::LookRotation(shape.toModel.Column(2).Xyz(), shape.toModel.Column(1).Xyz());
    const Vector3 centre = shape.toModel.Position() - origin, half = shape.MeanHalf();
    const bool even = shape.taper >= 0.75f && shape.taper <= 1.33f, round = even && half.x == half.z;

    if (shape.kind == Kind::Box && even) {
        add(centre, rotation, "BoxCollider", {{"size", ShortJson(half * 2)}});
    } else if (shape.kind == Kind::Ball && round && half.x == half.y) {
        add(centre, {}, "SphereCollider", {{"radius", ShortJson(half.x)}});
    } else if (shape.kind == Kind::Cylinder && round) {
        // Use a box for each pair of opposite sides, because boxes are solid. A mesh would be hollow, and the
        // navigation mesh would include its inside.
        const int pairs = std::clamp(shape.segments / 2, 2, 8);
        const float angle = kPi / (2 * pairs);
        const Vector3 size = Scale(half * 2, {std::sin(angle), 1, std::cos(angle)});
        for (int pair = 0; pair < pairs; ++pair) {
            add(centre, rotation * Quaternion::Euler(0, 180.0f * pair / pairs, 0), "BoxCollider",
                {{"size", ShortJson(size)}});
        }
    } else {
        add({}, {}, "MeshCollider", MeshFields(shape, origin));
    }
}

}  // namespace Quillory
