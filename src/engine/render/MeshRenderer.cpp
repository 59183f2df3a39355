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

Bounds SkinnedMeshRenderer::WorldBounds() const {
    const Mesh* current = mesh.Get();
    // Bounds of the mesh before it is deformed.
    const auto undeformedBounds = [&] {
        return (current ? current->GetBounds() : Bounds()).Transformed(GetTransform().LocalToWorldMatrix());
    };
    // The vertices of a bone are at most `reach` away from it. Without the bone, they aren't deformed.
    const auto boundsOfBone = [&](const Transform* bone, float reach) {
        if (!bone) return undeformedBounds();
        const Vector3 scale = Abs(bone->LossyScale());
        const float reachInWorld = reach * std::max({scale.x, scale.y, scale.z});
        return Bounds{bone->Position(), Vector3::One() * reachInWorld};
    };

    std::optional<Bounds> all;
    for (size_t i = 0; current && i < current->BoneReach().size(); ++i) {
        const float reach = current->BoneReach()[i];
        const bool hasVertices = reach >= 0;
        if (!hasVertices) continue;
        const Bounds one = boundsOfBone(i < bones.size() ? bones[i].Get() : nullptr, reach);
        if (all) all->Encapsulate(one);
        else all = one;
    }
    return all ? *all : undeformedBounds();
}

REGISTER_COMPONENT(MeshRenderer)
REGISTER_COMPONENT(SkinnedMeshRenderer)

}  // namespace Quillory
