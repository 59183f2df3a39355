#include "actions/nodes/base/ActionNode.h"
#include "actions/nodes/weapons/Shooting.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/FightGame.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/facing/ForwardComponent.h"
#include "battle/weapons/ExoskeletonComponent.h"
#include "battle/weapons/WeaponComponent.h"
#include "battle/weapons/WeaponContinueHitComponent.h"
#include "battle/weapons/WeaponReloadComponent.h"
#include "battle/weapons/grenades/GrenadeComponent.h"
#include "battle/weapons/grenades/ShootNodeUtils.h"
#include "engine/base/Debug.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Time.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/messages/TablesQToW.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

/// `Shoot_Single` fires one burst, `Shoot_Multiple` fires until the magazine is empty.
enum class GrenadeShootType { Shoot_Single = 1, Shoot_Multiple = 2 };

struct GrenadeShootNodeAttribute : ActionNodeAttribute {
    GrenadeShootType shootType = GrenadeShootType::Shoot_Single;
    /// Seconds until the explosion.
    float delayTime = 5;
    /// Playback speed of the path; 1 for normal speed.
    float phaseRatio = 1;
    /// Parameters for calculating the path of the grenade. Not used if the player has aimed the throw, because the path
    /// has then already been calculated.
    float velocityStart = 0, radius = 0, gravity = 0, bounciness = 0, upAngleOffset = 15;
    /// Whether a grenade only explodes after `delayTime`, even if it hits something earlier.
    bool bOnlyTime2Boom = false;
    int32_t boomActionId = 0;
    /// IDs of two actions that start when a grenade explodes. The grenade's owner runs the first one, the scene entity
    /// runs the second one. Both receive the position of the explosion.
    std::vector<int32_t> boomActionIds{0, 0};

    FIELDS(GrenadeShootNodeAttribute, shootType, delayTime, phaseRatio, velocityStart, radius, gravity, bounciness,
           upAngleOffset, bOnlyTime2Boom, boomActionId, boomActionIds)
};

/// Fires a weapon's grenades. Once fired, the grenades are controlled by the grenade system.
class GrenadeShootNode final : public ActionNode<EActionNodeType_GrenadeShootNode, GrenadeShootNodeAttribute> {
    void OnStart(GameEntity& actor) override {
        if (!CanFire()) return SucceedWithoutOnStop();
        mDrawDelay.Begin(actor);
        const auto* row = Shooting::WeaponRow(actor);
        _fireBulletCount = row ? std::max(row->fire_bullet_count, 1) : 1;
        serialNum = Shooting::BeginFiring(actor) + 1;
        shootSounds.Clear();
    }

    void OnTick(GameEntity& actor) override {
        if (!CanFire() || !actor.weaponComponent()->enable || actor.weaponReloadComponent()->remainCount() < 1)
            return End(true);
        if (!mDrawDelay.IsOver(ElapsedTime(), *actionContext)) return;
        if (TryFire(*actor.weaponComponent())) ShootOne(actor);
        if (CanFire() && actor.weaponComponent()->bulletLeftCount == 0 &&
            attribute().shootType == GrenadeShootType::Shoot_Single)
            End(true);
    }

    void OnEnd(GameEntity& actor) override {
        if (auto* weapon = actor.weaponComponent()) {
            weapon->isFiring = false;
            if (weapon->isFireByRightUp) weapon->ReleaseTrigger();
            if (actionContext) actionContext->isManualParabola = false;
        }
        Shooting::TriggerShooting(actor, false);
        if (entity) Shooting::ReportBulletsUsed(actor);
    }

    bool CanFire() const {
        return Status() == NodeStatus::Running && entity && actionContext && entity->weaponComponent() &&
               entity->weaponReloadComponent();
    }

    /// If a grenade is due, counts it as fired and returns true.
    bool TryFire(WeaponComponent& weapon) const {
        const double now = Time::Now();
        if (weapon.bulletLeftCount == 0) {
            if (!weapon.IsFireIntervalOver()) return false;
            weapon.bulletLeftCount = _fireBulletCount;
            weapon.lastShootTime = now;
        } else if (now - weapon.bulletLastShootTime < weapon.bulletFireRate) {
            return false;
        }
        --weapon.bulletLeftCount;
        weapon.bulletLastShootTime = now;
        return true;
    }

    void ShootOne(GameEntity& actor) {
        const auto* skin = Shooting::SkinRow(actor);
        const int32_t bulletId = skin ? skin->bullet_model : 0;
        const auto* bullet = Shooting::BulletRow(bulletId);
        if (!bullet) return Debug::LogError("BulletInfosData is nil in shoot.   modelPath = {0}", bulletId);

        auto* mount = actor.exoskeletonComponent();
        const Transform* barrel =
            mount && mount->exoskeleton ? mount->GetMuzzleNode() : Shooting::NextWeaponMuzzle(actor);
        const Vector3 shootPoint = barrel ? Shooting::MuzzleInFrontOfWall(actor, barrel->Position()) : Vector3();
        if ((actor.isLocalPlayer() && !actionContext->isManualParabola) || actor.isAI())
            CalculateParabola(actor, shootPoint);
        if (EffectCtrl* flash = Shooting::PlayMuzzleEffect(actor)) flash->InitLogicData(InkChannelOf(actor), true, 1);
        const GrenadeShootType type = attribute().shootType;
        if (type == GrenadeShootType::Shoot_Single || type == GrenadeShootType::Shoot_Multiple)
            Shoot(actor, *bullet, shootPoint);
    }

    static int32_t InkChannelOf(const GameEntity& actor) { return GetInkChannelByCamp(CampOf(actor)); }

    void CalculateParabola(const GameEntity& actor, const Vector3& shootPoint) const {
        const auto& record = attribute();
        const auto* facing = actor.forwardComponent();
        PVE2GamePlayUtils::ShootNodeUtils_CalculateParabola(
            actor, shootPoint, facing ? facing->GetEulerAngle() : Vector3(),
            {record.velocityStart, record.upAngleOffset, record.radius, record.gravity, record.bounciness},
            actionContext->motionTime, actionContext->motionPath);
    }

    void Shoot(GameEntity& actor, const BulletInfosData& bullet, const Vector3& shootPoint) {
        GameEntity& grenade = GetFightGame()->world().CreateEntity();
        AddTransformComponent(actor, grenade, bullet.model_path);
        AddParabolaComponent(grenade);
        AddGrenadeComponent(actor, grenade, bullet);
        if (bullet.reload_trigger) actor.weaponReloadComponent()->AddReloadTriggerBullet(serialNum, grenade);
        ++serialNum;

        const Vector3 muzzle = shootPoint != Vector3::Zero() ? shootPoint : MuzzlePositionOf(actor);
        Shooting::PlayExoskeletonFlash(actor, muzzle);
        shootSounds.PlayNext(bullet, actor, muzzle);
        if (auto* combo = actor.weaponContinueHitComponent()) combo->AddShootCnt();
        if (entity) Shooting::UseRound(actor);
        if (entity) Shooting::TriggerShooting(actor, true);
    }

    static Vector3 MuzzlePositionOf(const GameEntity& actor) {
        const Transform* root = RootOf(actor);
        if (!root || actor.transformComponent()->ShootMuzzleNode()) return Shooting::BodyMuzzlePosition(actor);
        return root->TransformPoint({0.15f, 0.4f, 0.8f});
    }

    static void AddTransformComponent(const GameEntity& actor, GameEntity& grenade, const std::string& modelPath) {
        PVE2GamePlayUtils::ShootNodeUtils_AddGrenadeTransformComponent(actor, grenade, modelPath);
        const Transform* root = RootOf(grenade);
        if (auto* effect = root ? root->Object().GetComponent<EffectCtrl>() : nullptr)
            effect->InitLogicData(InkChannelOf(actor), true, 1);
    }

    void AddParabolaComponent(GameEntity& grenade) const {
        if (actionContext->motionPath.empty()) return;
        PVE2GamePlayUtils::ShootNodeUtils_AddGrenadeParabolaComponent(
            grenade, actionContext->motionPath, attribute().phaseRatio, actionContext->motionTime);
    }

    void AddGrenadeComponent(GameEntity& actor, GameEntity& grenade, const BulletInfosData& bullet) const {
        const auto& record = attribute();
        GrenadeComponent& fuse =
            PVE2GamePlayUtils::ShootNodeUtils_AddGrenadeComponent(actor, grenade, bullet, record.boomActionIds, 0);
        fuse.bOnlyTime2Boom = record.bOnlyTime2Boom;
        fuse.delayBoomTime = record.delayTime;
        fuse.boomActionID = record.boomActionId;
        fuse.serialNum = serialNum;
    }

    /// Serial number of the next grenade.
    int32_t serialNum = 0;
    int32_t _fireBulletCount = 1;
    Shooting::WeaponDrawDelay mDrawDelay;
    Shooting::SoundCycle shootSounds;
};

}  // namespace

REGISTER_NODE(GrenadeShootNode)

}  // namespace Quillory
