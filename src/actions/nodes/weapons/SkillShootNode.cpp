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

    /// Fires the next volley if it is due. Ends the node after the last one.
    void OnTick(GameEntity& actor) override {
        if (shootCnt <= 0) return Succeed();
        if (Time::Now() < nextShootTime) return;
        if (FiresAtTargets()) {
            if (actionContext->targetDatas.empty()) return Succeed();
            ShootAtTargets(actor);
        } else {
            shoot(actor, /*target=*/nullptr);
        }
        nextShootTime = Time::Now() + attribute().shootInterval;
        --shootCnt;
        if (shootCnt <= 0) Succeed();
    }

    void OnEnd(GameEntity& actor) override {
        shootCnt = 0;
        Shooting::TriggerShootingEnd(actor);
    }

    /// Returns whether each volley consists of a bullet for each of the action's targets.
    bool FiresAtTargets() const { return attribute().skillShootType == SkillShootType::Justice; }

    void ShootAtTargets(GameEntity& actor) {
        // Each shot raises an event, whose listeners may destroy the actor or release its action.
        for (size_t i = 0; ActorExists() && actionContext && i < actionContext->targetDatas.size(); ++i) {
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
        // A bullet with a target intentionally starts along the world's x axis instead of straight at the target. The
        // bullets that are used for this follow their target.
        const Vector3 end = target ? Vector3{PositionOf(*target).x, start.y, start.z} : GetShootEndPoint(actor, start);
        CreateBullet(*bullet, actor, start, end, target);
        shootSounds.PlayNext(*bullet, actor, start);
        Shooting::TriggerShooting(actor, end);
    }

    /// Returns whether this client controls the actor. Such an actor aims, and stores its aim in the action's context.
    /// For other actors, the context already contains the aim that was sent with the action.
    static bool IsControlled(const GameEntity& actor) { return actor.HasComponent<LocalControlComponent>(); }

    Vector3 GetShootPoint(const GameEntity& actor) const {
        constexpr float kChestHeight = 0.8f;
        const Vector3 chest = PositionOf(actor) + Vector3::Up() * kChestHeight;
        const Vector3 start =
            FiresAtTargets() ? chest + attribute().shootPointOffset : Shooting::BodyMuzzlePosition(actor);
        if (IsControlled(actor)) actionContext->actionPosition = start;
        return start;
    }

    /// Returns where the bullet should fly. The client that controls the actor calculates this, and stores the
    /// direction in the action's context, which is sent to the other clients.
    Vector3 GetShootEndPoint(const GameEntity& actor, const Vector3& start) const {
        if (attribute().skillShootType == SkillShootType::Excalibur) return RPGEndPosition(actor);
        if (!IsControlled(actor)) return start + actionContext->actionDirection * _maxShootDistance;

        // The camera shows where the local player aims. A bot aims in the direction in which it faces.
        const Camera* camera = actor.isAI() ? nullptr : MainCamera();
        const Vector3 direction = camera ? camera->GetTransform().Forward() : FacingOf(actor);
        const Vector3 startToEnd = direction * _maxShootDistance;
        // This intentionally isn't normalised. If it is sent to other clients, they multiply it by the range again (see
        // above): their bullets fly in the same direction, but end farther away.
        actionContext->actionDirection = startToEnd;
        return start + startToEnd;
    }

    /// Returns the point that the actor aims at: the first obstacle or enemy in its view direction. If this client
    /// controls the actor, also stores this direction in the action's context.
    Vector3 RPGEndPosition(const GameEntity& actor) const {
        const Camera* camera = actor.isAI() ? nullptr : MainCamera();
        const Vector3 origin = camera ? PositionOf(actor) + Shooting::CameraOffsetOf(actor) : MiddleOf(actor);
        if (IsControlled(actor))
            actionContext->actionDirection = camera ? camera->GetTransform().Forward() : FacingOf(actor);
        const Vector3 direction = actionContext->actionDirection;
        const RaycastHit* hit = FirstHitOfShot(actor, origin, direction, _maxShootDistance);
        return hit ? hit->point : origin + direction * _maxShootDistance;
    }

    /// Creates the bullet. Does nothing for types of bullets that skills don't support.
    static void CreateBullet(const BulletInfosData& bullet, GameEntity& actor, const Vector3& start, const Vector3& end,
                             GameEntity* target) {
        const int32_t type = bullet.bullet_type;
        const bool isSupported = type == EBulletType_RPG || type == EBulletType_DOT || type == EBulletType_TRACK ||
                                 type == EBulletType_AIRWAVE;
        if (!isSupported) return;
        Quillory::CreateBullet(
            bullet, &actor, end,
            {.shootPos = start, .damageType = EDamageType_Collide, .indexNum = 1, .powerRatio = 1, .isSkill = true},
            target);
    }

    /// Number of volleys that are still to be fired.
    int32_t shootCnt = 0;
    double nextShootTime = 0;
    Shooting::SoundCycle shootSounds;
};

}  // namespace

REGISTER_NODE(SkillShootNode)

}  // namespace Quillory
