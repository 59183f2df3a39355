#pragma once

#include "assets/pools/PoolHandle.h"
#include "battle/actors/model/ModelLooks.h"
#include "ecs/world/BattleCallbacks.h"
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

/// Defines what controls the direction in which the visible model faces: the entity's own direction (`Normal`) or an
/// action (`Focus`).
enum class RenderModelState { Normal = 0, Focus = 1 };

/// The visible model of an entity, which smoothly follows the `TransformComponent`. It consists of two parts: `root` is
/// the outer model, which contains the name, the bars and nodes for attaching other objects. `actorModel` is the body,
/// which is the character inside the outer model. Without a model, all calls do nothing.
class RenderTransformComponent final : public IComponent, public IBattleCallbacks {
public:
    /// Asset path of the model at `root`. For a summoned copy of a player, this is the owner's index instead.
    std::string modelPath;
    Ref<Transform> root;
    Ref<SceneObject> actorModel;
    /// Asset path of the body, if `SetActorModel` has loaded it.
    std::string actorModelPath;
    int32_t actorId = 0;

    Ref<Transform> ModelNode;
    /// Nodes below `root` for attaching other objects, such as a football. Null in the monster mode.
    Ref<Transform> MiddleNode, FootBallNode, ExoskeletonNode, ChangeRendererNode;
    Ref<Transform> FrontCameraPosition, BehindCameraPosition;

    Ref<ActorSoundCtrl> actorSoundCtrl;
    Ref<ActorView> actorView;
    Ref<ItemView> itemView;
    Ref<PVEActorView> monsterView;

    /// Mesh renderers of the outer model, and renderers of the body.
    std::vector<Ref<Renderer>> rendererList, actorRendererList;

    /// Renderers that an action may have disabled. They are enabled again before the models return to their pools.
    std::vector<Ref<Renderer>> switchedRenderers;
    /// Models that actions show instead of the actor's own, in the order in which the actions have started. Only the
    /// last one is visible.
    std::vector<Ref<SceneObject>> disguises;
    /// Number of running actions that have resized the model.
    int32_t changeRenderSizeNum = 0;
    RenderModelState modelState = RenderModelState::Normal;
    /// If true, the visible model doesn't turn with the entity. Set by actions, and while the local player has locked
    /// on to the actor. Ignored for the local player's own model.
    bool isLock = false;
    bool isFadeState = false;
    /// Whether the model is drawn with the X-ray shader.
    bool shaderIsChange = false;
    RenderingMode kRenderingMode = RenderingMode::Opaque;

    /// Replaces the outer model. `path` is the asset path of the new one.
    void SetTransform(const std::string& path);
    /// Replaces the outer model of an actor that is a summoned copy of a player. `playerIndex` is the player's index.
    void SetTransformOfSummonedCopy(int32_t playerIndex);
    /// Loads the character model that the row `id` of the table ActorInfos defines, and makes it a child of
    /// `ModelNode`.
    void SetActorModel(int32_t id);
    /// Lets the entity's `AnimatorComponent` control the body. Also connects the body's animation events, such as
    /// footsteps, to `actorView` and, if `withMonsterView` is true, to `monsterView`.
    void BindActorAnimator(bool withMonsterView);
    void BindActorSounds();
    /// Restores the original look of the models and returns them to their pools.
    void ClearModel();

    /// Returns the original material of each renderer of the body, which may be null. Empty without a body. The first
    /// call stores the materials, so call this function before you change them.
    const std::vector<AssetRef<Material>>& GetCharacterMaterial();
    /// Sets `actorRendererList` to the renderers of the body.
    void updateActorRenderList();
    /// If `enable` is true, makes all renderers of the body use `material`. Otherwise, restores the original materials.
    void ChangeMaterial(const AssetRef<Material>& material, bool enable);
    void ChangeBaseColor(const Color& color);
    /// Changes the opacity of the body's materials. This also affects other models that share these materials.
    void SetMaterialRenderingMode(RenderingMode mode, float alpha);
    /// Makes the body's materials opaque again. This also affects other models that share these materials.
    void RevertAlpha();
    /// If `enable` is true, prepares the body for `SetFresnelProperty`. Otherwise, removes the effect, and shows all
    /// renderers of the body again. The colour is ignored.
    void EnableFresnelEffect(bool enable, const Color& color);
    /// Makes the edges of the body glow. `power` is ignored.
    void SetFresnelProperty(const Color& color, float power, float intensity);
    /// Gives the body the outline of an enemy or a teammate. The local player has no outline.
    void SetOutline(uint64_t playerIndex, bool isEnemy);
    /// Gives a monster its outline, which is different for monsters of the crowd (`isMassAnimator`). Other actors have
    /// none.
    void SetOutlinePVE(uint64_t playerIndex, bool isEnemy, bool isMassAnimator);
    void SetRenderMode(ShadowCastingMode mode);

    /// Shows or hides the body, the weapon, and the name and bars above the head.
    void SetActive(bool active);
    void HideOffScreen();
    /// Ends `HideOffScreen`: moves the model to the origin of the scene, from where it follows the entity again.
    void RestoreFromOutScreen();
    void ShowShadowPlane();
    void HideShadowPlane();
    /// If `state` is true, replaces the usual name and bars with the rank and name that are shown during the battle's
    /// opening sequence.
    void SetOpenShowInfo(bool state);

    Transform* GetRoot() const { return root.Get(); }
    Vector3 GetPosition() const { return root ? root->Position() : Vector3(); }
    Quaternion GetRotation() const { return root ? root->Rotation() : Quaternion(); }
    Vector3 GetForward() const { return root ? root->Forward() : Vector3::Forward(); }
    void SetPosition(const Vector3& position);
    void SetRotation(const Quaternion& rotation);
    void SetForward(const Vector3& forward);
    /// Returns the node at which damage numbers appear. May be null.
    Transform* GetDamageTipsRoot();
    /// Returns the `EffectCtrl` on `root`. Null if there is none, and always null outside the monster mode.
    EffectCtrl* GetRootEffectCtrl() const { return m_kEffectCtrl.Get(); }
    void SetRenderModelState(RenderModelState state) { modelState = state; }

    void OnGameOver(GameEntity&) override { RevertAlpha(); }
    void InternalDestroy() override { ClearModel(); }

private:
    /// Original state of a pooled model. Restored before the model returns to its pool.
    struct Original {
        Vector3 rootScale, nodePosition, nodeScale;
        Quaternion nodeRotation;
        int nodeLayer = 0;
        Ref<Animator> animator;
        std::shared_ptr<const AnimatorController> controller;
        std::vector<std::pair<Ref<SceneObject>, int>> layers;
        std::vector<std::pair<Ref<Renderer>, ShadowCastingMode>> shadows;
    };

    void InitModel(SceneObject& model);
    void InitViews();
    void LoadSummonRoleModel(const PbProtocol::ActorInfosData& ownerRow);
    void ReleaseViews();
    /// Undoes all changes to the look of the models.
    void RestoreLooks();
    void RestoreMaterials();
    /// Restores the parent, pose and layer of `ModelNode`. Returns false if the node was destroyed.
    bool RestoreModelNode();
    void SetBodyActive(bool active);
    /// Puts the renderers of the body on a layer. If `layer` is empty, they are put on the layer of the body itself.
    void SetRendererLayers(std::optional<int> layer);
    void SetFresnelProperties(const Color& color, float intensity);

    PooledObject mOuterModel, mBodyModel;
    Ref<EffectCtrl> m_kEffectCtrl;
    Original mOriginal;
    /// Original materials of the body.
    std::vector<AssetRef<Material>> characterMaterialList;
    /// The renderer of each element of `characterMaterialList`.
    std::vector<Ref<Renderer>> mMaterialOwners;
    /// `SetFresnelProperty` does nothing while this is false. Set when the materials are first read, or their base
    /// colour or Fresnel effect is changed.
    bool mAllowsFresnel = false;
};

}  // namespace Quillory
