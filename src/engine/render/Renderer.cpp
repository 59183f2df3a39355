#include "engine/render/Renderer.h"

#include "engine/render/RenderLoop.h"

namespace Quillory {

std::span<Renderer* const> Renderer::All() {
    return RenderLoop::Get().renderers;
}

void Renderer::OnEnable() {
    auto& all = RenderLoop::Get().renderers;
    mIndex = all.size();
    all.push_back(this);
}

void Renderer::OnDisable() {
    auto& all = RenderLoop::Get().renderers;
    if (mIndex >= all.size() || all[mIndex] != this) return;
    all[mIndex] = all.back();
    all[mIndex]->mIndex = mIndex;
    all.pop_back();
}

void Renderer::SetSharedMaterial(AssetRef<Material> material, size_t index) {
    if (index >= materials.size()) materials.resize(index + 1);
    materials[index] = std::move(material);
}

Material* Renderer::GetMaterial(size_t index) {
    Material* shared = SharedMaterial(index);
    if (!shared || (index < mOwnMaterials.size() && mOwnMaterials[index] == shared->InstanceId())) return shared;
    const auto copy = std::make_shared<Material>(*shared);
    copy->SetName(shared->Name() + " (Instance)");
    SetMaterial(copy, index);
    return copy.get();
}

void Renderer::SetMaterial(AssetRef<Material> material, size_t index) {
    if (index >= mOwnMaterials.size()) mOwnMaterials.resize(index + 1);
    mOwnMaterials[index] = material ? material->InstanceId() : 0;
    SetSharedMaterial(std::move(material), index);
}

}  // namespace Quillory
