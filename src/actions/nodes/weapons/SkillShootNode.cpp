#include "actions/nodes/base/ActionNode.h"
#include "actions/nodes/weapons/Shooting.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/movement/TransformComponent.h"
#include "battle/queries/RayQueries.h"
#include "battle/weapons/bullets/BulletPool.h"
#include "engine/base/Debug.h"
#include "engine/render/Camera.h"
#include "engine/time/Time.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

enum class SkillShootType {
    /// Fires a bullet in the direction in which the player is aiming.
    Dragon,
    /// Fires a bullet at each of the action's targets.
    Justice,
    /// Fires a bullet at the point that the player aims at.
    Excalibur
};

struct SkillShootNodeAttribute : ActionNodeAttribute {
    int32_t bulletId = 0;
    SkillShootType skillShootType = SkillShootType::Dragon;
    /// Number of volleys.
    int32_t ShootCnt = 1;
    /// Time between volleys in seconds.
    float shootInterval = 0;
    /// Offset of the point from which the bullets are fired, in world space. Only used for `SkillShootType::Justice`.
    Vector3 shootPointOffset;

    FIELDS(SkillShootNodeAttribute, bulletId, skillShootType, ShootCnt, shootInterval, shootPointOffset)
};

/// Fires a skill's bullets. The damage is caused by the bullets, not by this node.
class SkillShootNode final : public ActionNode<EActionNodeType_SkillShootNode, SkillShootNodeAttribute> {
    static constexpr float _maxShootDistance = 200;

    void OnStart(GameEntity&) override {
        shootSounds.Clear();
        shootCnt = attribute().ShootCnt;
        nextShootTime = 0;
    }

    void OnTick(GameEntity& actor) override {
        if (shootCnt <= 0) return End(true);
        if (Time::Now() < nextShootTime) return;
        if (attribute().skillShootType != SkillShootType::Justice) shoot(actor, nullptr);
        else if (actionContext->targetDatas.empty()) return End(true);
        else ShootAtTargets(actor);
        nextShootTime = Time::Now() + attribute().shootInterval;
        if (--shootCnt <= 0) End(true);
    }

    void OnEnd(GameEntity& actor) override {
        shootCnt = 0;
        Shooting::TriggerShooting(actor, false);
    }

    void ShootAtTargets(GameEntity& actor) {
        for (size_t i = 0; entity && actionContext && i < actionContext->targetDatas.size(); ++i) {
            const int32_t index = actionContext->targetDatas[i].index;
            GameEntity* target = FindEntity(index);
            if (!target) Debug::Log("target is null index: {0}", index);
            else if (target->transformComponent()) shoot(actor, target);
        }
    }

    void shoot(GameEntity& actor, GameEntity* target) {
        const auto* bullet = Shooting::BulletRow(attribute().bulletId);
        if (!bullet) return;
        const Vector3 start = GetShootPoint(actor);
        const Vector3 end = target ? Vector3{PositionOf(*target).x, start.y, start.z} : GetShootEndPoint(actor, start);
        CreateBullet(*bullet, actor, start, end, target);
        shootSounds.PlayNext(*bullet, actor, start);
        Shooting::TriggerShooting(actor, true, end);
    }

    static bool IsControlled(const GameEntity& actor) { return actor.HasComponent<LocalControlComponent>(); }

    Vector3 GetShootPoint(const GameEntity& actor) const {
        const Vector3 start = attribute().skillShootType == SkillShootType::Justice
                                  ? PositionOf(actor) + Vector3::Up() * 0.8f + attribute().shootPointOffset
                                  : Shooting::BodyMuzzlePosition(actor);
        if (IsControlled(actor)) actionContext->actionPosition = start;
        return start;
    }

    Vector3 GetShootEndPoint(const GameEntity& actor, const Vector3& start) const {
        if (attribute().skillShootType == SkillShootType::Excalibur) return RPGEndPosition(actor);
        if (!IsControlled(actor)) return start + actionContext->actionDirection * _maxShootDistance;
        const Camera* camera = MainCamera();
        const Transform* view = camera ? &camera->GetTransform() : RootOf(actor);
        actionContext->actionDirection = (view ? view->Forward() : Vector3::Forward()) * _maxShootDistance;
        return start + actionContext->actionDirection;
    }

    Vector3 RPGEndPosition(const GameEntity& actor) const {
        const Camera* camera = actor.isAI() ? nullptr : MainCamera();
        const Vector3 origin = camera ? PositionOf(actor) + Shooting::CameraOffsetOf(actor) : MiddleOf(actor);
        Vector3& direction = actionContext->actionDirection;
        if (IsControlled(actor)) direction = camera ? camera->GetTransform().Forward() : FacingOf(actor);
        GameEntity* met = nullptr;
        const int32_t hit = InAimingScope(origin, direction, _maxShootDistance, CampOf(actor), &actor, met, false);
        return hit >= 0 ? LastQuery().raycastHits[hit].point : origin + direction * _maxShootDistance;
    }

    static void CreateBullet(const BulletInfosData& bullet, GameEntity& actor, const Vector3& start, const Vector3& end,
                             GameEntity* target) {
        const int32_t type = bullet.bullet_type;
        if (type != EBulletType_RPG && type != EBulletType_DOT && type != EBulletType_TRACK &&
            type != EBulletType_AIRWAVE)
            return;
        Quillory::CreateBullet(
            bullet, &actor, end,
            {.shootPos = start, .damageType = EDamageType_Collide, .indexNum = 1, .powerRatio = 1, .isSkill = true},
            target);
    }

    int32_t shootCnt = 0;
    double nextShootTime = 0;
    Shooting::SoundCycle shootSounds;
};

}  // namespace

REGISTER_NODE(SkillShootNode)

}  // namespace Quillory
