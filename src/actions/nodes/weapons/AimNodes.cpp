#include "actions/nodes/base/ActionNode.h"
#include "actions/nodes/base/NodeEffects.h"
#include "actions/runner/ActionV2Component.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/match/SceneComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/queries/ActorQueries.h"
#include "battle/weapons/OperatorControllerNew.h"
#include "battle/weapons/WeaponComponent.h"
#include "battle/weapons/WeaponZoomComponent.h"
#include "battle/weapons/camera/CameraHelper.h"
#include "engine/base/Format.h"
#include "engine/tween/Tween.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

struct AutoAimNodeAttribute : ActionNodeAttribute {
    float maxDistance = 0, attractionSpeed = 0;

    FIELDS(AutoAimNodeAttribute, maxDistance, attractionSpeed)
};

/// Pulls the local player's aim towards enemies while the node runs, even if it runs on another actor.
class AutoAimNode final : public ActionNode<EActionNodeType_AutoAim, AutoAimNodeAttribute> {
    std::string Info() const override {
        return Format("自动瞄准距离{0} 准星速度{1}", attribute().maxDistance, attribute().attractionSpeed);
    }

    void OnStart(GameEntity& actor) override {
        if (!actor.renderTransformComponent()) return;
        OperatorControllerNew::Instance().SetAutoAimAttractionParam(attribute().maxDistance,
                                                                    attribute().attractionSpeed);
    }

    void OnStop() override { OperatorControllerNew::Instance().ResetAutoAimAttractionParam(); }
};

struct SensitivityNodeAttribute : ActionNodeAttribute {
    float sensitivity = 0;

    FIELDS(SensitivityNodeAttribute, sensitivity)
};

/// Sets how fast the view turns when the player drags. When the node ends, it only undoes its own change, and keeps
/// changes made in the meantime.
class SensitivityNode final : public ActionNode<EActionNodeType_SensitivityNode, SensitivityNodeAttribute> {
    void OnStart(GameEntity&) override {
        float& sensitivity = OperatorControllerNew::Instance().sensitivityValue;
        _offset = attribute().sensitivity - sensitivity;
        sensitivity += _offset;
    }

    void OnStop() override {
        OperatorControllerNew::Instance().sensitivityValue -= _offset;
        _offset = 0;
    }

    /// What this node has added to the sensitivity.
    float _offset = 0;
};

struct ZoomNodeAttribute : ActionNodeAttribute {
    /// Magnification: the field of view is divided by this number.
    float power = 0;
    /// Duration of the zoom animation in seconds.
    float animationTime = 0;
    /// Distance of the camera behind the actor in metres.
    float cameraDis = 0;

    FIELDS(ZoomNodeAttribute, power, animationTime, cameraDis)
};

/// Zooms the local player's view in while the node runs. The player can't fire until the zoom is complete.
class ZoomNode final : public ActionNode<EActionNodeType_ZoomNode, ZoomNodeAttribute> {
    /// Zooms the local player's view in. The player can't fire until the zoom is complete.
    void OnStart(GameEntity& actor) override {
        Camera* camera = MainCamera();
        // In this case, nothing is zoomed, so `OnEnd` must not undo anything.
        if (!actor.isLocalPlayer() || !camera) return Skip();
        if (CameraHelper* rig = CameraRig()) {
            // `OnEnd` restores this distance. If another zoom is running, it has already saved the distance without
            // zoom.
            if (!rig->maskDis) rig->maskDis = rig->cameraDist;
            rig->cameraDist = attribute().cameraDis;
        }
        EnableWeapon(actor, false);
        TweenView(*camera, NormalView(), NormalView() / (attribute().power > 0 ? attribute().power : 1));
        tween.OnComplete({camera, [zoomer = entity] {
                              if (zoomer) FinishZoom(*zoomer);
                          }});
    }

    /// Zooms out again, even if another zoom is still running.
    void OnEnd(GameEntity& actor) override {
        const bool isStillZoomingIn = tween.IsPlaying();
        if (isStillZoomingIn) EnableWeapon(actor, true);
        tween.Kill();

        // Restore the normal view and the old distance of the camera.
        if (Camera* camera = MainCamera()) TweenView(*camera, camera->fieldOfView, NormalView());
        if (CameraHelper* rig = CameraRig(); rig && rig->maskDis) {
            rig->cameraDist = *rig->maskDis;
            rig->maskDis.reset();
        }
        StopScopeAfterSkill(actor);
        if (auto* zoom = actor.weaponZoomComponent()) {
            zoom->SetIsTriggerZoom(false);
            zoom->SetIsZooming(false);
        }
    }

    /// If a skill has zoomed in while the player was looking through the weapon's scope, also ends the scope's action.
    /// Otherwise, this action would continue unnoticed, and the scope wouldn't magnify the next time.
    void StopScopeAfterSkill(const GameEntity& actor) const {
        auto* actions = actor.actionV2Component();
        if (!actions || !actionContext || !HasZoomAction(actor)) return;
        const int32_t scopeAction = actor.weaponZoomComponent()->GetZoomActionID();
        const bool isSkill = actionContext->actionID != scopeAction;
        if (isSkill) actions->Remove(scopeAction);
    }

    /// Returns the field of view without zoom, in degrees.
    static float NormalView() { return GetSceneComponent<SceneComponent>()->initFov; }

    static void EnableWeapon(const GameEntity& actor, bool enable) {
        if (auto* weapon = actor.weaponComponent()) weapon->SetEnabled(enable);
    }

    static void FinishZoom(const GameEntity& actor) {
        EnableWeapon(actor, true);
        if (auto* zoom = actor.weaponZoomComponent()) zoom->SetIsZooming(true);
    }

    /// Changes the field of view gradually. The tween belongs to the camera, because zooming out continues after the
    /// node has ended.
    void TweenView(Camera& camera, float from, float to) {
        tween.Kill();
        tween = Tween::Float(from, to, attribute().animationTime,
                             {&camera, [&camera](float degrees) { SetView(camera, degrees); }});
    }

    static void SetView(Camera& camera, float degrees) {
        if (auto* rig = camera.GetComponent<CameraHelper>()) rig->SetFieldOfView(degrees);
        else camera.fieldOfView = degrees;
    }

    Tween tween;
};

struct CancelZoomNodeAttribute : ActionNodeAttribute {
    float animationTime = 0;

    FIELDS(CancelZoomNodeAttribute, animationTime)
};

/// Does nothing: a zoom ends together with its `ZoomNode`.
class CancelZoomNode final : public ServerNode<EActionNodeType_CancelZoomNode, CancelZoomNodeAttribute, kClientNode> {};

struct LockEnemyNodeAttribute : ActionNodeAttribute {
    /// Enemies are only marked if they are within `aimScreenDistance` of the screen's centre, in pixels at a screen
    /// height of 1080, and within `lockDistance` metres of the actor.
    float aimScreenDistance = 0, lockDistance = 0;
    int32_t lockCnt = 0;
    std::string lockEffectPath;

    FIELDS(LockEnemyNodeAttribute, aimScreenDistance, lockDistance, lockCnt, lockEffectPath)
};

/// Marks enemies near the centre of the local player's screen. Unless the node is interrupted, the marked enemies
/// become the action's targets when it ends.
class LockEnemyNode final : public ActionNode<EActionNodeType_LockEnemyNode, LockEnemyNodeAttribute> {
    struct Lock {
        EntityRef enemy;
        /// The effect that marks the enemy. Empty if it couldn't be shown.
        EffectHandle effect;
    };

    /// Marks the enemies near the centre of the screen with an effect, up to `lockCnt` of them.
    void OnTick(GameEntity& actor) override {
        if (!actor.isLocalPlayer() || !actor.transformComponent()) return Succeed();
        Search(actor);

        // Between ticks, `unlockEnemyList` is empty. Now it receives the marks of the previous tick, and
        // `lockEnemyList` is filled again.
        std::swap(lockEnemyList, unlockEnemyList);

        // An enemy that was already marked in the previous tick keeps its effect.
        for (const EntityRef& enemy : mFound) {
            if (std::ssize(lockEnemyList) >= attribute().lockCnt) break;
            Lock& lock = lockEnemyList.emplace_back(Lock{.enemy = enemy, .effect = {}});
            const auto previous = std::ranges::find(unlockEnemyList, enemy, &Lock::enemy);
            if (previous != unlockEnemyList.end()) std::swap(lock.effect, previous->effect);
            if (!lock.effect) lock.effect = AddLockEffect(*enemy);
        }

        // Remove the effects of all other enemies.
        Unlock(unlockEnemyList);
    }

    void OnStop() override {
        // Nodes that run later in the same action use the targets. For example, a `SkillShootNode` fires at them.
        const bool isInterrupted = !actionContext || actionContext->interruptType != EInterruptType_None;
        if (!isInterrupted) {
            for (const Lock& lock : lockEnemyList) {
                if (lock.enemy) actionContext->targetDatas.push_back({.index = ActorIndex(*lock.enemy)});
            }
        }
        Unlock(lockEnemyList);
        UnlockFoundEnemies();
    }

    /// Fills `mFound` with the enemies near the centre of the screen. The search also locks their rotation.
    void Search(const GameEntity& actor) {
        UnlockFoundEnemies();
        const Vector3 centre = PositionOf(actor) + Vector3::Up() * 0.5f;
        const int32_t count =
            OverlapScreenWithPlayerReturnCnt(actor, centre, attribute().lockDistance, attribute().aimScreenDistance,
                                             /*bRayCastCheck=*/false, /*onlyMinDistance=*/false);
        // The search has stored the enemies in `LastQuery()`. Copy them, because other searches overwrite them.
        const auto& found = LastQuery().screenTargets;
        mFound.assign(found.begin(), found.begin() + count);
    }

    /// Unlocks the rotation of the enemies that the last search has found and locked.
    void UnlockFoundEnemies() {
        for (const EntityRef& enemy : mFound) {
            if (auto* visual = enemy ? enemy->renderTransformComponent() : nullptr) visual->isLock = false;
        }
        mFound.clear();
    }

    EffectHandle AddLockEffect(const GameEntity& enemy) const {
        const auto* visual = enemy.renderTransformComponent();
        EffectHandle effect =
            visual ? SpawnEffect(attribute().lockEffectPath, enemy, PositionOf(enemy)) : EffectHandle();
        if (SceneObject* mark = effect.Get()) mark->GetTransform().SetLocalScale(Vector3::One());
        if (EffectCtrl* ctrl = effect.Ctrl()) ctrl->SetFollowing({.followTransform = visual->root});
        return effect;
    }

    /// Removes the marks, and clears the list.
    static void Unlock(std::vector<Lock>& locks) {
        for (Lock& lock : locks) lock.effect.Remove();
        locks.clear();
    }

    /// The marked enemies.
    std::vector<Lock> lockEnemyList;
    /// Enemies that were marked in the previous tick. Only used while `lockEnemyList` is updated.
    std::vector<Lock> unlockEnemyList;
    /// Enemies that the last search has found.
    std::vector<EntityRef> mFound;
};

}  // namespace

REGISTER_NODE(AutoAimNode)
REGISTER_NODE(SensitivityNode)
REGISTER_NODE(ZoomNode)
REGISTER_NODE(CancelZoomNode)
REGISTER_NODE(LockEnemyNode)

}  // namespace Quillory
