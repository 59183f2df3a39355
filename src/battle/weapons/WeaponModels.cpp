#include "battle/weapons/WeaponModels.h"

#include "battle/BattleHelpers.h"
#include "battle/GameValues.h"
#include "battle/SceneHelpers.h"
#include "battle/actors/animation/AnimatorComponent.h"
#include "battle/actors/model/ActorModels.h"
#include "battle/actors/model/ModelLooks.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/effects/EffectLevelManager.h"
#include "battle/movement/TransformComponent.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "battle/weapons/WeaponComponent.h"
#include "engine/base/Debug.h"
#include "engine/render/Renderer.h"
#include "engine/scene/SceneObject.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

namespace {

/// Replaces the weapon models of one actor.
class WeaponModelSwap {
public:
    WeaponModelSwap(GameEntity& actor, const ActorDataComponent& data, const RenderTransformComponent& visual)
        : mActor(actor),
          mData(data),
          mVisual(visual),
          mLoadout(*actor.initialWeaponComponent()),
          mWeapon(need(actor.weaponComponent(), "weapon of an armed actor")),
          mSkin(*mLoadout.GetWeaponSkinData()),
          mPath(GetModelPathIngame(mSkin.model_path, true)) {}

    /// Replaces a monster's weapon. A weapon can consist of several models, one for each mount point. If the monster
    /// has no node for a mount point, the model is attached to the monster's root.
    void EquipMonsterWeapon() {
        if (mPath.empty() || ValuesOf(mSkin.mound_point).empty()) return;
        RemoveModels();
        if (!mVisual.actorModel) return;
        for (const std::string& name : ValuesOf(mSkin.mound_point)) {
            Transform* mount = FindMount(name);
            SceneObject* model = Mount(mount ? mount : mVisual.GetRoot());
            if (!model) continue;
            Show(*model, /*withOwnMaterials=*/false);
            SwitchAnimator();
            if (auto* animator = mActor.animatorComponent()) animator->SetWeaponAnimator(&model->GetTransform());
            SetMuzzle(*model);
        }
    }

    /// Replaces the weapon of any other actor. The new weapon may have no model.
    void EquipActorWeapon() {
        if (ValuesOf(mSkin.mound_point).empty()) return;
        RemoveModels();
        for (const std::string& name : ValuesOf(mSkin.mound_point)) {
            Transform* mount = FindMount(name);
            if (!mount && mVisual.actorModel)
                Debug::LogWarning("Weapon skin {0}: the actor's model has no node {1}", mSkin.tblId, name);
            SceneObject* model = mPath.empty() ? nullptr : Mount(mount);
            if (!model) continue;
            Enable2ndDirlight(model, true);
            Show(*model, /*withOwnMaterials=*/true);
            SetMuzzle(*model);
        }
        const bool isActorFadedOut = mVisual.isFadeState;
        if (isActorFadedOut) FadeOut();
        SwitchAnimator();
        ShowWeaponTypeInBattleRoyale();
    }

private:
    void RemoveModels() {
        mLoadout.ClearModel();
        mWeapon.muzzleNode.clear();
        // Drop the references: the flashes are back in their pool, and another actor may use them next.
        mWeapon.effects.clear();
        mWeapon.effect = nullptr;
    }

    Transform* FindMount(const std::string& name) const {
        if (!mVisual.actorModel) return nullptr;
        return FindNode(mVisual.actorModel->GetTransform(),
                        [&name](const Transform& node) { return node.Object().Name() == name; });
    }

    static void Attach(SceneObject& object, Transform& parent) {
        object.GetTransform().SetParent(&parent, false);
        object.GetTransform().SetLocalPose({}, {}, Vector3::One());
    }

    /// Attaches a new model of the weapon to this node. Returns null if there is no such node or model.
    SceneObject* Mount(Transform* mount) {
        SceneObject* model = mount ? AllocatedGmaeObject(mPath) : nullptr;
        if (!model) return nullptr;
        Attach(*model, *mount);
        mLoadout.AddWeaponModel(mPath, *model);
        return model;
    }

    /// Makes the weapon visible, and stores its materials so that actions can fade the weapon out. `withOwnMaterials`:
    /// gives the weapon its own copies, so that weapons of other actors don't fade, too.
    void Show(const SceneObject& model, bool withOwnMaterials) {
        for (Renderer* renderer : model.GetComponentsInChildren<Renderer>()) {
            renderer->SetEnabled(true);
            Material* material = withOwnMaterials ? renderer->GetMaterial() : renderer->SharedMaterial();
            if (material) mLoadout.AddWeaponMaterial(mPath, *material);
        }
    }

    /// Makes the new weapon invisible, like the rest of the actor.
    void FadeOut() {
        mLoadout.isFadeState = true;
        for (const auto& [path, materials] : mLoadout.GetWeaponMaterialDic()) {
            for (const auto& material : materials) FadeMaterial(material.Get(), RenderingMode::Transparent, 0);
        }
    }

    void SwitchAnimator() const {
        auto* animator = mActor.animatorComponent();
        if (!animator || !mData.profileData) return;
        animator->ChangeAnimatorController(acPath + mData.profileData->avatarId + "_" + mSkin.ac_path);
    }

    /// Attaches muzzle flashes to the weapon's model. There are several, so that quick shots don't interrupt the last
    /// shot's flash.
    void SetMuzzle(const SceneObject& model) {
        constexpr int kFlashes = 5;
        Transform* muzzle = model.GetTransform().Find("Muzzle");
        if (!muzzle) return;
        mWeapon.muzzleNode.push_back(muzzle);
        // If the weapon consists of several models, all shots use the flashes of the last one.
        mWeapon.effects.clear();
        auto* effects = EffectLevelManager::sharedInstance();
        for (int i = 0; effects && i < kFlashes; ++i) {
            SceneObject* flash =
                effects->AddEffect(mSkin.muzzle_efx, &mActor, Vector3(), Vector3::Forward(), {.autoDeallocate = false});
            if (!flash) continue;
            // Don't start the effect yet. Each shot plays it.
            effects->SetUpWithoutStarting(mSkin.muzzle_efx, *flash);
            Attach(*flash, *muzzle);
            mWeapon.SetEffectCtrl(*flash);
            mLoadout.AddMuzzleModel(mSkin.muzzle_efx, *flash);
        }
    }

    /// In a battle royale, adds an effect to other players that shows which weapon they carry.
    void ShowWeaponTypeInBattleRoyale() {
        const int32_t mode = GameModelId();
        if (mode != PbProtocol::EGameModeType_BattleRoyale && mode != PbProtocol::EGameModeType_BattleRoyaleMulti)
            return;
        const std::string& path = mLoadout.GetWeaponInfosData()->tip_gfx_path;
        auto* effects = EffectLevelManager::sharedInstance();
        Transform* root = mActor.transformComponent() ? mActor.transformComponent()->GetRoot() : nullptr;
        if (mActor.isLocalPlayer() || path.empty() || !effects || !root) return;
        mLoadout.SetWeaponTip(
            path, effects->AddEffect(path, &mActor, *root, {}, Vector3::One(), {}, {.autoDeallocate = false}));
    }

    GameEntity& mActor;
    const ActorDataComponent& mData;
    const RenderTransformComponent& mVisual;
    InitialWeaponComponent& mLoadout;
    WeaponComponent& mWeapon;
    const PbProtocol::WeaponSkinData& mSkin;
    const std::string mPath;
};

}  // namespace

void SetWeaponModel(GameEntity& actor) {
    const auto* data = actor.actorDataComponent();
    const auto* visual = actor.renderTransformComponent();
    if (!data || !visual) return;
    if (data->actorType == PbProtocol::EActorType_Monster) WeaponModelSwap(actor, *data, *visual).EquipMonsterWeapon();
    else if (actor.initialWeaponComponent()->GetWeaponInfosData()->changemodel)
        WeaponModelSwap(actor, *data, *visual).EquipActorWeapon();
}

void SetShaderLOD(const Material* material) {
    if (Shader* shader = material ? material->GetShader() : nullptr) shader->maximumLOD = 100;
}

}  // namespace Quillory
