#include "battle/actors/model/ActorModels.h"

#include <unordered_map>

#include "assets/Assets.h"
#include "assets/pools/AssetPoolManager.h"
#include "battle/PVE2GamePlayConstant.h"
#include "engine/animation/Animator.h"
#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"
#include "engine/scene/SceneObject.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

namespace {

struct ModelPaths {
    /// Maps each model's path to the path of the version used in battles.
    std::unordered_map<std::string, std::string> modelPathDic;
};

/// Returns the path of the version of a monster's model that a shader animates. The path stays the same if the model
/// has only one version.
std::string WithShaderAnimator(std::string path) {
    constexpr std::string_view kMesh = "BakedAnimatorMesh";
    size_t at = path.find(kMesh);
    while (at != path.npos) {
        path.replace(at, kMesh.size(), "BakedAnimatorShader");
        at = path.find(kMesh);
    }
    return path;
}

}  // namespace

std::string GetModelPathFromActorId(int32_t actorId, bool bLookUpInGamePath) {
    const auto* row = Tables().GetActorInfosDataByID(actorId);
    if (!row) {
        Debug::LogError("actorId invalid ,actorId = {0}", actorId);
        return {};
    }
    const bool usesShaderAnimator =
        row->actor_type == PbProtocol::EActorType_Monster && PVE2GamePlayConstant::Get().MonsterUseShaderAnimator;
    const std::string path = usesShaderAnimator ? WithShaderAnimator(row->actor_model_path) : row->actor_model_path;
    return bLookUpInGamePath ? GetModelPathIngame(path, /*isWeapon=*/false) : path;
}

std::string GetModelPathIngame(const std::string& path, bool isWeapon) {
    const auto [entry, isNew] = Runtime::State<ModelPaths>().modelPathDic.try_emplace(path, path);
    std::string& battlePath = entry->second;
    if (isNew) {
        const std::string variant = path + (isWeapon ? "_game" : "_Game");
        if (Assets::IsFileExist(variant)) battlePath = variant;
    }
    return battlePath;
}

SceneObject* LoadActorModel(const std::string& modelPath, Transform* parent, const std::string& name) {
    SceneObject* model = AllocatedGmaeObject(modelPath);
    if (model) PlaceActorModel(*model, parent, name);
    return model;
}

void PlaceActorModel(SceneObject& model, Transform* parent, const std::string& name) {
    model.GetTransform().SetParent(parent, false);
    model.GetTransform().SetLocalPose({}, {}, Vector3::One());
    model.SetName(name);
}

SceneObject* LoadActorModel(int32_t actorId, Transform* parent) {
    return LoadActorModel(GetModelPathFromActorId(actorId, /*bLookUpInGamePath=*/true), parent, "ModelLODGroup");
}

SceneObject* AllocatedGmaeObject(const std::string& path) {
    auto* pools = AssetPoolManager::Instance();
    return pools && !path.empty() ? pools->Allocated(AssetPool::GameObject, path).Object() : nullptr;
}

void DeallocatedGameObject(const std::string& path, SceneObject* object) {
    auto* pools = AssetPoolManager::Instance();
    if (pools && object) pools->Deallocated(AssetPool::GameObject, path, *object);
}

SceneObject* AllocatedActorModel(int32_t actorId) {
    const auto* row = Tables().GetActorInfosDataByID(actorId);
    SceneObject* model = row ? AllocatedGmaeObject(row->actor_model_path) : nullptr;
    if (model) SetActorAnimationClip(model, row->mvp_animation_path, "Ani_Player_ShowUp");
    return model;
}

void DeallocatedGameObject(int32_t actorId, SceneObject* object) {
    if (const auto* row = Tables().GetActorInfosDataByID(actorId)) DeallocatedGameObject(row->actor_model_path, object);
}

void SetActorAnimationClip(SceneObject* object, const std::string& clipPath, const std::string& clipName) {
    auto* animator = object ? object->GetComponent<Animator>() : nullptr;
    const auto controller = animator ? animator->Controller() : nullptr;
    if (!controller || !controller->HasClip(clipName) || !Assets::IsFileExist(clipPath)) return;
    if (auto clip = AssetPaths::Load<AnimationClip>(clipPath)) animator->OverrideClip(clipName, std::move(clip));
}

}  // namespace Quillory
