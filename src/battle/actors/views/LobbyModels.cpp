#include "battle/actors/views/LobbyModels.h"

#include "battle/BattleWorld.h"
#include "battle/GameLayers.h"
#include "battle/actors/animation/AnimatorComponent.h"
#include "battle/actors/model/ActorModels.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/views/ActorView.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "battle/weapons/WeaponComponent.h"
#include "core/util/LogFunctions.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/materials/RenderTexture.h"
#include "engine/scene/Layers.h"
#include "engine/ui/graphics/RawImage.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

void SimpleEntity::Destroy() {
    if (gameObject) gameObject->DestroyImmediate();
    if (root) root->DestroyImmediate();
    *this = {};
}

namespace {

/// Creates an object at the origin of `parent`. Returns null if `asset` is null.
SceneObject* MakeAtOrigin(const std::shared_ptr<const ObjectTemplate>& asset, SceneObject* parent) {
    if (!asset) return nullptr;
    SceneObject& object = asset->Instantiate(parent ? &parent->GetTransform() : nullptr);
    object.GetTransform().SetLocalPose({}, {}, Vector3::One());
    return &object;
}

/// Shows the actor's weapon, which may be hidden or transparent at the end of the battle.
void ShowWeapon(const GameEntity& entity) {
    auto* weapon = entity.weaponComponent();
    if (!weapon) return;
    weapon->enable = true;
    if (auto* loadout = entity.initialWeaponComponent()) {
        loadout->IsAppearModel(/*show=*/true);
        loadout->SetMaterialRenderingMode(RenderingMode::Opaque, /*alpha=*/1);
    }
}

/// Moves the actor's body from the battle to `root`, for example to show the winner on the result screen. Removes the
/// lighting and the outline that bodies only have in a battle.
void MoveModelNode(RenderTransformComponent& visual, SceneObject& root) {
    SceneObject& node = visual.ModelNode->Object();
    PlaceActorModel(node, &root.GetTransform(), node.Name());
    node.SetLayer(BattleLayers()._player_layer);
    visual.SetMaterialRenderingMode(RenderingMode::Opaque, /*alpha=*/1);

    const auto* renderer = node.GetComponent<SkinnedMeshRenderer>();
    if (Material* material = renderer ? renderer->SharedMaterial() : nullptr) {
        material->SetFloat("_Enable2ndDirLight", 0);
        material->DisableKeyword("ENABLE_2ND_DIRLIGHT");
        material->SetFloat("_OutlineWidth", 0);
    }
}

}  // namespace

std::shared_ptr<SimpleEntity> CreateUIModel(int32_t actorId, SceneObject* root) {
    const auto* row = Tables().GetActorInfosDataByID(actorId);
    if (!row) {
        Debug::LogError("actorId invalid ,actorId = {0}", actorId);
        return nullptr;
    }

    // The actor consists of an outer model with the animator, and the body inside it.
    auto model = std::make_shared<SimpleEntity>();
    model->rootAsset = AssetPaths::Load<ObjectTemplate>(row->model_path_lobby);
    model->root = MakeAtOrigin(model->rootAsset, root);
    if (model->root) model->modelAsset = AssetPaths::Load<ObjectTemplate>(row->actor_model_path);
    model->gameObject = MakeAtOrigin(model->modelAsset, model->root.Get());
    if (!model->gameObject) {
        Debug::LogError("CreateActorRenderModel failed");
        return nullptr;
    }

    // In the lobby, actors appear with the animation of a reload. If the clip doesn't exist, they keep their own.
    constexpr const char* kReloadClip =
        "Assets/Data/Avatars/Animators/Animation/VARNO/Ani_Player_Machinegun_Reload.FBX";
    SetActorAnimationClip(model->root.Get(), kReloadClip, "Ani_Player_ShowUp");

    model->actorInfo = row;
    model->actorId = actorId;
    // Only models in a battle use the second directional light.
    Enable2ndDirlight(model->gameObject.Get(), /*bEnable=*/false);
    return model;
}

std::shared_ptr<SimpleEntity> GetModel(int32_t playerIndex, SceneObject* root) {
    const GameEntity* entity = FindEntity(playerIndex);
    if (!entity) return nullptr;
    auto* visual = entity->renderTransformComponent();
    // Don't show the object that the actor carries on its back in the fishing mode.
    if (visual && visual->actorView) visual->actorView->removeWidget();
    ShowWeapon(*entity);
    if (root && visual && visual->ModelNode) MoveModelNode(*visual, *root);

    // Return an empty object, because the model still belongs to the actor.
    return std::make_shared<SimpleEntity>();
}

void SetModelAnimatorParameter(int32_t type, int32_t playerIndex, const std::string& ParamName, float value) {
    const GameEntity* entity = FindEntity(playerIndex);
    auto* animator = entity ? entity->animatorComponent() : nullptr;
    if (animator && type == 1) animator->SetTrigger(ParamName);
    if (animator && type == 2) animator->SetFloat(ParamName, value);
}

// The values of `type` are different from those of `SetModelAnimatorParameter`.
void SetModelAnimatorParameter_Lobby(int32_t type, SceneObject* object, const std::string& AcName, int32_t value) {
    if (!object) return Util::LogError("SetModelAnimatorParameter_Lobby gameObject is null");
    auto* animator = object->GetComponent<Animator>();
    if (!animator) return Util::LogError("SetModelAnimatorParameter_Lobby animator component is null");
    switch (type) {
        case 1: return animator->SetTrigger(AcName);
        case 2: return animator->SetInteger(AcName, value);
        case 3: return animator->SetFloat(AcName, static_cast<float>(value));
        case 4: return animator->SetBool(AcName, value == 1);
    }
}

void CreateCameraRender(RawImage* img, Transform* parent, const Vector3& pos) {
    auto& camera = SceneObject::Create("ModelCamera", parent).AddComponent<Camera>();
    camera.GetTransform().SetPosition(pos + Vector3::Back() * 10);
    camera.clear = CameraClear::SolidColor;
    camera.backgroundColor = Color::Clear();
    camera.cullingMask = 1u << (Layers::NameToLayer("Scene_Item") & 31);
    camera.orthographic = true;
    camera.target = std::make_shared<RenderTexture>(256, 256, 16);
    if (img) img->SetTexture(camera.target);
}

}  // namespace Quillory
