#include "ui/framework/effects/MirrorImage.h"

#include "engine/scene/ComponentClass.h"
#include "engine/ui/graphics/Image.h"

namespace Quillory {

namespace {

// A simple image has one quad. A sliced image has nine, column by column from the bottom left:
//
//   2 5 8
//   1 4 7
//   0 3 6
constexpr size_t kVerticesPerQuad = 6, kVerticesPerSlicedImage = 9 * kVerticesPerQuad;

/// The vertices of a quad, which consists of two triangles.
constexpr struct {
    bool isRight, isTop;
} kCorners[kVerticesPerQuad] = {{false, false}, {false, true}, {true, true},
                                {true, true},   {true, false}, {false, false}};
constexpr size_t kTopRight = 2;

/// Returns whether the vertex belongs to the right half of the image or, for the vertical axis, to the top half. In a
/// sliced image, that half begins at the far edge of the middle slice, so that `Mirror` shortens this slice, but not
/// the borders.
bool OnFarSide(size_t vertex, bool sliced, Axis axis) {
    const bool isHorizontal = axis == Axis::Horizontal;
    const auto& corner = kCorners[vertex % kVerticesPerQuad];
    const bool isFarEdgeOfQuad = isHorizontal ? corner.isRight : corner.isTop;
    if (!sliced) return isFarEdgeOfQuad;

    // The quads are listed column by column, with three in each column.
    const size_t quad = vertex % kVerticesPerSlicedImage / kVerticesPerQuad;
    const size_t column = quad / 3, row = quad % 3;
    const size_t slice = isHorizontal ? column : row;
    return slice == 2 || (slice == 1 && isFarEdgeOfQuad);
}

}  // namespace

void MirrorImage::SetGhostType(Type type) {
    if (std::exchange(m_type, type) != type) SetVerticesDirty();
}

void MirrorImage::SetUseGraphicAlpha(bool use) {
    m_UseGraphicAlpha = use;
    SetVerticesDirty();
}

// Replaces the triangles of the image, which fill the whole rectangle, with the symmetrical ones.
void MirrorImage::ModifyMesh(VertexStream& mesh) {
    // The mirrored mesh is only created once. Later changes of the image have no effect.
    if (m_kVtxCache.empty()) {
        const auto* image = GetComponent<Image>();
        const bool sliced = image && image->Type() == ImageType::Sliced;
        if (!image || (!sliced && image->Type() != ImageType::Simple)) return;
        mesh.GetTriangles(m_kVtxCache);
        // The mesh may be incomplete, for example if the image is empty.
        const size_t expectedCount = sliced ? kVerticesPerSlicedImage : kVerticesPerQuad;
        if (m_kVtxCache.size() >= expectedCount) Mirror(sliced);
    }
    mesh.Clear();
    mesh.AddTriangles(m_kVtxCache);
}

/// Replaces the mesh in `m_kVtxCache`, which fills the whole rectangle, with a smaller one and its mirror images.
void MirrorImage::Mirror(bool sliced) {
    std::vector<UIVertex>& stream = m_kVtxCache;
    const size_t count = stream.size();

    // Find two corners of the rectangle. The first quad is at the bottom left, and the last one at the top right.
    const size_t lastQuad = (sliced ? kVerticesPerSlicedImage : kVerticesPerQuad) - kVerticesPerQuad;
    const Vector3 bottomLeft = stream.front().position, topRight = stream[lastQuad + kTopRight].position;

    // Shrink the mesh to the left half of the rectangle: move the vertices of the right half to the left. For `Quad`,
    // also move those of the bottom half up, which leaves the top left quarter.
    const float halfWidth = (topRight.x - bottomLeft.x) / 2, halfHeight = (topRight.y - bottomLeft.y) / 2;
    for (size_t i = 0; i < count; ++i) {
        if (OnFarSide(i, sliced, Axis::Horizontal)) stream[i].position.x -= halfWidth;
        if (m_type == Type::Quad && !OnFarSide(i, sliced, Axis::Vertical)) stream[i].position.y += halfHeight;
    }

    // Add a mirrored copy of everything to the right and, for `Quad`, another one of both below.
    stream.reserve(count * (m_type == Type::Quad ? 4 : 2));
    const auto addMirrored = [&](float Vector3::*axis) {
        for (size_t i = 0, end = stream.size(); i < end; ++i) {
            stream.push_back(stream[i]);
            stream.back().position.*axis = bottomLeft.*axis + topRight.*axis - stream[i].position.*axis;
        }
    };
    addMirrored(&Vector3::x);
    if (m_type == Type::Quad) addMirrored(&Vector3::y);
}

REGISTER_COMPONENT(MirrorImage)

}  // namespace Quillory
