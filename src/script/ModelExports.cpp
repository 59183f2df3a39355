#include "assets/Assets.h"
#include "battle/actors/model/ActorModels.h"
#include "battle/actors/model/ModelLooks.h"
#include "battle/actors/views/LobbyModels.h"
#include "core/lua/binding/ScriptExport.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Label.h"
#include "engine/ui/widgets/Button.h"
#include "protocol/messages/TablesAToF.h"
#include "script/MessageFields.h"

namespace Quillory {

template <>
inline constexpr bool kOutlivesScripts<PbProtocol::ActorInfosData> = true;

namespace {

/// Loads an object template, from which scripts create objects with `Instantiate`. The asset stays loaded until the
/// script calls `ReleasePrefab`.
std::shared_ptr<ObjectTemplate> LoadPrefab(const std::string& path) {
    const auto* asset = Assets::Load<ObjectTemplate>(path);
    return asset ? std::make_shared<ObjectTemplate>(*asset) : nullptr;
}

}  // namespace

SCRIPT_CLASS(ObjectTemplate) {
    exports.Function<[](const ObjectTemplate& asset, Transform* parent) { return &asset.Instantiate(parent); }>(
        "Instantiate");
}

using PbProtocol::ActorInfosData;

SCRIPT_CLASS(ActorInfosData) {
    ExportFields(exports);
}

// Scripts get the renderer's own copy of the material, so that a change affects only this one model.
SCRIPT_CLASS(Renderer) {
    exports.Property<[](Renderer& self) { return self.GetMaterial(); }>("material");
}

SCRIPT_CLASS(SimpleEntity) {
    exports.Function<&SimpleEntity::Destroy>();
    exports.Property<&SimpleEntity::root>();
    exports.Property<&SimpleEntity::gameObject>();
    exports.Property<&SimpleEntity::actorInfo>();
    exports.Property<&SimpleEntity::actorId>();
}

// Scripts call these functions as `Util.GetModel`, `Util.LoadPrefab` and so on. `Overload` selects one of several C++
// functions with the same name.
SCRIPT_TABLE(Util) {
    // Models of actors that windows show.
    exports.Function<&GetModel>();
    exports.Function<&CreateUIModel>();
    // Does nothing. Only exists because scripts may call it.
    exports.Function<[] {}>("SwitchUIModelEquip");
    exports.Function<Overload<SceneObject*(int32_t, Transform*)>(&LoadActorModel)>();
    exports.Function<Overload<SceneObject*(const std::string&, Transform*, const std::string&)>(&LoadActorModel)>();
    exports.Function<&AllocatedActorModel>();
    exports.Function<&AllocatedGmaeObject>();
    exports.Function<Overload<void(int32_t, SceneObject*)>(&DeallocatedGameObject)>();
    exports.Function<Overload<void(const std::string&, SceneObject*)>(&DeallocatedGameObject)>();
    exports.Function<[](int32_t actorId, bool inGame) {
        const std::string path = GetModelPathFromActorId(actorId, inGame);
        return path.empty() ? std::nullopt : std::optional(path);
    }>("GetModelPathFromActorId");
    exports.Function<&SetModelAnimatorParameter>();
    exports.Function<&SetModelAnimatorParameter_Lobby>();

    exports.Function<&LoadPrefab>();
    exports.Function<[](const std::string& path) { Assets::Release(path); }>("ReleasePrefab");
    exports.Function<[](Button* button) {
        if (button) button->onClick.Invoke();
    }>("OnClick");

    // How scenes, models and texts are drawn.
    exports.Function<&GetSkinnedMeshRendererInChildren>();
    exports.Function<&Enable2ndDirlight>();
    exports.Function<&EnableLobbyLODGroup>();
    exports.Function<&EnableInGameLODGroup>();
    exports.Function<&EnableLut>();
    exports.Function<&SetCameraRendererBySceneName>();
    exports.Function<&SetMaterialRenderingMode>();
    exports.Function<&ChangeWeaponBaseMap>();
    exports.Function<&SeteWeaponMater>();
    exports.Function<[](Label& label, const Color& color) { label.SetOutline(label.OutlineWidth(), color); }>(
        "SetOutlineColor");
    exports.Function<[](const Label& label) { return label.OutlineColor(); }>("GetOutlineColor");
    exports.Function<&SetLayerAndAllChildren>();
    exports.Function<&SetLayerAndAllChildrenExt>();
}

}  // namespace Quillory
