#include "actions/nodes/pve/SkillNodes.h"
#include "actions/nodes/weapons/Shooting.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/SceneHelpers.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/pve/skills/ActorLocalSkillEffectComponent.h"
#include "battle/pve/skills/BulletKindComponents.h"
#include "battle/pve/skills/SkillGeometry.h"
#include "battle/queries/Regions.h"
#include "battle/weapons/aiming/ScreenAimingComponent.h"
#include "engine/math/Random.h"
#include "engine/scene/Transform.h"
#include "engine/time/Time.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

namespace {

using namespace PbProtocol;
using namespace PVE2GamePlayUtils;
using namespace ActionBulletStringConstant;

struct BulletPatternAttribute : ActionNodeAttribute {
    /// ID of the skill. When the node ends, all of the skill's bullets are removed.
    int32_t skillId = 0;
    int32_t bulletId = 0;
    /// Offset of the bullets' starting point, in the actor's local space.
    Vector3 posOffset;
};

/// Data shared by all bullets of a volley.
struct BulletVolley {
    GameEntity& actor;
    const Transform& root;
    ActorLocalSkillEffectComponent& effects;
    const BulletInfosData& row;
    Vector3 start;
    int32_t count;

    /// Returns the actor's horizontal forward direction, rotated by the given angle.
    Vector3 Direction(float degrees) const { return Rotated(Horizontal(root.Forward()), degrees, root.Up()); }
    /// Returns a bullet's angle in a ring. The angle between neighbouring bullets is rounded down to whole degrees.
    float RingAngle(int32_t i) const { return static_cast<float>(360 / count * i); }
    /// Returns a bullet's angle if the first half of the bullets flies forwards in a fan, and the second half
    /// backwards. `step` is the angle between neighbouring bullets. For example, the angles of four bullets with a
    /// `step` of 30 are 0, 30, 210 and 180.
    float ForwardOrBackwardAngle(float step, int32_t i) const {
        const bool fliesForwards = i < count / 2;
        return fliesForwards ? step * static_cast<float>(i) : step * static_cast<float>(count - i - 1) + 180;
    }
    /// Returns how far a bullet flies before its lifetime is over.
    float Range() const { return row.bullet_exist_time * row.bullet_speed; }
    /// Describes a bullet that flies from the volley's starting point to `target`.
    BulletLaunch LaunchTo(const Vector3& target, const Vector3& scale) const {
        return {.row = row, .ownIndex = actor.Index(), .srcPos = start, .targetPos = target, .scale = scale};
    }
};

/// Base class of nodes that fire a skill's bullets in a pattern, and remove them when the node ends.
///
/// A `PassiveRepeatedRegistNode`, which repeats these nodes, sets their variables on the blackboard: "BulletCount" is
/// the number of bullets, and "FireCnt" the number of volleys that the skill has fired before.
template <EActionNodeType Kind, class Record>
class PatternNode : public ActionNode<Kind, Record> {
protected:
    /// Creates the bullets of a volley.
    virtual void _fireBullet(const BulletVolley& volley) = 0;
    /// Returns the name to use in error messages.
    virtual const char* ErrorName() const { return "CreateReboundBulletNode"; }

    void OnStart(GameEntity& actor) override {
        if (actor.HasComponent<BuffComponent>()) Fire(actor, &actor);
    }

    void OnStop() override {
        if (mEffects) mEffects->ClearBulletList(this->attribute().skillId);
        mEffects = nullptr;
    }

    /// Fires a volley. The bullets belong to `holder`.
    void Fire(GameEntity& actor, const GameEntity* holder) {
        const Transform* root = RootOf(actor);
        const BulletInfosData* row = Shooting::BulletRow(this->attribute().bulletId);
        mEffects = holder ? holder->actorLocalSkillEffectComponent() : nullptr;
        if (!root || !row) return;
        if (!mEffects) return Debug::LogError("{0} Error actorLocalSkillEffectComponent is Null", ErrorName());
        _fireBullet({.actor = actor,
                     .root = *root,
                     .effects = *mEffects,
                     .row = *row,
                     .start = root->Position() + GetRealOffset(root, this->attribute().posOffset),
                     .count = this->GetBlackboard().template Get<int>(BBNAME_BULLET_COUNT)});
    }

    /// Returns the number of volleys that the skill has fired before this one.
    int32_t VolleysBefore() const { return this->GetBlackboard().template Get<int>(BBNAME_FIRECNT); }

    /// The component that contains the bullets.
    Ref<ActorLocalSkillEffectComponent> mEffects;
};

struct CreateReboundBulletNodeAttribute : BulletPatternAttribute {
    Vector3 bulletScale = Vector3::One();
    /// Angle between neighbouring bullets in degrees.
    float bulletAngle = 0;
    /// Angle between the first bullet and the actor's forward direction, in degrees.
    float initBulletAngle = 0;
    /// Radius of the circle around the actor in which the bullets stay.
    float airWallRadius = 0;
    FIELDS(CreateReboundBulletNodeAttribute, skillId, bulletId, posOffset, bulletScale, bulletAngle, initBulletAngle,
           airWallRadius)
};

/// Base class of patterns whose bullets rebound. Each bullet flies to the nearest wall or, if there is none, to the
/// edge of a circle around the actor, and changes its direction there. The bullets keep flying when a passive skill
/// starts its next cycle.
template <EActionNodeType Kind, PVEBulletType Type>
class ReboundingPatternNode : public PatternNode<Kind, CreateReboundBulletNodeAttribute> {
    using Base = PatternNode<Kind, CreateReboundBulletNodeAttribute>;

    /// Fires bullets that change their direction at a wall or, if there is none, at the edge of a circle around the
    /// actor.
    void _fireBullet(const BulletVolley& volley) override {
        const auto& record = this->attribute();
        for (int32_t i = 0; i < volley.count; ++i) {
            // The first half of the bullets flies forwards, the second half backwards.
            const float angle = record.initBulletAngle + volley.ForwardOrBackwardAngle(/*step=*/record.bulletAngle, i);
            const Vector3 direction = volley.Direction(angle);
            const BulletLeg untilRebound =
                GetReboudBulletForwardTargetPos(direction, volley.start, volley.root.Position(), record.airWallRadius);
            volley.effects.CreateBullet(
                record.skillId, volley.LaunchTo(untilRebound.targetPos, record.bulletScale),
                {.bulletType = Type, .nextFwd = untilRebound.nextFwd, .maxDis = record.airWallRadius});
        }
    }

    void OnStop() override {
        const bool startsNextCycle =
            this->actionContext && this->actionContext->interruptType == EInterruptType_PassiveRepeated;
        if (!startsNextCycle) Base::OnStop();
    }
};

class CreateReboundBulletNode final
    : public ReboundingPatternNode<EActionNodeType_CreateReboundBulletNode, PVEBulletType::Rebound> {};

class CreateTrackBulletNode final
    : public ReboundingPatternNode<EActionNodeType_CreateTrackBulletNode, PVEBulletType::Track> {};

struct CreateTurnBackBulletNodeAttribute : BulletPatternAttribute {
    /// Angles between neighbouring bullets in degrees. Each volley uses the next angle in the list.
    std::vector<float> bulletAngle;
    /// Angles between the first bullet and the actor's forward direction, in degrees. Each volley uses the next one.
    std::vector<float> initBulletAngle;
    FIELDS(CreateTurnBackBulletNodeAttribute, skillId, bulletId, posOffset, bulletAngle, initBulletAngle)
};

/// Fires bullets that fly out to the distance `turnback_distance` of their table row, and then back. On their way, they
/// grow or shrink, starting with the size `turnback_scale_start`.
class CreateTurnBackBulletNode final
    : public PatternNode<EActionNodeType_CreateTurnBackBulletNode, CreateTurnBackBulletNodeAttribute> {
    /// Fires bullets that fly out to a given distance, and then back.
    void _fireBullet(const BulletVolley& volley) override {
        const auto& record = attribute();
        if (record.bulletAngle.empty() || record.initBulletAngle.empty()) return;
        // The volleys use the configured angles in turn.
        const auto volleysBefore = static_cast<size_t>(VolleysBefore());
        const float firstAngle = record.initBulletAngle[volleysBefore % record.initBulletAngle.size()];
        const float step = record.bulletAngle[volleysBefore % record.bulletAngle.size()];

        const float distance = volley.row.turnback_distance;
        // The bullets grow or shrink on their way. If the row has no initial size, they grow from 0.
        const auto& size = volley.row.turnback_scale_start;
        const Vector3 scale = Vector3::One() * (size ? static_cast<float>(size->x) : 0);
        for (int32_t i = 0; i < volley.count; ++i) {
            // The first half of the bullets flies forwards, the second half backwards.
            const float angle = firstAngle + volley.ForwardOrBackwardAngle(step, i);
            const Vector3 direction = volley.Direction(angle).Normalized();
            volley.effects.CreateBullet(record.skillId, volley.LaunchTo(volley.start + direction * distance, scale),
                                        {.bulletType = PVEBulletType::TurnBack, .maxDis = distance});
        }
    }
};

struct CreateAroundBulletNodeAttribute : BulletPatternAttribute {
    Vector3 bulletScale = Vector3::One();
    float aroundDistance = 0, initAngle = 0;
    FIELDS(CreateAroundBulletNodeAttribute, skillId, bulletId, posOffset, bulletScale, aroundDistance, initAngle)
};

/// Fires bullets that circle around the actor at the distance `aroundDistance`.
class CreateAroundBulletNode final
    : public PatternNode<EActionNodeType_CreateAroundBulletNode, CreateAroundBulletNodeAttribute> {
    /// Fires bullets that circle around the actor.
    void _fireBullet(const BulletVolley& volley) override {
        // The bullets start close to the actor, and then fly out to their circle. They can't all start at the same
        // point, because the direction from the actor to a bullet determines where in the circle it flies.
        constexpr float kStartDistance = 0.05f;
        const auto& record = attribute();
        for (int32_t i = 0; i < volley.count; ++i) {
            const Vector3 direction = volley.Direction(record.initAngle + volley.RingAngle(i));
            const Vector3 start = volley.start + direction * kStartDistance;
            // For this type of bullet, `nextFwd` is the position of the actor.
            volley.effects.CreateBullet(record.skillId,
                                        {.row = volley.row,
                                         .ownIndex = volley.actor.Index(),
                                         .srcPos = start,
                                         .targetPos = start + direction,
                                         .scale = record.bulletScale},
                                        {.bulletType = PVEBulletType::Around,
                                         .nextFwd = volley.root.Position(),
                                         .maxDis = record.aroundDistance});
        }
    }
};

struct CreateNormalScatterNodeAttribute : BulletPatternAttribute {
    Vector3 bulletScale;
    FIELDS(CreateNormalScatterNodeAttribute, skillId, bulletId, posOffset, bulletScale)
};

/// Fires a ring of bullets that pass through everything.
class CreateNormalScatterNode final
    : public PatternNode<EActionNodeType_CreateTurnBackBulletNode, CreateNormalScatterNodeAttribute> {
    const char* ErrorName() const override { return "_createNormalScatterBullet"; }

    void _fireBullet(const BulletVolley& volley) override {
        for (int32_t i = 0; i < volley.count; ++i) {
            const Vector3 target = volley.start + volley.Direction(volley.RingAngle(i)).Normalized() * volley.Range();
            volley.effects.CreateBullet(attribute().skillId, volley.LaunchTo(target, attribute().bulletScale),
                                        {.bulletType = PVEBulletType::Penetrate});
        }
    }
};

struct CreateBarrageBulletNodeAttribute : BulletPatternAttribute {
    Vector3 bulletScale;
    int32_t shootCnt = 0;
    /// Time between shots in seconds.
    float shootInterval = 0;
    /// Whether the bullets end at the first wall.
    bool isRaycast = false;
    /// Whether the bullets are aimed at an enemy.
    bool isTrack = false;
    float offsetAngle = 0;
    FIELDS(CreateBarrageBulletNodeAttribute, skillId, bulletId, posOffset, bulletScale, shootCnt, shootInterval,
           isRaycast, isTrack, offsetAngle)
};

/// Fires single shots, one after another.
class CreateBarrageBulletNode final
    : public PatternNode<EActionNodeType_CreateTurnBackBulletNode, CreateBarrageBulletNodeAttribute> {
    const char* ErrorName() const override { return "_createNormalScatterBullet"; }

    void OnStart(GameEntity& actor) override {
        shootCnt = 0;
        PatternNode::OnStart(actor);
    }

    // If the first shot couldn't be fired, `shootCnt` is 0 and no further shots follow.
    void OnTick(GameEntity& actor) override {
        if (shootCnt > 0 && shootCnt < attribute().shootCnt && Time::Now() >= nextShootTime) Fire(actor, &actor);
    }

    /// Fires a single shot.
    void _fireBullet(const BulletVolley& volley) override {
        const auto& record = attribute();
        const Vector3 direction = DirectionOfShot(volley);

        // This type of bullet flies through walls. To end at the wall, it must explode at its target.
        const bool endsAtWall = record.isRaycast;
        const auto wall = endsAtWall ? ObstacleAhead(volley.start, direction, volley.Range()) : std::nullopt;
        const Vector3 target = wall ? wall->point : volley.start + direction * volley.Range();
        volley.effects.CreateBullet(record.skillId, volley.LaunchTo(target, record.bulletScale),
                                    {.bulletType = PVEBulletType::Penetrate, .isTargetExplore = endsAtWall});

        ++shootCnt;
        nextShootTime = Time::Now() + record.shootInterval;
    }

    /// Returns the direction to the enemy to shoot at or, if there is none, the configured direction.
    Vector3 DirectionOfShot(const BulletVolley& volley) const {
        const GameEntity* enemy = attribute().isTrack ? _getTrackTarget(volley.actor, volley.start) : nullptr;
        return enemy ? (PositionOf(*enemy) - volley.start).Normalized()
                     : Rotated(volley.root.Forward(), attribute().offsetAngle, volley.root.Up());
    }

    /// Returns the enemy to shoot at. For an actor on the players' side, this is the enemy that the local player is
    /// aiming at; for a monster, the nearest actor on the players' side.
    static const GameEntity* _getTrackTarget(const GameEntity& actor, const Vector3& from) {
        const GameEntity* player = LocalPlayer();
        if (!player) return nullptr;
        if (!SkillNodes::IsOnPlayerSide(actor)) return NearestOfCamp(CampOf(*player), from);
        const auto* aiming = player->screenAimingComponent();
        const GameEntity* target = aiming ? aiming->pveCacheEnemyTarget.Get() : nullptr;
        return target && target->transformComponent() ? target : nullptr;
    }

    /// Returns the actor of the given camp that is nearest to `from`. Null if there is none.
    static const GameEntity* NearestOfCamp(int32_t camp, const Vector3& from) {
        const auto& camps = need(GetSceneInfo(), "scene info").m_kCampActorEntityMap;
        const auto members = camps.find(camp);
        if (members == camps.end()) return nullptr;
        const GameEntity* nearest = nullptr;
        for (const EntityRef& member : members->second) {
            if (!member || !member->transformComponent()) continue;
            if (!nearest || Distance(PositionOf(*member), from) < Distance(PositionOf(*nearest), from))
                nearest = member.Get();
        }
        return nearest;
    }

    /// Number of shots fired so far.
    int32_t shootCnt = 0;
    double nextShootTime = 0;
};

struct CreateSpikeBulletNodeAttribute : BulletPatternAttribute {
    Vector3 bulletScale = Vector3::One();
    /// Height in metres above the actor at which spikes start.
    int32_t offsetHight = 0;
    float inRadius = 0, outRadius = 0, apexHight = 0;
    FIELDS(CreateSpikeBulletNodeAttribute, skillId, bulletId, bulletScale, offsetHight, inRadius, outRadius, apexHight)
};

/// Divides a ring around the actor into one sector per bullet, and fires a spike upwards from a random point in each.
class CreateSpikeBulletNode final
    : public PatternNode<EActionNodeType_CreateReboundBulletNode, CreateSpikeBulletNodeAttribute> {
    /// Divides a ring around the actor into one sector per bullet, and fires a spike upwards from a random point in
    /// each.
    void _fireBullet(const BulletVolley& volley) override {
        const auto& record = attribute();
        const Vector3 up = volley.root.Up();
        for (int32_t i = 0; i < volley.count; ++i) {
            const float positionInSectors = static_cast<float>(i) + Random::Value();
            const float angle = 360 * positionInSectors / static_cast<float>(volley.count);
            const Vector3 start = volley.start +
                                  volley.Direction(angle) * Random::Range(record.inRadius, record.outRadius) +
                                  up * static_cast<float>(record.offsetHight);
            volley.effects.CreateBullet(record.skillId,
                                        {.row = volley.row,
                                         .ownIndex = volley.actor.Index(),
                                         .srcPos = start,
                                         .targetPos = start + up * record.apexHight,
                                         .scale = record.bulletScale},
                                        {.bulletType = PVEBulletType::Spike, .maxDis = record.apexHight});
        }
    }
};

struct CreateBounceBulletNodeAttribute : BulletPatternAttribute {
    Vector3 bulletScale = Vector3::One();
    float initAngle = 0, elevationAngle = 0, gravity = 0;
    FIELDS(CreateBounceBulletNodeAttribute, skillId, bulletId, posOffset, bulletScale, initAngle, elevationAngle,
           gravity)
};

/// Throws a ring of bullets that bounce off the ground.
class CreateBounceBulletNode final
    : public PatternNode<EActionNodeType_CreateBounceBulletNode, CreateBounceBulletNodeAttribute> {
    /// Throws a ring of bullets that bounce off the ground.
    void _fireBullet(const BulletVolley& volley) override {
        const auto& record = attribute();
        for (int32_t i = 0; i < volley.count; ++i) {
            const Vector2 launchAngles{record.elevationAngle, record.initAngle + volley.RingAngle(i)};
            // The launch angles determine the direction, so there is no target.
            volley.effects.CreateBounceBullet(record.skillId, volley.LaunchTo(/*target=*/{}, record.bulletScale),
                                              {.offsetAngle = launchAngles,
                                               .offsetY = record.posOffset.y,
                                               .root = volley.root,
                                               .gravity = record.gravity});
        }
    }
};

struct CreateSplitBulletNodeAttribute : BulletPatternAttribute {
    Vector3 bulletScale = Vector3::One();
    /// Number of times that the bullets split. For each split, the lists below contain the number, size and angle of
    /// the new bullets.
    int32_t maxSplitCnt = 0;
    std::vector<int32_t> newSplitCnt;
    std::vector<float> splitRatio, splitAngle;
    FIELDS(CreateSplitBulletNodeAttribute, skillId, bulletId, posOffset, bulletScale, maxSplitCnt, newSplitCnt,
           splitRatio, splitAngle)
};

/// Fires a fan of bullets that split into smaller ones.
class CreateSplitBulletNode final
    : public PatternNode<EActionNodeType_CreateBounceBulletNode, CreateSplitBulletNodeAttribute> {
    void _fireBullet(const BulletVolley& volley) override {
        const auto& record = attribute();
        const BulletSplit split{.splitMaxCnt = record.maxSplitCnt,
                                .newSplitCnts = record.newSplitCnt,
                                .splitAngles = record.splitAngle,
                                .splitRatios = record.splitRatio};
        const Vector3 offset = volley.start - volley.root.Position();
        CreateSplitBullet(/*from=*/volley.actor, /*owner=*/volley.actor, offset, volley.count, volley.row,
                          record.skillId, split, record.bulletScale);
    }
};

struct CreateChargeMissibleNodeAttribute : BulletPatternAttribute {
    Vector3 bulletScale = Vector3::One();
    /// The targets are on an arc at the distance `searchRange`. The arc has `orderLoopCnt` positions, which the volleys
    /// use one after another: first from one end to the other, then back, and so on.
    float searchRange = 0;
    int32_t orderLoopCnt = 0;
    float startAngle = 0, angleRange = 0;
    /// Asset path of the effect that marks the target on the ground.
    std::string alterPath;
    Vector3 alterScale = Vector3::One();
    float delayTime = 0;
    bool bUsePhysics = false;
    /// Whether the missiles belong to the actor's summoner. If so, their targets are around the summoner instead of the
    /// actor.
    bool isSummonUse = false;
    /// Not used.
    bool isRotationModel = true;
    FIELDS(CreateChargeMissibleNodeAttribute, skillId, bulletId, posOffset, bulletScale, searchRange, orderLoopCnt,
           startAngle, angleRange, alterPath, alterScale, delayTime, bUsePhysics, isSummonUse, isRotationModel)
};

/// Fires missiles that charge next to the actor for `delayTime` seconds before they fly.
class CreateChargeMissibleNode final
    : public PatternNode<EActionNodeType_CreateBounceBulletNode, CreateChargeMissibleNodeAttribute> {
    const char* ErrorName() const override { return "CreateChargeMissibleBulletNode"; }

    void OnStart(GameEntity& actor) override {
        if (!actor.transformComponent()) return Succeed();
        Fire(actor, SkillNodes::HolderOf(actor, attribute().isSummonUse));
    }

    /// Fires missiles that charge next to the actor before they fly.
    void _fireBullet(const BulletVolley& volley) override {
        const auto& record = attribute();
        const MissileCharge charge{
            .offset = record.posOffset,
            .alterPath = record.alterPath,
            .alterScale = record.alterScale,
            .delayTime = record.delayTime,
            // These missiles don't search for targets. Their skills use this parameter as a size.
            .scaleRatio = GetBlackboard().Get<float>(BBNAME_SEARCH_TARGET_RADIUS),
            .bUsePhysics = record.bUsePhysics};

        // The missiles fly towards points around their owner: the actor or, if `isSummonUse` is set, its summoner.
        const Transform* owner = RootOf(*volley.effects.GetEntity());
        const Transform& centre = owner ? *owner : volley.root;
        const SkillNodes::TargetArc arc{.startAngle = record.startAngle,
                                        .angleRange = record.angleRange,
                                        .distance = record.searchRange,
                                        .positionCount = record.orderLoopCnt};
        for (int32_t i = 0; i < volley.count; ++i) {
            // The arc contains `orderLoopCnt` points, at which the volleys are aimed in turn. If this is 0, each
            // missile flies to a random point.
            const SkillNodes::ArcTarget target = arc.TargetOfVolley(VolleysBefore(), centre);
            // Later nodes of the action can use the direction of the last missile.
            if (actionContext) actionContext->actionDirection = Rotated(centre.Forward(), target.angle, centre.Up());
            volley.effects.CreateChargeMissibleBullet(record.skillId,
                                                      volley.LaunchTo(target.position, record.bulletScale), charge);
        }
    }
};

}  // namespace

REGISTER_NODE(CreateReboundBulletNode)
REGISTER_NODE(CreateTrackBulletNode)
REGISTER_NODE(CreateTurnBackBulletNode)
REGISTER_NODE(CreateAroundBulletNode)
REGISTER_NODE(CreateNormalScatterNode)
REGISTER_NODE(CreateBarrageBulletNode)
REGISTER_NODE(CreateSpikeBulletNode)
REGISTER_NODE(CreateBounceBulletNode)
REGISTER_NODE(CreateSplitBulletNode)
REGISTER_NODE(CreateChargeMissibleNode)

}  // namespace Quillory
