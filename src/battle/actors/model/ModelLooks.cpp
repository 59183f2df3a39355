#include "battle/actors/model/ModelLooks.h"

#include "engine/render/Renderer.h"
#include "engine/scene/SceneObject.h"

namespace Quillory::Util {

void SetMaterialRenderingMode(Material* material, RenderingMode mode) {
    constexpr int32_t kZero = 0, kOne = 1, kSourceAlpha = 5, kOneMinusSourceAlpha = 10, kActorQueue = 2015;
    const bool transparent = mode == RenderingMode::Transparent;
    if (!material || (!transparent && mode != RenderingMode::Opaque)) return;
    material->SetInt("_SrcBlend", transparent ? kSourceAlpha : kOne);
    material->SetInt("_DstBlend", transparent ? kOneMinusSourceAlpha : kZero);
    material->SetFloat("_Surface", transparent);
    material->renderQueue = transparent ? Material::kTransparentQueue : kActorQueue;
}

void FadeMaterial(Material* material, RenderingMode mode, float alpha) {
    SetMaterialRenderingMode(material, mode);
    if (material) material->SetFloat("_FadeAlpha", alpha);
}

void Enable2ndDirlight(SceneObject* object, bool bEnable) {
    if (!object) return;
    for (Renderer* renderer : object->GetComponentsInChildren<Renderer>()) {
        Material* material = renderer->GetMaterial();
        if (!material) continue;
        material->SetFloat("_Enable2ndDirLight", bEnable);
        material->SetKeyword("ENABLE_2ND_DIRLIGHT", bEnable);
    }
}

void SetLayerAndAllChildren(Transform* root, int32_t layer) {
    if (!root) return;
    root->Object().SetLayer(layer);
    for (Transform* child : root->Children()) {
        if (child->Object().ActiveSelf()) SetLayerAndAllChildren(child, layer);
    }
}

void SetLayerAndAllChildrenExt(Transform* root, int32_t layer) {
    if (root && root->Object().Layer() != layer) SetLayerAndAllChildren(root, layer);
}

}  // namespace Quillory::Util
