/*
 * Maintains the list of enabled renderers and gives a renderer its own material copies on demand.
 */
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
    // A renderer that isn't in the list fails this check, so nothing is removed.
    if (mIndex >= all.size() || all[mIndex] != this) return;
    all[mIndex] = all.back();
    // The last renderer fills the gap and must learn its new index: removing A from A, B, C leaves
    // C, B.
    all[mIndex]->mIndex = mIndex;
    all.pop_back();
}

void Renderer::SetSharedMaterial(AssetRef<Material> material, size_t index) {
    if (index >= materials.size()) materials.resize(index + 1);
    materials[index] = std::move(material);
}

Material* Renderer::GetMaterial(size_t index) {
    Material* current = SharedMaterial(index);
    if (!current) return nullptr;
    // `SetSharedMaterial` doesn't update `mOwnMaterials`, so compare the IDs to notice a replaced
    // material.
    const bool isOwn = index < mOwnMaterials.size() && mOwnMaterials[index] == current->InstanceId();
    if (isOwn) return current;

    const auto copy = std::make_shared<Material>(*current);
    copy->SetName(current->Name() + " (Instance)");
    // This also stores that the copy belongs to this renderer, so the next call returns it.
    SetMaterial(copy, index);
    return copy.get();
}

void Renderer::SetMaterial(AssetRef<Material> material, size_t index) {
    if (index >= mOwnMaterials.size()) mOwnMaterials.resize(index + 1);
    // Read the ID before `material` is moved from.
    mOwnMaterials[index] = material ? material->InstanceId() : 0;
    SetSharedMaterial(std::move(material), index);
}

}  // namespace Quillory
