#include "battle/actors/skins/SkinAttachments.h"

#include "assets/pools/AssetPoolManager.h"
#include "battle/BattleHelpers.h"
#include "battle/SceneHelpers.h"
#include "battle/actors/skins/CreateSkinTool.h"
#include "battle/match/SceneInfoComponent.h"
#include "core/strings/StringFunctions.h"
#include "engine/base/Debug.h"
#include "engine/render/MeshRenderer.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

namespace SkinAttachments {

namespace {

SceneObject* Attach(const std::string& path, Transform* parent, const Vector3& position, const Vector3& angles) {
    SceneInfoComponent* scene = GetSceneInfo();
    AssetPoolManager* pools = AssetPoolManager::Instance();
    SceneObject* object = scene && pools && parent ? pools->Allocated(AssetPool::GameObject, path).Object() : nullptr;
    if (!object) return nullptr;
    object->GetTransform().SetParent(parent, false);
    object->GetTransform().SetLocalPosition(position);
    object->GetTransform().SetLocalEulerAngles(angles);
    scene->additionalSkinObject[path].emplace_back(object);
    return object;
}

SceneObject* SetAdditionalSkinObject(SceneObject& root, const std::string& path, std::string_view boneName,
                                     const Vector3& position = {}, const Vector3& angles = {}) {
    Transform* bone =
        FindNode(root.GetTransform(), [&](const Transform& node) { return node.Object().Name() == boneName; });
    SceneObject* object = Attach(path, bone, position, angles);
    if (object) object->GetTransform().SetLocalScale(Vector3::One());
    return object;
}

void ChangeAdditionalSkinColor(const SceneObject& object, const std::string& materialPath) {
    const AssetRef<Material> material(materialPath);
    auto* renderer = object.GetComponent<MeshRenderer>();
    if (renderer && material) renderer->SetMaterial(std::make_shared<Material>(*material));
}

}  // namespace

void CreateAdditionalSkin(Rows skinDatas, SceneObject& root, bool isFriend) {
    for (const auto* row : skinDatas) {
        if (!row->additional_skin_model_path.empty() && !row->additional_skin_bone_name.empty()) {
            const SceneObject* object =
                SetAdditionalSkinObject(root, row->additional_skin_model_path, row->additional_skin_bone_name);
            if (object && isFriend) ChangeAdditionalSkinColor(*object, row->additional_skin_material_name);
        }
        // PATH|BONE|X|Y|Z|PITCH|YAW|ROLL
        for (const std::string& text : ValuesOf(row->additional_prefab_info)) {
            const auto fields = SplitFields(text, '|');
            if (fields.size() < 8) continue;
            const auto position = SkinTexts::ParseVector(std::span(fields).subspan(2)),
                       angles = SkinTexts::ParseVector(std::span(fields).subspan(5));
            if (position && angles)
                SetAdditionalSkinObject(root, std::string(fields[0]), fields[1], *position, *angles);
            else Debug::LogError("The attachment \"{0}\" of a skin is malformed", text);
        }
    }
}

void CreateSuitSkinGfx(SceneObject& root, Rows skinDatas) {
    CreateSkinTool* tool = CreateSkinTool::Instance();
    if (!tool) return;
    const auto isWorn = [&](int32_t id) {
        return std::ranges::count(skinDatas, id, &PbProtocol::SkinInfosData::tblId) > 0;
    };
    for (const SuitSkinGfxInfo& suit : tool->GetSuitSkinInfos()) {
        if (!std::ranges::all_of(suit.suitSkinIdList, isWorn)) continue;
        for (const auto& gfx : suit.effects) Attach(gfx.path, &root.GetTransform(), gfx.offset, gfx.rotateAngle);
    }
}

}  // namespace SkinAttachments

}  // namespace Quillory
