#pragma once

#include "assets/pools/Loan.h"
#include "battle/actors/model/ModelLooks.h"
#include "ecs/world/BattleTurns.h"
#include "engine/render/Renderer.h"
#include "engine/scene/SceneObject.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class ActorSoundCtrl;
class ActorView;
class Animator;
class AnimatorController;
class EffectCtrl;
class ItemView;
class PVEActorView;

/// How the model turns: in `Focus` its facing is not that of the logic.
enum class RenderModelState { Normal = 0, Focus = 1 };

/// The seen side of an entity: a pooled shell with named nodes and views, and the character model inside it. It follows
/// the `TransformComponent` smoothly. What lacks its model does nothing.
class RenderTransformComponent final : public IComponent, public IBattleTurns {
public:
    /// The path of the shell's pool; for a summoned role his owner's index.
    std::string modelPath;
    Ref<Transform> root;
    Ref<SceneObject> actorModel;
    /// The path of a character model that `SetActorModel` has loaded.
    std::string actorModelPath;
    int32_t actorId = 0;

    Ref<Transform> ModelNode;
    /// Nodes of the shell; none in the monster mode.
    Ref<Transform> MiddleNode, FootBallNode, ExoskeletonNode, ChangeRendererNode;
    Ref<Transform> FrontCameraPosition, BehindCameraPosition;

    Ref<ActorSoundCtrl> actorSoundCtrl;
    Ref<ActorView> actorView;
    Ref<ItemView> itemView;
    Ref<PVEActorView> monsterView;

    /// The mesh renderers of the shell, and the renderers of the character model.
    std::vector<Ref<Renderer>> rendererList, actorRendererList;

    /// The renderers that an action may have switched off; they are on again for the next user of the models.
    std::vector<Ref<Renderer>> switchedRenderers;
    /// How many actions have resized the model.
    int32_t changeRenderSizeNum = 0;
    RenderModelState modelState = RenderModelState::Normal;
    /// Whether an action or the local player's aim holds the model; a remote actor does not turn meanwhile.
    bool isLock = false;
    bool isFadeState = false;
    /// Whether the model has the X-ray look.
    bool shaderIsChange = false;
    RenderingMode kRenderingMode = RenderingMode::Opaque;

    void SetTransform(const std::string& path, bool isSummonRole = false);
    /// Loads the character model of this actor row below `ModelNode`.
    void SetActorModel(int32_t id);
    /// Makes the character model the one that the entity's animator moves, and lets its clips reach the views.
    void BindActorAnimator(bool withMonsterView);
    void BindActorSounds();
    /// Undoes every look and gives the models back to their pools.
    void ClearModel();

    /// The materials that the character model came with, one a renderer; empty without a model.
    const std::vector<AssetRef<Material>>& GetCharacterMaterial();
    void updateActorRenderList();
    /// Gives every renderer this material, or its own back.
    void ChangeMaterial(const AssetRef<Material>& material, bool enable);
    void ChangeBaseColor(const Color& color);
    /// These two change the materials themselves, also for others who share them.
    void SetMaterialRenderingMode(RenderingMode mode, float alpha);
    void RevertAlpha();
    void EnableFresnelEffect(bool enable, const Color& color);
    void SetFresnelProperty(const Color& color, float power, float intensity);
    void SetOutline(uint64_t playerIndex, bool isEnemy);
    void SetOutlinePVE(uint64_t playerIndex, bool isEnemy, bool isMassAnimator);
    void SetRenderMode(ShadowCastingMode mode);

    /// Shows or hides body, weapon and what stands above the head.
    void SetActive(bool active);
    void HideOffScreen();
    /// Puts the model at the origin, from where it follows the logic again.
    void RestoreFromOutScreen();
    void ShowShadowPlane();
    void HideShadowPlane();
    /// Shows rank and name of the opening show in place of name and bars.
    void SetOpenShowInfo(bool state);

    Transform* GetRoot() const { return root.Get(); }
    Vector3 GetPosition() const { return root ? root->Position() : Vector3(); }
    Quaternion GetRotation() const { return root ? root->Rotation() : Quaternion(); }
    Vector3 GetForward() const { return root ? root->Forward() : Vector3::Forward(); }
    void SetPosition(const Vector3& position);
    void SetRotation(const Quaternion& rotation);
    void SetForward(const Vector3& forward);
    /// Where damage numbers appear; may be none.
    Transform* GetDamageTipsRoot();
    /// The effects at the root in the monster mode; may be none.
    EffectCtrl* GetRootEffectCtrl() const { return m_kEffectCtrl.Get(); }
    void SetRenderModelState(RenderModelState state) { modelState = state; }

    void OnGameOver(GameEntity&) override { RevertAlpha(); }
    void InternalDestroy() override { ClearModel(); }

private:
    /// What an actor may change of a pooled model, as it came.
    struct Original {
        Vector3 rootScale, nodePosition, nodeScale;
        Quaternion nodeRotation;
        int nodeLayer = 0;
        Ref<Animator> animator;
        std::shared_ptr<const AnimatorController> controller;
        std::vector<std::pair<Ref<SceneObject>, int>> layers;
        std::vector<std::pair<Ref<Renderer>, ShadowCastingMode>> shadows;
    };

    const PbProtocol::ActorInfosData* SummonedRow() const;
    void InitModel(SceneObject& model);
    void InitViews();
    void DressSummonRole(const PbProtocol::ActorInfosData& ownerRow);
    void ReleaseViews();
    void RestoreLooks();
    /// Puts the `ModelNode` back as it came. False for a shell that has lost it.
    bool RestoreModelNode();
    void PutOnLayer(std::optional<int> layer);
    void WriteFresnel(const Color& color, float intensity);

    LentObject mShell, mBody;
    Ref<EffectCtrl> m_kEffectCtrl;
    Original mOriginal;
    /// Each material with the renderer that had it.
    std::vector<AssetRef<Material>> characterMaterialList;
    std::vector<Ref<Renderer>> mMaterialOwners;
    /// Whether somebody has asked for a look, so that the renderers may have values of their own.
    bool mHasLooks = false;
};

}  // namespace Quillory
