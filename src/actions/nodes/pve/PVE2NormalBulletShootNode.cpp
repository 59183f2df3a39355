#include "actions/nodes/pve/SkillNodes.h"
#include "actions/nodes/weapons/Shooting.h"
#include "battle/ActorHelpers.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/crowd/CrowdHelpers.h"
#include "battle/match/loading/ActionPreload.h"
#include "battle/movement/TransformComponent.h"
#include "battle/pve/skills/SkillGeometry.h"
#include "battle/pve/skills/Upgrades.h"
#include "battle/weapons/WeaponComponent.h"
#include "battle/weapons/bullets/BulletComponent.h"
#include "battle/weapons/bullets/BulletPool.h"
#include "battle/weapons/grenades/ShootNodeUtils.h"
#include "ecs/world/WorldModule.h"
#include "engine/scene/Transform.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

namespace {

using namespace PbProtocol;
using namespace PVE2GamePlayUtils;
using namespace ActionBulletStringConstant;

struct PVE2NormalBulletShootNodeAttribute : ActionNodeAttribute {
    int32_t skillId = 0, bulletId = 0;
    /// `EWeaponType_Grenade` throws grenades, `EWeaponType_SniperRifle` fires bullets, and other types only play the
    /// sound.
    EWeaponType eWeaponType{};
    EDamageType damageType = EDamageType_Shoot;
    /// Angle over which the shots of a volley are spread, in degrees.
    int32_t fireAngleRange = 0;
    /// Minimum and maximum delay before each volley, in seconds.
    float fireRandomStart = 0, fireRandomEnd = 0;
    bool showServerDamageNum = false;
    /// Parameters of a grenade's flight. `gravity` must be negative.
    float phaseRatio = 1, distance = 0, gravity = 0, maxHeight = 3;
    int32_t step = 10;
    /// IDs of two actions that start when a grenade explodes. The grenade's owner runs the first one, the scene entity
    /// runs the second one. Both receive the position of the explosion.
    std::vector<int32_t> boomActionIds{0, 0};
    /// Not used, like all fields below.
    int32_t fireActionId = 0;
    PVESearchTargetType eTargetSearchType{};
    PVEFireSrcPosType eSrcPosType = PVEFireSrcPosType::FSPT_ActorCenter;
    float flyTime = 0, initSpeed = 0, timeStep = 0.01f, upAngleOffset = 15;
    FIELDS(PVE2NormalBulletShootNodeAttribute, skillId, bulletId, fireActionId, eWeaponType, damageType,
           eTargetSearchType, eSrcPosType, fireAngleRange, fireRandomStart, fireRandomEnd, showServerDamageNum,
           phaseRatio, flyTime, distance, gravity, initSpeed, step, timeStep, maxHeight, upAngleOffset, boomActionIds)
};

/// Fires volleys of ordinary grenades or bullets. The blackboard variable "repeatCount" is the number of volleys,
/// "BulletCount" the number of shots in each.
class PVE2NormalBulletShootNode final
    : public ActionNode<EActionNodeType_Pve2NormalBulletShootNode, PVE2NormalBulletShootNodeAttribute>,
      public IPreloadable {
    std::string Info() const override { return "PVE2子弹射击节点"; }

    void Preload(ActionPreload& load) const override {
        load.PveBullet(attribute().bulletId);
        for (const int32_t actionId : attribute().boomActionIds) load.Action(actionId);
    }

    void OnInit() override {
        if (attribute().showServerDamageNum) PVE2GamePlayConstant::AddServerDamageNumList(attribute().skillId);
    }

    /// Prepares the volleys. `OnStep` fires them one after another.
    void OnStart(GameEntity& actor) override {
        if (!IsPveBattle() || !actor.renderTransformComponent() || !actor.transformComponent()) return Fail();
        skillLevel = SkillLevelOf(actor, attribute().skillId);
        bulletInfo = Shooting::BulletRow(attribute().bulletId);
        if (!bulletInfo) Debug::LogError("BulletInfo is null {0}", attribute().bulletId);
        shootSounds.Clear();

        // Without a bullet, the node fires nothing, but still runs until its duration has passed.
        mVolleysLeft = bulletInfo ? GetBlackboard().Get<int>(BBNAME_REPEAT_COUNT) : 0;
        mShotsPerVolley = GetBlackboard().Get<int>(BBNAME_BULLET_COUNT);
        mVolleyDelay.Begin(attribute().fireRandomStart, attribute().fireRandomEnd);
        // Calls `OnStep` now, and then in every fixed step.
        mStepCallback.Begin(Bind<&PVE2NormalBulletShootNode::OnStep>(this));
    }

    /// Called in every fixed step until all volleys have been fired. Fires the next one when its delay has passed.
    void OnStep(float) {
        if (mVolleysLeft < 1 || !entity) return mStepCallback.End();
        mVolleyDelay.Step();
        if (!mVolleyDelay.IsOver()) return;
        --mVolleysLeft;
        mVolleyDelay.Begin(attribute().fireRandomStart, attribute().fireRandomEnd);
        FireVolley(*entity);
    }

    void OnStop() override { mStepCallback.End(); }

    static Vector3 MuzzlePositionOf(const GameEntity& actor) {
        const auto* weapon = actor.weaponComponent();
        const bool hasMuzzle = weapon && !weapon->muzzleNode.empty() && weapon->muzzleNode.front();
        return hasMuzzle ? weapon->muzzleNode.front()->Position() : PositionOf(actor);
    }

    /// Fires a volley of grenades or bullets.
    void FireVolley(GameEntity& actor) {
        const auto* visual = actor.renderTransformComponent();
        if (!visual) return;
        // Nodes with any other weapon type only play the sound.
        const bool throwsGrenades = attribute().eWeaponType == EWeaponType_Grenade;
        const bool firesBullets = attribute().eWeaponType == EWeaponType_SniperRifle;
        const Vector3 start = MuzzlePositionOf(actor);
        // Grenades are thrown in random directions. Bullets are evenly spread.
        GetTargetPosList(visual->GetForward(), static_cast<float>(attribute().fireAngleRange), mShotsPerVolley,
                         targetDirCache, /*random=*/throwsGrenades);
        for (const Vector3& direction : targetDirCache) {
            if (throwsGrenades) Throw(actor, start, direction);
            if (firesBullets) Shoot(actor, start, direction);
            shootSounds.PlayNext(*bulletInfo, actor, start);
        }
    }

    /// Throws a grenade along an arc, which is also stored in the action's context.
    void Throw(GameEntity& actor, const Vector3& start, const Vector3& direction) {
        if (!actionContext) return;
        const auto& record = attribute();
        const Vector3 target = SnapToGround(start + direction * record.distance, /*fromAbove=*/1);
        auto& path = actionContext->motionPath;
        path.MakeEmpty();
        const bool canReachTarget = ShootNodeUtils_ComputeProjectilePath(
            start, target, record.maxHeight, record.gravity, record.step, actionContext->motionTime, path);
        // If there is no such arc, throw nothing, and leave the context without a path.
        if (!canReachTarget) return path.Drop();

        GameEntity& grenade = Crowd::World().CreateEntity();
        ShootNodeUtils_AddGrenadeTransformComponent(actor, grenade, bulletInfo->model_path);
        ShootNodeUtils_AddGrenadeParabolaComponent(grenade, path, record.phaseRatio, actionContext->motionTime);
        ShootNodeUtils_AddGrenadeComponent(actor, grenade, *bulletInfo, record.boomActionIds, skillLevel);
    }

    void Shoot(GameEntity& actor, const Vector3& start, const Vector3& direction) const {
        constexpr float kRange = 30;
        const GameEntity* bullet =
            CreateBullet(*bulletInfo, &actor, start + direction * kRange,
                         {.shootPos = start, .damageType = attribute().damageType, .powerRatio = 1});
        if (auto* flight = bullet ? bullet->bulletComponent() : nullptr)
            flight->nPVELocalBulletSkillId = attribute().skillId;
    }

    const BulletInfosData* bulletInfo = nullptr;
    int32_t skillLevel = 1, mVolleysLeft = 0, mShotsPerVolley = 0;
    /// Delay before the next volley.
    SkillNodes::RandomDelay mVolleyDelay;
    SkillNodes::StepCallback mStepCallback;
    Shooting::SoundCycle shootSounds;
    std::vector<Vector3> targetDirCache;
};

}  // namespace

REGISTER_NODE(PVE2NormalBulletShootNode)

}  // namespace Quillory
