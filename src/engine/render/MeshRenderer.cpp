#include "engine/render/MeshRenderer.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

Bounds MeshRenderer::WorldBounds() const {
    const Mesh* current = mesh.Get();
    const Transform& transform = GetTransform();
    const CacheKey now{current ? current->InstanceId() : 0, current ? current->Revision() : 0, transform.Revision()};
    if (std::exchange(mCacheKey, now) != now) {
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
    const auto atRest = [&] {
        return (current ? current->GetBounds() : Bounds()).Transformed(GetTransform().LocalToWorldMatrix());
    };
    std::optional<Bounds> all;
    for (size_t i = 0; current && i < current->BoneReach().size(); ++i) {
        const float reach = current->BoneReach()[i];
        if (reach < 0) continue;
        const Transform* bone = i < bones.size() ? bones[i].Get() : nullptr;
        const Vector3 scale = bone ? Abs(bone->LossyScale()) : Vector3();
        const Bounds one =
            bone ? Bounds{bone->Position(), Vector3::One() * (reach * std::max({scale.x, scale.y, scale.z}))}
                 : atRest();
        if (all) all->Encapsulate(one);
        else all = one;
    }
    return all ? *all : atRest();
}

REGISTER_COMPONENT(MeshRenderer)
REGISTER_COMPONENT(SkinnedMeshRenderer)

}  // namespace Quillory
