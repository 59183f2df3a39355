#include "engine/render/MeshRenderer.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

// Every camera calls this in each frame, so the result is kept until the mesh or the transform changes.
Bounds MeshRenderer::WorldBounds() const {
    const Mesh* current = mesh.Get();
    const Transform& transform = GetTransform();
    const CacheKey key{.mesh = current ? current->InstanceId() : 0,
                       .meshRevision = current ? current->Revision() : 0,
                       .transformRevision = transform.Revision()};
    if (mCacheKey != key) {
        mCacheKey = key;
        mBounds = (current ? current->GetBounds() : Bounds()).Transformed(transform.LocalToWorldMatrix());
    }
    return mBounds;
}

void SkinnedMeshRenderer::SetBlendShapeWeight(int index, float weight) {
    if (!mesh || size_t(index) >= mesh->Data().blendShapes.size()) return;
    if (size_t(index) >= blendShapeWeights.size()) blendShapeWeights.resize(index + 1);
    blendShapeWeights[index] = weight;
}

void SkinnedMeshRenderer::AppendSkinMatrices(std::vector<Matrix4x4>& matrices) const {
    if (!mesh) return;
    const std::vector<Matrix4x4>& poses = mesh->Data().bindPoses;
    for (size_t i = 0; i < poses.size(); ++i) {
        const Transform* bone = i < bones.size() ? bones[i].Get() : nullptr;
        matrices.push_back(bone ? bone->LocalToWorldMatrix() * poses[i] : GetTransform().LocalToWorldMatrix());
    }
}

/// Returns the bounds of the vertices that a bone moves. They are at most `reach` away from it, in its local space.
static Bounds BoundsAround(const Transform& bone, float reach) {
    const Vector3 scale = Abs(bone.LossyScale());
    const float reachInWorld = reach * std::max({scale.x, scale.y, scale.z});
    return {bone.Position(), Vector3::One() * reachInWorld};
}

Bounds SkinnedMeshRenderer::WorldBounds() const {
    const Mesh* current = mesh.Get();
    // Bounds of the mesh before it is deformed.
    const auto undeformedBounds = [&] {
        return (current ? current->GetBounds() : Bounds()).Transformed(GetTransform().LocalToWorldMatrix());
    };
    std::optional<Bounds> all;
    for (size_t i = 0; current && i < current->BoneReach().size(); ++i) {
        const float reach = current->BoneReach()[i];
        const bool hasVertices = reach >= 0;
        if (!hasVertices) continue;
        // Without their bone, vertices aren't deformed.
        const Transform* bone = i < bones.size() ? bones[i].Get() : nullptr;
        const Bounds one = bone ? BoundsAround(*bone, reach) : undeformedBounds();
        if (all) all->Encapsulate(one);
        else all = one;
    }
    return all ? *all : undeformedBounds();
}

REGISTER_COMPONENT(MeshRenderer)
REGISTER_COMPONENT(SkinnedMeshRenderer)

}  // namespace Quillory
