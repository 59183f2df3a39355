/*
 * Keeps the shared mesh untouched and edits a private copy, whose UVs can be recalculated or put
 * back from the original at any time.
 */
#include "battle/actors/boards/AtlasMesh.h"

#include "engine/render/MeshRenderer.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

bool AtlasMesh::CacheUV(const Component& board) {
    if (mOwn) return true;
    auto* renderer = board.GetComponent<MeshRenderer>();
    if (!renderer || !renderer->mesh) return false;
    mOriginal = renderer->mesh.Share();
    renderer->mesh = mOwn = std::make_shared<Mesh>(mOriginal->Data());
    return true;
}

void AtlasMesh::Map(Vector2 tiling, Vector2 offset, Vector2 slots) {
    mOwn->Edit([&](MeshData& data) {
        // Starting from the original keeps repeated calls from adding up. With tiling 0.25 and
        // offset 0.5, a coordinate of 1 becomes 0.75.
        data.uv[0] = mOriginal->Data().uv[0];
        for (Vector2& uv : data.uv[0]) uv = Scale(uv, tiling) + offset;
        data.uv[1].assign(data.vertices.size(), slots);
    });
}

Vector2 AtlasMesh::Middle() const {
    const auto& uvs = mOwn->Data().uv[0];
    if (uvs.empty()) return {};
    const auto across = std::ranges::minmax(uvs, {}, &Vector2::x), along = std::ranges::minmax(uvs, {}, &Vector2::y);
    // This is the middle of the bounds, not the average of the vertices.
    return {(across.min.x + across.max.x) / 2, (along.min.y + along.max.y) / 2};
}

void AtlasMesh::Restore() {
    if (mOwn) mOwn->Edit([&](MeshData& data) { data.uv = mOriginal->Data().uv; });
}

}  // namespace Quillory
