#include "battle/actors/model/ModelLooks.h"

#include "battle/BattleWorld.h"
#include "battle/effects/OcclusionMeshRenders.h"
#include "battle/match/SceneComponent.h"
#include "engine/animation/Animation.h"
#include "engine/animation/Animator.h"
#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/content/Scenes.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/materials/ShaderGlobals.h"
#include "engine/scene/SceneObject.h"
#include "engine/shading/ParsedShader.h"
#include "engine/ui/graphics/Image.h"
#include "render/quality/LODGroupController.h"

namespace Quillory {

void SetMaterialRenderingMode(Material* material, RenderingMode mode) {
    constexpr int32_t kZero = 0, kOne = 1, kSourceAlpha = 5, kOneMinusSourceAlpha = 10, kActorQueue = 2015;
    const bool transparent = mode == RenderingMode::Transparent;
    if (!material || (!transparent && mode != RenderingMode::Opaque)) return;
    material->SetInt("_SrcBlend", transparent ? kSourceAlpha : kOne);
    material->SetInt("_DstBlend", transparent ? kOneMinusSourceAlpha : kZero);
    material->SetFloat("_Surface", transparent);
    material->renderQueue = transparent ? Material::kTransparentQueue : kActorQueue;
}

namespace {

struct OwnShaders {
    /// Names of the original shaders that `ReplaceShader` has replaced. The key is the instance ID of the material.
    std::map<int32_t, std::string> names;
};

/// Returns whether the material was made transparent by its author, such as glass or sparks.
bool IsAlwaysTransparent(const Material& material) {
    // `_Surface` is only set while `SetMaterialRenderingMode` makes an opaque material transparent.
    if (material.GetFloat("_Surface") != 0) return false;
    if (material.renderQueue >= 0) return material.renderQueue >= Material::kTransparentQueue;

    // If the shader is replaced at the moment, for example because the actor glows, check the original one.
    const auto& replaced = Runtime::State<OwnShaders>().names;
    const auto found = replaced.find(material.InstanceId());
    const std::shared_ptr<Shader> original = found == replaced.end() ? nullptr : Shader::Find(found->second);
    const Shader* shader = original ? original.get() : material.GetShader();
    return shader && shader->Parsed() && shader->Parsed()->queue >= Material::kTransparentQueue;
}

/// If the shader of an opaque material is replaced, draws the material in the queue of the new shader. A glow has to be
/// drawn after the sky, for example.
void UseQueueOfNewShader(Material& material) {
    const bool isReplaced = Runtime::State<OwnShaders>().names.contains(material.InstanceId());
    if (isReplaced && material.renderQueue < Material::kTransparentQueue) material.renderQueue = -1;
}

}  // namespace

void FadeMaterial(Material* material, RenderingMode mode, float alpha) {
    if (!material) return;
    if (!IsAlwaysTransparent(*material)) SetMaterialRenderingMode(material, mode);
    UseQueueOfNewShader(*material);
    material->SetFloat("_FadeAlpha", alpha);
}

void ReplaceShader(Material* material, const std::string& name) {
    if (!material) return;
    Runtime::State<OwnShaders>().names.try_emplace(material->InstanceId(), material->ShaderName());
    material->SetShaderName(name);
    UseQueueOfNewShader(*material);
}

void RestoreShader(Material* material) {
    if (!material) return;
    if (auto own = Runtime::State<OwnShaders>().names.extract(material->InstanceId()))
        material->SetShaderName(std::move(own.mapped()));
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

void EnableLobbyLODGroup(SceneObject* object) {
    if (auto* groups = object ? object->GetComponent<LODGroupController>() : nullptr) groups->EnbleLobbyLODGroup();
}

void EnableInGameLODGroup(SceneObject* object) {
    if (auto* groups = object ? object->GetComponent<LODGroupController>() : nullptr) groups->EnbleInGameLODGroup();
}

void EnableLut(bool bEnable) {
    ShaderGlobals::Values().SetKeyword("ENABLE_OBJECT_LUT", bEnable);
}

void SetRenders(std::span<const Ref<OcclusionMeshRenders>> occluders, bool enable) {
    for (const auto& occluder : occluders) {
        if (!occluder) continue;
        occluder->SetActive(enable);
        occluder->SetOcclusionPortal(!enable);
    }
}

MeshCombiner* GetSceneMCSManager() {
    const auto* scene = GetSceneComponent<SceneComponent>();
    return scene ? scene->m_kMCSRootComp.Get() : nullptr;
}

void SetCameraRendererBySceneName(Camera* camera) {
    const std::string scene = Scenes::Active().Name();
    if (camera) camera->rendererIndex = scene == "Lobby" || scene == "Entry";
}

SkinnedMeshRenderer* GetSkinnedMeshRendererInChildren(SceneObject* object) {
    return object ? object->GetComponentInChildren<SkinnedMeshRenderer>(true) : nullptr;
}

void ChangeWeaponBaseMap(SceneObject* weaponObject, const std::string& path) {
    auto* renderer = weaponObject ? weaponObject->GetComponentInChildren<Renderer>() : nullptr;
    const auto texture = renderer ? AssetPaths::Load<Texture>(path) : nullptr;
    Material* material = texture ? renderer->GetMaterial() : nullptr;
    if (!material) return;
    for (const PropertyId name : {"_BaseMap", "_MainTex", "_Albedo"}) {
        if (material->HasProperty(name)) return material->SetTexture(name, texture);
    }
}

void SeteWeaponMater(SceneObject* weaponObject, const std::string& path) {
    auto* renderer = weaponObject ? weaponObject->GetComponentInChildren<MeshRenderer>() : nullptr;
    if (const auto material = renderer ? AssetPaths::Load<Material>(path) : nullptr)
        renderer->SetSharedMaterial(material);
}

Color GetTankColor(int32_t classType) {
    constexpr Color kPink{1, 0.5f, 0.715f};
    constexpr Color kGreen{0.53515625f, 0.7890625f, 0.390625f};
    constexpr Color kYellow{0.94921875f, 0.765625f, 0.4453125f};
    constexpr Color kBlue{0.28515625f, 0.671875f, 0.9375f};
    switch (classType) {
        case 1: return kPink;
        case 2: return kGreen;
        case 3: return kYellow;
        case 4: return kBlue;
        default: return Color::White();
    }
}

void SetMeshColor(Mesh*, const Color&) {
    throw Error("SetMeshColor is not implemented");
}

// Assets are loaded on first access. So it is enough to call their getters.
void TouchPreLoadObj(SceneObject* obj, bool isTouchUnEnabledObj) {
    if (!obj) return;
    for (const Renderer* renderer : obj->GetComponentsInChildren<Renderer>(isTouchUnEnabledObj)) {
        for (const auto& material : renderer->materials) {
            if (!material) continue;
            material->GetShader();
            material->GetTexture("_MainTex");
        }
    }
    for (Animation* animation : obj->GetComponentsInChildren<Animation>(isTouchUnEnabledObj)) {
        try {
            animation->States();
        } catch (const std::exception& error) {
            Debug::LogError("animationobjectname : {0} {1}", animation->Object().Name(), error.what());
        }
    }
    for (const Animator* animator : obj->GetComponentsInChildren<Animator>(isTouchUnEnabledObj)) animator->Controller();
    for (const Image* image : obj->GetComponentsInChildren<Image>(isTouchUnEnabledObj)) {
        image->GetSprite().Get();
        image->OverrideSprite().Get();
    }
}

void TouchPreLoadObj(const ObjectTemplate& asset) {
    SceneObject& holder = SceneObject::Create("PreLoad");
    holder.SetActive(false);
    TouchPreLoadObj(&asset.Instantiate(&holder.GetTransform()), true);
    // The object is destroyed at the end of the frame. Until then, it keeps the assets loaded.
    holder.Destroy();
}

}  // namespace Quillory
