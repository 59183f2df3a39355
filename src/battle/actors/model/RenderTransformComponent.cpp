#include "battle/actors/model/RenderTransformComponent.h"

#include "assets/pools/AssetPool.h"
#include "assets/pools/AssetPoolManager.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/actors/animation/AnimatorComponent.h"
#include "battle/actors/animation/AnimatorEventListener.h"
#include "battle/actors/model/ActorModels.h"
#include "battle/actors/model/NodeAttachments.h"
#include "battle/actors/state/ActorLoadInfo.h"
#include "battle/actors/views/ActorSoundCtrl.h"
#include "battle/actors/views/ActorView.h"
#include "battle/actors/views/ItemView.h"
#include "battle/actors/views/PVEActorView.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "battle/weapons/WeaponComponent.h"
#include "core/managers/AppParams.h"
#include "core/profiling/ProfilerFactory.h"
#include "engine/render/LODGroup.h"
#include "engine/render/MeshRenderer.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/profile/TableValues.h"
#include "render/quality/LODGroupController.h"

namespace Quillory {

namespace {

/// Returns a model to its pool, after detaching it from its current parent.
void ReturnModelToPool(PooledObject& model) {
    if (SceneObject* object = model.Get()) object->GetTransform().SetParent(nullptr, false);
    model = {};
}

/// Detaches objects that don't belong to the model, so that they don't return to the pool with it.
void DetachObjects(const Ref<Transform>& node) {
    if (!node) return;
    for (Transform* child : std::vector(node->Children())) DetachFromNode(*child);
}

/// Shows the actor's own model again. The disguises return to their pools when their actions end.
void RemoveDisguises(RenderTransformComponent& visual) {
    if (visual.disguises.empty()) return;
    if (visual.ModelNode) ShowModelNode(*visual.ModelNode, visual.FootBallNode.Get(), /*shown=*/true);
    for (const auto& disguise : visual.disguises) {
        if (!disguise) continue;
        disguise->SetActive(false);
        disguise->GetTransform().SetParent(nullptr, /*keepWorld=*/false);
    }
    visual.disguises.clear();
}

/// Returns the table row of a player's character. Null if the player isn't in this battle.
const PbProtocol::ActorInfosData* RowOfPlayer(int32_t playerIndex) {
    const SceneInfoComponent* scene = GetSceneInfo();
    if (playerIndex < 1 || !scene) return nullptr;
    const auto& players = scene->_actorList;
    const auto player = std::ranges::find(players, playerIndex, &ActorLoadInfo::playerIndex);
    if (player == players.end()) return nullptr;
    return Tables().GetActorInfoByItemID(player->actorItemId);
}

}  // namespace

void RenderTransformComponent::SetTransform(const std::string& path) {
    if (path.empty()) return;
    ClearModel();
    if (!AppParams::OpenRender) return;
    modelPath = path;
    mOuterModel = PooledObject(path);
    if (!mOuterModel) return;

    InitModel(*mOuterModel);
    BindActorSounds();
    InitViews();
}

void RenderTransformComponent::SetTransformOfSummonedCopy(int32_t playerIndex) {
    ClearModel();
    if (!AppParams::OpenRender) return;
    modelPath = std::to_string(playerIndex);

    // The loading screen may have filled a pool with copies of the player. Its name is the player's index. Otherwise,
    // use the player's own model.
    const auto* pools = AssetPoolManager::Instance();
    const PbProtocol::ActorInfosData* playerRow = RowOfPlayer(playerIndex);
    if (pools && pools->HasPool(modelPath)) mOuterModel = PooledObject(modelPath);
    if (!mOuterModel && playerRow) mOuterModel = PooledObject(playerRow->renderModel_path);
    if (!mOuterModel) return;

    InitModel(*mOuterModel);
    if (playerRow) LoadSummonRoleModel(*playerRow);
    BindActorSounds();
    InitViews();
}

void RenderTransformComponent::LoadSummonRoleModel(const PbProtocol::ActorInfosData& ownerRow) {
    // A copy from the loading screen's pool may already contain a body.
    if (!actorModel && ModelNode) SetActorModel(ownerRow.tblId);
    BindActorAnimator(/*withMonsterView=*/false);
    Enable2ndDirlight(actorModel.Get(), true);
}

/// Finds the parts of the outer model, and stores what `ClearModel` has to restore. Each mode uses different parts.
void RenderTransformComponent::InitModel(SceneObject& model) {
    root = &model.GetTransform();
    mOriginal.rootScale = root->LocalScale();
    ModelNode = root->Find("ModelNode");
    if (ModelNode) {
        mOriginal.nodePosition = ModelNode->LocalPosition();
        mOriginal.nodeRotation = ModelNode->LocalRotation();
        mOriginal.nodeScale = ModelNode->LocalScale();
        mOriginal.nodeLayer = ModelNode->Object().Layer();
    }
    if (Transform* body = root->Find("ModelNode/ModelLODGroup")) actorModel = &body->Object();
    actorView = model.GetComponent<ActorView>();
    if (IsPveBattle()) {
        monsterView = model.GetComponent<PVEActorView>();
        m_kEffectCtrl = model.GetComponent<EffectCtrl>();
        ShowShadowPlane();
    } else {
        itemView = model.GetComponent<ItemView>();
        MiddleNode = root->Find("MiddleNode");
        FrontCameraPosition = root->Find("FrontKillCamera");
        BehindCameraPosition = root->Find("BehindKillCamera");
        ExoskeletonNode = root->Find("ModelNode/ExoskeletonNode");
        FootBallNode = root->Find("ModelNode/FootBallNode");
        ChangeRendererNode = root->Find("ChangeRendererNode");
    }
    for (MeshRenderer* renderer : model.GetComponentsInChildren<MeshRenderer>()) rendererList.emplace_back(renderer);
}

void RenderTransformComponent::InitViews() {
    if (actorView && GameModelId() == PbProtocol::EGameModeType_Parkour) actorView->HideInfoBoard();
    else if (actorView) actorView->Init(GetEntity());
    if (itemView) itemView->Init(GetEntity());
    if (monsterView) monsterView->Init(GetEntity());
}

void RenderTransformComponent::SetActorModel(int32_t id) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Spawn.SetActorModel");
    ReturnModelToPool(mBodyModel);
    actorId = id;
    actorModelPath = GetModelPathFromActorId(id, /*bLookUpInGamePath=*/false);
    if (!actorModelPath.empty()) mBodyModel = PooledObject(actorModelPath);
    actorModel = mBodyModel.Get();
    if (!actorModel) return;
    PlaceActorModel(*actorModel, ModelNode.Get(), /*name=*/"ModelLODGroup");
    actorModel->SetActive(true);
}

void RenderTransformComponent::BindActorAnimator(bool withMonsterView) {
    auto* animators = GetEntity()->animatorComponent();
    if (!actorModel || !animators) return;
    animators->SetActorAnimator(&actorModel->GetTransform());
    mOriginal.animator = animators->actorAnimator;
    if (!mOriginal.animator) return;
    mOriginal.controller = mOriginal.animator->Controller();
    auto& listener = mOriginal.animator->Object().GetOrAddComponent<AnimatorEventListener>();
    listener.actorView = actorView;
    listener.monsterView = withMonsterView ? monsterView : nullptr;
}

void RenderTransformComponent::BindActorSounds() {
    if (actorSoundCtrl) actorSoundCtrl->Uinit();
    actorSoundCtrl = actorModel ? actorModel->GetComponent<ActorSoundCtrl>() : nullptr;
    if (actorSoundCtrl) actorSoundCtrl->Init(GetEntity());
}

void RenderTransformComponent::ClearModel() {
    // Restore the models while their parts are still known.
    DetachObjects(BehindCameraPosition);
    DetachObjects(FootBallNode);
    RemoveDisguises(*this);
    RestoreLooks();
    ReleaseViews();
    if (m_kEffectCtrl) m_kEffectCtrl->Pause();

    // The body is inside the outer model, so it must be detached before the outer model returns to its pool.
    ReturnModelToPool(mBodyModel);
    if (mOuterModel.Get()) {
        mOuterModel->GetTransform().SetLocalScale(mOriginal.rootScale);
        // Without its `ModelNode`, the outer model can't be used again. If it is destroyed, the call below only clears
        // the reference to it.
        const bool isComplete = RestoreModelNode();
        if (!isComplete) mOuterModel->DestroyImmediate();
    }
    ReturnModelToPool(mOuterModel);

    root = ModelNode = MiddleNode = FootBallNode = ExoskeletonNode = ChangeRendererNode = nullptr;
    FrontCameraPosition = BehindCameraPosition = nullptr;
    actorModel = nullptr;
    m_kEffectCtrl = nullptr;
    actorModelPath.clear();
    actorId = 0;
    mOriginal = {};
    rendererList.clear();
    actorRendererList.clear();
    characterMaterialList.clear();
    mMaterialOwners.clear();
    mAllowsFresnel = shaderIsChange = false;
}

void RenderTransformComponent::ReleaseViews() {
    if (const auto sounds = std::exchange(actorSoundCtrl, nullptr)) sounds->Uinit();
    if (const auto view = std::exchange(actorView, nullptr)) view->Uinit();
    if (const auto view = std::exchange(itemView, nullptr)) view->Uinit();
    if (const auto view = std::exchange(monsterView, nullptr)) view->Uinit();
    if (!mOriginal.animator) return;
    // The body keeps playing its animation in the pool. Disconnect it from the views, which may belong to another actor
    // by then.
    if (auto* listener = mOriginal.animator->GetComponent<AnimatorEventListener>()) {
        listener->actorView = nullptr;
        listener->monsterView = nullptr;
    }
    mOriginal.animator->SetController(mOriginal.controller);
    mOriginal.animator->Rebind();
}

// After a match, scripts move `ModelNode` into another scene to show the winners. The node may have been destroyed
// together with that scene.
bool RenderTransformComponent::RestoreModelNode() {
    // An empty reference means that the model never had this node, so there is nothing to restore. A reference to a
    // destroyed node is null, too, but isn't equal to an empty one.
    if (ModelNode == Ref<Transform>()) return true;
    const bool wasDestroyed = !ModelNode;
    if (wasDestroyed) return false;

    if (ModelNode->Parent() != root.Get()) ModelNode->SetParent(root.Get(), false);
    ModelNode->SetLocalPose(mOriginal.nodePosition, mOriginal.nodeRotation, mOriginal.nodeScale);
    ModelNode->Object().SetLayer(mOriginal.nodeLayer);
    if (Transform* body = ModelNode->Find("ModelLODGroup")) body->Object().SetActive(true);
    return true;
}

void RenderTransformComponent::SetActive(bool active) {
    if (actorView) actorView->SetActive(active);
    if (actorModel) SetBodyActive(active);
    if (auto* weapon = GetEntity()->weaponComponent()) weapon->SetEnabled(active);
    if (auto* loadout = GetEntity()->initialWeaponComponent()) loadout->IsAppearModel(active);
}

void RenderTransformComponent::SetBodyActive(bool active) {
    const auto* details = actorModel->GetComponent<LODGroupController>();
    if (!details) return actorModel->SetActive(active);

    // A body with several levels of detail stays active. Show or hide the renderers of the levels for battles instead.
    // By design, nothing is shown or hidden if there are none. Other functions still need the list of renderers.
    if (!details->InGameLodGroup) {
        if (actorRendererList.empty()) updateActorRenderList();
        return;
    }
    actorRendererList.clear();
    for (const LOD& level : details->InGameLodGroup->levels) {
        for (const auto& renderer : level.renderers) {
            if (renderer) actorRendererList.push_back(renderer);
        }
    }
    for (const auto& renderer : actorRendererList) renderer->SetEnabled(active);
}

void RenderTransformComponent::HideOffScreen() {
    HideShadowPlane();
    SetPosition(AssetPool::OutScreenPosition);
}

void RenderTransformComponent::RestoreFromOutScreen() {
    ShowShadowPlane();
    SetPosition({});
}

void RenderTransformComponent::ShowShadowPlane() {
    if (monsterView) monsterView->ShowShadowPlane();
}

void RenderTransformComponent::HideShadowPlane() {
    if (monsterView) monsterView->HideShadowPlane();
    if (actorView) actorView->HideShadowPlane();
}

void RenderTransformComponent::SetOpenShowInfo(bool state) {
    if (actorView) actorView->SetOpenShowInfo(state);
}

void RenderTransformComponent::SetPosition(const Vector3& position) {
    if (root && position.Finite()) root->SetPosition(position);
}

void RenderTransformComponent::SetRotation(const Quaternion& rotation) {
    if (root && rotation.Finite()) root->SetRotation(rotation);
}

void RenderTransformComponent::SetForward(const Vector3& forward) {
    if (root && forward.Finite()) root->SetForward(forward);
}

Transform* RenderTransformComponent::GetDamageTipsRoot() {
    if (!monsterView) return actorView ? actorView->_damageTipsRoot.Get() : nullptr;
    monsterView->UpdateDamageInfoRotation();
    return monsterView->_damageTipsRoot.Get();
}

REGISTER_ENTITY_COMPONENT(RenderTransformComponent)

}  // namespace Quillory
