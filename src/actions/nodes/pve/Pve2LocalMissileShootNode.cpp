#include "actions/nodes/pve/SkillNodes.h"
#include "actions/nodes/weapons/Shooting.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/actors/animation/AnimatorComponent.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/crowd/CrowdHelpers.h"
#include "battle/crowd/MassAgent.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/effects/EffectLevelManager.h"
#include "battle/match/SceneComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/facing/ForwardComponent.h"
#include "battle/pve/PVESearchEnemyUtils.h"
#include "battle/pve/skills/ActorLocalSkillEffectComponent.h"
#include "battle/pve/skills/PVE2ParticleBulletTrigger.h"
#include "battle/pve/skills/SkillEffects.h"
#include "battle/pve/skills/SkillGeometry.h"
#include "battle/pve/skills/Upgrades.h"
#include "battle/queries/Regions.h"
#include "engine/math/Random.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

/// Direction in which enemies are searched for.
enum class PVETargetFaceType { TFT_FireEntityForward, TFT_CameraForward };
ENUM_NAMES(PVETargetFaceType, "TFT_FireEntityForward", "TFT_CameraForward")

namespace {

using namespace PbProtocol;
using namespace PVE2GamePlayUtils;
using namespace ActionBulletStringConstant;

struct Pve2LocalMissileShootNodeAttribute : ActionNodeAttribute {
    Vector3 bulletScale = Vector3::One();
    /// Not used.
    Vector3 posOffset;
    int32_t skillId = 0, bulletId = 0;
    /// Whether `bulletIdList`, which contains a bullet for each skill level, replaces `bulletId`.
    bool enableBulletIdLevelConfig = false;
    std::vector<int32_t> bulletIdList = std::vector<int32_t>(5);
    PVEBulletMode bulletMode = PVEBulletMode::NormalBullet;
    /// Whether bullets fly horizontally.
    bool followSrcHeight = false;
    /// Minimum and maximum delay before each timed shot, in seconds.
    float fireRandomTimeStart = 0, fireRandomTimeEnd = 0;
    /// Seconds until the attack animation of a timed shot ends. They include the delay before the shot.
    float attackStayTime = 0;
    /// Half the angle of the search area, in degrees.
    float forwardSearchAngle = 0;
    PVETargetFaceType eTargetFaceType = PVETargetFaceType::TFT_CameraForward;
    PVESearchTargetType eTargetSearchType = PVESearchTargetType::STT_ForwardAreaRandom;
    PVEFireSrcPosType eSrcPosType = PVEFireSrcPosType::FSPT_ActorCenter;
    /// Area from which targets are chosen: part of a ring around the actor.
    float startAngle = 0, angleRange = 0, searchRangeMin = 0, searchRangeMax = 0;
    /// In a swarm, each bullet is aimed at a random point within this distance of the target. Only used for
    /// `STT_PickTargetPosInAroundRegion`.
    float scatterRange = 0;
    int32_t orderLoopCnt = 0;
    bool isClockwise = false;
    /// Whether to use the skill level of the actor's summoner, who then also owns the bullets.
    bool isSummon = false;
    FIELDS(Pve2LocalMissileShootNodeAttribute, bulletScale, posOffset, skillId, bulletId, enableBulletIdLevelConfig,
           bulletIdList, bulletMode, followSrcHeight, fireRandomTimeStart, fireRandomTimeEnd, attackStayTime,
           forwardSearchAngle, eTargetFaceType, eTargetSearchType, eSrcPosType, startAngle, angleRange, scatterRange,
           searchRangeMin, searchRangeMax, orderLoopCnt, isClockwise, isSummon)
};

/// Fires missiles or particles at enemies or points, one after another or all together. The blackboard variable
/// "BulletCount" contains the number of shots.
class Pve2LocalMissileShootNode final
    : public ActionNode<EActionNodeType_Pve2LocalMissileShootNode, Pve2LocalMissileShootNodeAttribute> {
    std::string Info() const override { return "导弹射击节点"; }

    /// Fires at enemies or points around the actor. If something that is needed for this is missing, the node doesn't
    /// fire, but still runs until its duration has passed.
    void OnStart(GameEntity& actor) override {
        mShotsFired = mShots = 0;
        playerEntity = nullptr;
        // These skills only work in the monster mode.
        if (!IsPveBattle()) return;

        // The skill's holder is the actor itself or, if `isSummon` is set, the actor that summoned it. The level of the
        // holder's skill, which is stored as a buff, determines the bullet.
        playerEntity = SkillNodes::HolderOf(actor, attribute().isSummon);
        if (!playerEntity || !playerEntity->transformComponent() || !playerEntity->HasComponent<BuffComponent>())
            return;
        const int32_t bulletId = BulletIdOfLevel();
        bulletInfo = Shooting::BulletRow(bulletId);
        if (!bulletInfo) return Debug::LogError("BulletInfo is null {0}", bulletId);
        if (!actor.transformComponent()) return Debug::LogWarning("FireActorEnt transform is null!!!!");
        Fire(actor);
    }

    void Fire(GameEntity& actor) {
        // Timed shots are fired one after another, each at another enemy. In all other cases, the actor fires all shots
        // immediately. Despite their names, the first two types don't choose enemies randomly, but the nearest first.
        const int32_t shotCount = GetBlackboard().Get<int>(BBNAME_BULLET_COUNT);
        switch (attribute().eTargetSearchType) {
            case PVESearchTargetType::STT_PickRandomEnemyPos: BeginTimedShots(shotCount); break;
            case PVESearchTargetType::STT_PickSingleRandomEnemy: FireAtNearest(actor, shotCount); break;
            case PVESearchTargetType::STT_PickTargetPosInAroundRegion: FireIntoRegion(actor, shotCount); break;
            default: FireAtPoints(actor, shotCount); break;
        }
    }

    /// Called in every fixed step until all timed shots have been fired. For each shot, the actor waits for a random
    /// time, starts its attack animation and fires. The animation ends `attackStayTime` seconds after the wait began.
    void OnStep(float) {
        const bool isDone = !mAttacking && mShotsFired >= mShots;
        if (!entity || isDone) return mStepCallback.End();
        mShotDelay.Step();
        if (!mAttacking && mShotDelay.IsOver()) FireTimedShot(*entity);

        const bool endsAttack = mAttacking && mShotDelay.HasLasted(attribute().attackStayTime);
        if (!entity || !endsAttack) return;
        SetAttacking(*entity, false);
        mShotDelay.Begin(attribute().fireRandomTimeStart, attribute().fireRandomTimeEnd);
    }

    void OnStop() override {
        mStepCallback.End();
        if (mAttacking && entity) SetAttacking(*entity, false);
        mAttacking = false;
        if (auto* effects = Effects()) effects->ClearBulletList(attribute().skillId);
        playerEntity = nullptr;
    }

    ActorLocalSkillEffectComponent* Effects() const {
        return playerEntity ? playerEntity->actorLocalSkillEffectComponent() : nullptr;
    }

    int32_t BulletIdOfLevel() const {
        const auto& record = attribute();
        const int32_t level = SkillLevelOf(*playerEntity, record.skillId);
        const bool listed = record.enableBulletIdLevelConfig && level > 0 && level <= std::ssize(record.bulletIdList);
        return listed ? record.bulletIdList[level - 1] : record.bulletId;
    }

    /// Returns the visible model of the skill's holder or, if there is none, its logic model.
    const Transform& Origin() const {
        const auto* visual = playerEntity->renderTransformComponent();
        return need(visual && visual->root ? visual->GetRoot() : RootOf(*playerEntity), "model of a shooter");
    }

    /// Fills `targetList` with the enemies in a sector in front of the camera or the skill's holder, nearest first.
    void FindTargets(PVETargetFaceType direction) {
        const Camera* camera = direction == PVETargetFaceType::TFT_CameraForward ? MainCamera() : nullptr;
        const Vector3 forward =
            camera ? camera->GetTransform().Forward() : playerEntity->transformComponent()->GetForward();
        const float radius = GetBlackboard().Get<float>(BBNAME_SEARCH_TARGET_RADIUS);
        SkillNodes::GetOpponents(*playerEntity, monsterEntCache);
        PVESearchEnemyUtils::FindEnemyInCameraForwardArea(forward, attribute().forwardSearchAngle, /*startDistance=*/0,
                                                          /*endDistance=*/radius, Origin().Position(), monsterEntCache,
                                                          targetList);
    }

    static Vector3 AimPointOf(const GameEntity& target) {
        const MassAgent* agent = Crowd::AgentOf(target);
        const float height = agent ? std::max(agent->Height, PVE2GamePlayConstant::Get().MinAgentHeight) : 0;
        return PositionOf(target) + Vector3::Up() * height;
    }

    std::optional<Vector3> StartFor(const GameEntity& actor, const Vector3& target) const {
        return GetSrcPos(attribute().eSrcPosType, actor, PositionOf(actor), target);
    }

    /// Chooses the targets, and lets `OnStep` fire the shots.
    void BeginTimedShots(int32_t count) {
        FindTargets(attribute().eTargetFaceType);
        targetPosCache.clear();
        for (const GameEntity* target : targetList) targetPosCache.push_back(AimPointOf(*target));
        const bool hasTargets = !targetPosCache.empty();
        mShots = hasTargets ? count : 0;
        mShotDelay.Begin(attribute().fireRandomTimeStart, attribute().fireRandomTimeEnd);
        // Calls `OnStep` now, and then in every fixed step.
        mStepCallback.Begin(Bind<&Pve2LocalMissileShootNode::OnStep>(this));
    }

    /// Fires at the next target. Only called if `BeginTimedShots` has found targets.
    void FireTimedShot(GameEntity& actor) {
        SetAttacking(actor, true);
        const Vector3 target = targetPosCache[mShotsFired % targetPosCache.size()];
        ++mShotsFired;
        if (attribute().bulletMode == PVEBulletMode::NormalBullet) FireBullet(actor, target);
        else Debug::LogWarning("不支持的粒子子弹索敌模式！SkillId = {0}", attribute().skillId);
    }

    void SetAttacking(const GameEntity& actor, bool attacking) {
        mAttacking = attacking;
        if (auto* animator = actor.animatorComponent())
            animator->SetBool(AnimatorComponent::ANIMATOR_AttackFlag, attacking);
    }

    /// Fires all shots at the nearest enemy. For a skill of the player's side, this is the nearest one in front of the
    /// camera.
    void FireAtNearest(const GameEntity& actor, int32_t count) {
        const PVEBulletMode mode = attribute().bulletMode;
        if (mode == PVEBulletMode::NormalBullet) return Debug::LogWarning("锁定模式不支持普通子弹类型！");
        // `actor` fires, but the skill may belong to its summoner.
        const GameEntity& skillHolder = *playerEntity;
        FindTargets(SkillNodes::IsOnPlayerSide(skillHolder) ? PVETargetFaceType::TFT_CameraForward
                                                            : PVETargetFaceType::TFT_FireEntityForward);
        if (targetList.empty()) return;
        const GameEntity& nearest = *targetList.front();
        const Vector3 aim = AimPointOf(nearest);
        if (mode == PVEBulletMode::SwarmParticleBullet)
            FireSwarm(actor, count, aim, GetBlackboard().Get<float>(BBNAME_EXPLOSIVE_RADIUS));
        else if (const auto start = StartFor(actor, aim))
            FireParticles(actor, *start, count, RootOf(nearest), aim, mode);
    }

    /// Fires a swarm at a point on an arc around the skill's holder. Each volley of the skill uses the next position.
    void FireIntoRegion(const GameEntity& actor, int32_t count) {
        const auto& record = attribute();
        const Transform& origin = Origin();
        const float distance = Random::Range(record.searchRangeMin, record.searchRangeMax);
        const SkillNodes::TargetArc arc{.startAngle = record.startAngle,
                                        .angleRange = record.angleRange,
                                        .distance = distance,
                                        .positionCount = record.orderLoopCnt,
                                        .isClockwise = record.isClockwise};
        // The `PassiveRepeatedRegistNode` that repeats this node counts its cycles in this variable.
        const int32_t volleysBefore = GetBlackboard().Get<int>(BBNAME_FIRECNT);
        FireSwarm(actor, count, arc.TargetOfVolley(volleysBefore, origin).position, record.scatterRange);
    }

    /// Fires `count` particles, each at a random point within the distance `scatter` of `point`.
    void FireSwarm(const GameEntity& actor, int32_t count, const Vector3& point, float scatter) {
        const auto start = StartFor(actor, point);
        for (int32_t i = 0; start && i < count; ++i) {
            const Vector3 aim = point + Horizontal(Random::InsideUnitSphere()) * scatter;
            FireParticles(actor, *start, /*count=*/1, /*target=*/nullptr, aim, PVEBulletMode::SwarmParticleBullet);
        }
    }

    /// Fires each shot at another random point.
    void FireAtPoints(const GameEntity& actor, int32_t count) {
        const float radius = GetBlackboard().Get<float>(BBNAME_SEARCH_TARGET_RADIUS);
        for (int32_t i = 0; i < count; ++i) {
            const Vector3 point =
                GetTargetPos(attribute().eTargetSearchType, Origin().Forward(), Origin().Position(), radius);
            FireBullet(actor, point);
        }
    }

    /// Fires a bullet, and turns the actor towards the target. Does nothing if `target` is zero, which is the result of
    /// `GetTargetPos` for unsupported types.
    void FireBullet(const GameEntity& actor, Vector3 target) {
        const auto start = StartFor(actor, target);
        const bool hasTarget = target != Vector3();
        if (!start || !hasTarget || !Effects()) return;
        if (attribute().followSrcHeight) target.y = start->y;
        Effects()->CreateBullet(attribute().skillId,
                                {.row = *bulletInfo,
                                 .ownIndex = actor.Index(),
                                 .srcPos = *start,
                                 .targetPos = target,
                                 .scale = attribute().bulletScale},
                                {.bulletType = PVEBulletType::Normal});

        const Vector3 direction = (target - *start).Normalized();
        if (auto* facing = actor.forwardComponent(); facing && direction != Vector3())
            facing->SetEulerAngle(Quaternion::LookRotation(direction).EulerAngles());
        if (!bulletInfo->bullet_fire_gfx.empty()) PlayMuzzleEffects(actor);
    }

    /// Plays all effects in the actor's model, except those that are still playing.
    static void PlayMuzzleEffects(const GameEntity& actor) {
        const auto* visual = actor.renderTransformComponent();
        if (!visual || !visual->root) return;
        for (EffectCtrl* flash : visual->root->Object().GetComponentsInChildren<EffectCtrl>(/*withInactive=*/true)) {
            if (flash->IsPlaying()) continue;
            // `Play` only restarts an effect after `Pause`.
            flash->Pause();
            flash->Play();
        }
    }

    /// Fires `count` particles at the point `aim`. They follow `target`, unless it is null.
    void FireParticles(const GameEntity& actor, const Vector3& soundPosition, int32_t count, Transform* target,
                       const Vector3& aim, PVEBulletMode mode) const {
        for (int32_t i = 0; i < count; ++i) SkillEffects::PlayShootSound(*bulletInfo, soundPosition);
        PVE2ParticleBulletTrigger* trigger = CreateParticleEffect(actor);
        if (!trigger) return;
        // `sceneTrigger` contains the walls that the particles can hit.
        const auto* scene = GetSceneComponent<SceneComponent>();
        trigger->Fire({.nBulletCount = count,
                       .targetPos = aim,
                       .target = target,
                       .owner = playerEntity.Get(),
                       .sceneTrigger = scene ? scene->sceneParticleTrigger.Get() : nullptr,
                       .skillId = attribute().skillId,
                       .row = *bulletInfo,
                       .bulletMode = mode});
    }

    /// Returns the component that emits the particles from a new effect, and detects their hits. Null if the effect
    /// can't be created.
    PVE2ParticleBulletTrigger* CreateParticleEffect(const GameEntity& actor) const {
        const std::string& path = bulletInfo->model_path;
        auto* effects = EffectLevelManager::sharedInstance();
        const SceneObject* effect = effects ? effects->AddEffect(path, &actor, PositionOf(actor)) : nullptr;
        if (!effect) {
            Debug::LogWarning("Create Particle Bullet Failed {0}", path);
            return nullptr;
        }
        auto* trigger = effect->GetComponentInChildren<PVE2ParticleBulletTrigger>();
        if (!trigger) Debug::LogWarning("Create Particle Bullet Failed {0} , No Trigger Script", path);
        return trigger;
    }

    /// The actor that has the skill: the one that runs the node, or its summoner.
    EntityRef playerEntity;
    const BulletInfosData* bulletInfo = nullptr;
    /// Enemies that the last search considered.
    std::vector<GameEntity*> monsterEntCache;
    /// Enemies that the last search found, nearest first.
    std::vector<GameEntity*> targetList;
    /// Targets for the timed shots, used in turn.
    std::vector<Vector3> targetPosCache;
    /// Number of timed shots in total, and those fired so far.
    int32_t mShots = 0, mShotsFired = 0;
    /// Delay before the next timed shot.
    SkillNodes::RandomDelay mShotDelay;
    SkillNodes::StepCallback mStepCallback;
    /// Whether the actor plays the attack animation of a timed shot.
    bool mAttacking = false;
};

}  // namespace

REGISTER_NODE(Pve2LocalMissileShootNode)

}  // namespace Quillory
