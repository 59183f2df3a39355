#include "assets/Asset.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/render/materials/Material.h"

namespace Quillory {

namespace {

constexpr int kGraphicRenderQueue = 3500;

void BindByName(Material& material) {
    if (auto shader = Shader::Find(material.ShaderName())) material.SetShader(std::move(shader));
}

void BindByName(const ObjectTemplate& objects) {
    TemplateReferences references;
    objects.Check(&references);
    for (const AssetUse& use : references.assets) {
        const auto material = use.type == &kAssetClass<Material> ? AssetPaths::Load<Material>(use.path) : nullptr;
        if (!material) continue;
        BindByName(*material);
        if (use.location.ends_with(".Image.material") || use.location.ends_with(".Text.material")) {
            material->renderQueue = kGraphicRenderQueue;
        }
    }
}

}  // namespace

void Bundle::RefreshBundleMaterialInEditor(AssetBundle* obj) {
    if (!obj) return;
    for (const auto& material : obj->LoadAllAssets(kAssetClass<Material>)) BindByName(*material->As<Material>());
}

void BundleAsset::RefreshMaterialInEditor() {
    if (!asset) return;
    if (auto* material = asset->As<Material>()) BindByName(*material);
    if (const auto* objects = asset->As<ObjectTemplate>()) BindByName(*objects);
    const Shader* own = asset->As<Shader>();
    if (auto found = own ? Shader::Find(own->Name()) : nullptr; found && found.get() != own) {
        auto replacement = std::make_shared<AssetObject>(kAssetClass<Shader>, std::move(found), asset->Name());
        mReplacedAsset = std::exchange(asset, std::move(replacement));
    }
}

}  // namespace Quillory
