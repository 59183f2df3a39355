#include "assets/Asset.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/render/materials/Material.h"

namespace Quillory {

namespace {

/// Render queue of the UI, after all transparent objects in the scene.
constexpr int kUIRenderQueue = 3500;

/// Looks up a material's shader again by its name. Keeps the old shader if there is no such shader any more.
void RefreshShader(Material& material) {
    if (auto shader = Shader::Find(material.ShaderName())) material.SetShader(std::move(shader));
}

/// Looks up the shaders of all materials in a template again, by their names.
void RefreshShaders(const ObjectTemplate& objects) {
    // `Check` not only looks for errors, but also collects the assets that the template uses.
    TemplateReferences references;
    objects.Check(&references);
    for (const AssetUse& use : references.assets) {
        if (use.type != &kAssetClass<Material>) continue;
        const auto material = AssetPaths::Load<Material>(use.path);
        if (!material) continue;
        RefreshShader(*material);

        // The location ends with the component and its field, as in "Window.children[2].Image.material". Images and
        // texts belong to the UI, which is drawn after the scene.
        const bool isUiMaterial = use.location.ends_with(".Image.material") || use.location.ends_with(".Text.material");
        if (isUiMaterial) material->renderQueue = kUIRenderQueue;
    }
}

}  // namespace

void Bundle::RefreshBundleMaterialInEditor(AssetBundle* obj) {
    if (!obj) return;
    for (const auto& material : obj->LoadAllAssets(kAssetClass<Material>)) RefreshShader(*material->As<Material>());
}

void BundleAsset::RefreshMaterialInEditor() {
    if (!asset) return;
    if (auto* material = asset->As<Material>()) RefreshShader(*material);
    if (const auto* objects = asset->As<ObjectTemplate>()) RefreshShaders(*objects);

    // If the asset is a shader itself, replace it by the shader that is now found under its name.
    const Shader* current = asset->As<Shader>();
    if (!current) return;
    auto found = Shader::Find(current->Name());
    if (!found || found.get() == current) return;
    Replace(std::make_shared<AssetObject>(kAssetClass<Shader>, std::move(found), asset->Name()));
}

}  // namespace Quillory
