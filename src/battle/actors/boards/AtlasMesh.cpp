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
        data.uv[0] = mOriginal->Data().uv[0];
        for (Vector2& uv : data.uv[0]) uv = Scale(uv, tiling) + offset;
        data.uv[1].assign(data.vertices.size(), slots);
    });
}

void AtlasMesh::Restore() {
    if (mOwn) mOwn->Edit([&](MeshData& data) { data.uv = mOriginal->Data().uv; });
}

}  // namespace Quillory
