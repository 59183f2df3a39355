#include "ui/framework/effects/MirrorImage.h"

#include "engine/scene/ComponentClass.h"
#include "engine/ui/graphics/Image.h"

namespace Quillory {

namespace {

/// A quad has six vertices: bottom left, top left, top right, top right, bottom right, bottom left. A sliced image has
/// nine quads, column by column from the bottom left.
constexpr size_t kVerticesPerQuad = 6, kVerticesPerSlicedImage = 9 * kVerticesPerQuad;

/// Returns whether the vertex belongs to the right half of the image or, for the vertical axis, to the top half. In a
/// sliced image, that half begins at the far edge of the middle slice.
bool OnFarSide(size_t vertex, bool sliced, Axis axis) {
    const size_t corner = vertex % kVerticesPerQuad, quad = vertex % kVerticesPerSlicedImage / kVerticesPerQuad;
    const bool farEdge = axis == Axis::Horizontal ? corner >= 2 && corner <= 4 : corner >= 1 && corner <= 3;
    return sliced ? (axis == Axis::Horizontal ? quad / 3 : quad % 3) + farEdge >= 2 : farEdge;
}

}  // namespace

void MirrorImage::SetGhostType(Type type) {
    if (std::exchange(m_type, type) != type) SetVerticesDirty();
}

void MirrorImage::SetUseGraphicAlpha(bool use) {
    m_UseGraphicAlpha = use;
    SetVerticesDirty();
}

void MirrorImage::ModifyMesh(VertexStream& mesh) {
    if (m_kVtxCache.empty()) {
        const auto* image = GetComponent<Image>();
        const bool sliced = image && image->Type() == ImageType::Sliced;
        if (!image || (!sliced && image->Type() != ImageType::Simple)) return;
        mesh.GetTriangles(m_kVtxCache);
        if (m_kVtxCache.size() >= (sliced ? kVerticesPerSlicedImage : kVerticesPerQuad)) Mirror(sliced);
    }
    mesh.Clear();
    mesh.AddTriangles(m_kVtxCache);
}

void MirrorImage::Mirror(bool sliced) {
    std::vector<UIVertex>& stream = m_kVtxCache;
    const size_t count = stream.size();
    const Vector3 low = stream.front().position,
                  high = stream[(sliced ? kVerticesPerSlicedImage : kVerticesPerQuad) - 4].position;
    for (size_t i = 0; i < count; ++i) {
        if (OnFarSide(i, sliced, Axis::Horizontal)) stream[i].position.x -= (high.x - low.x) / 2;
        if (m_type == Type::Quad && !OnFarSide(i, sliced, Axis::Vertical)) stream[i].position.y += (high.y - low.y) / 2;
    }
    stream.reserve(count * (m_type == Type::Quad ? 4 : 2));
    const auto addMirrored = [&](float Vector3::*axis) {
        for (size_t i = 0, end = stream.size(); i < end; ++i) {
            stream.push_back(stream[i]);
            stream.back().position.*axis = low.*axis + high.*axis - stream[i].position.*axis;
        }
    };
    addMirrored(&Vector3::x);
    if (m_type == Type::Quad) addMirrored(&Vector3::y);
}

REGISTER_COMPONENT(MirrorImage)

}  // namespace Quillory
