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
    /// Returns a bullet's angle in two opposite fans: the first half of the bullets flies forwards, the second half
    /// backwards.
    float MirroredAngle(float step, int32_t i) const {
        return i < count / 2 ? step * static_cast<float>(i) : step * static_cast<float>(count - i - 1) + 180;
    }
    float Range() const { return row.bullet_exist_time * row.bullet_speed; }
    BulletLaunch To(const Vector3& target, const Vector3& scale) const {
        return {row, actor.Index(), start, target, scale};
    }
};

/// Base class of nodes that fire a skill's bullets in a pattern, and remove them when the node ends. The blackboard
/// variable "BulletCount" is the number of bullets.
template <EActionNodeType Kind, class Record>
class PatternNode : public ActionNode<Kind, Record> {
protected:
    virtual void _fireBullet(const BulletVolley& volley) = 0;
    virtual const char* ErrorName() const { return "CreateReboundBulletNode"; }

    void OnStart(GameEntity& actor) override {
        if (actor.HasComponent<BuffComponent>()) Fire(actor, &actor);
    }

    void OnStop() override {
        const auto effects = std::exchange(mEffects, nullptr);
        if (effects) effects->ClearBulletList(this->attribute().skillId);
    }

    /// Fires a volley. The bullets belong to `holder`.
    void Fire(GameEntity& actor, const GameEntity* holder) {
        const Transform* root = RootOf(actor);
        const BulletInfosData* row = Shooting::BulletRow(this->attribute().bulletId);
        mEffects = holder ? holder->actorLocalSkillEffectComponent() : nullptr;
        if (!root || !row) return;
        if (!mEffects) return Debug::LogError("{0} Error actorLocalSkillEffectComponent is Null", ErrorName());
        const Vector3 start = root->Position() + GetRealOffset(root, this->attribute().posOffset);
        _fireBullet({actor, *root, *mEffects, *row, start, Count(BBNAME_BULLET_COUNT)});
    }

    int32_t Count(std::string_view name) const { return this->GetBlackboard().template Get<int>(name); }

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

/// Base class of patterns whose bullets rebound. The bullets keep flying when a passive skill starts its next cycle.
template <EActionNodeType Kind, PVEBulletType Type>
class ReboundingPatternNode : public PatternNode<Kind, CreateReboundBulletNodeAttribute> {
    using Base = PatternNode<Kind, CreateReboundBulletNodeAttribute>;

    void _fireBullet(const BulletVolley& volley) override {
        const auto& record = this->attribute();
        for (int32_t i = 0; i < volley.count; ++i) {
            const Vector3 direction =
                volley.Direction(record.initBulletAngle + volley.MirroredAngle(record.bulletAngle, i));
            const BulletLeg leg =
                GetReboudBulletForwardTargetPos(direction, volley.start, volley.root.Position(), record.airWallRadius);
            volley.effects.CreateBullet(record.skillId, volley.To(leg.targetPos, record.bulletScale),
                                        {Type, leg.nextFwd, record.airWallRadius});
        }
    }

    void OnStop() override {
        if (!this->actionContext || this->actionContext->interruptType != EInterruptType_PassiveRepeated)
            Base::OnStop();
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

class CreateTurnBackBulletNode final
    : public PatternNode<EActionNodeType_CreateTurnBackBulletNode, CreateTurnBackBulletNodeAttribute> {
    void _fireBullet(const BulletVolley& volley) override {
        const auto& record = attribute();
        if (record.bulletAngle.empty() || record.initBulletAngle.empty()) return;
        const auto turn = static_cast<size_t>(Count(BBNAME_FIRECNT));
        const float first = record.initBulletAngle[turn % record.initBulletAngle.size()];
        const float step = record.bulletAngle[turn % record.bulletAngle.size()];
        const float distance = volley.row.turnback_distance;
        const auto& size = volley.row.turnback_scale_start;
        const Vector3 scale = Vector3::One() * (size ? static_cast<float>(size->x) : 0);
        for (int32_t i = 0; i < volley.count; ++i) {
            const Vector3 direction = volley.Direction(first + volley.MirroredAngle(step, i)).Normalized();
            volley.effects.CreateBullet(record.skillId, volley.To(volley.start + direction * distance, scale),
                                        {PVEBulletType::TurnBack, {}, distance});
        }
    }
};

struct CreateAroundBulletNodeAttribute : BulletPatternAttribute {
    Vector3 bulletScale = Vector3::One();
    float aroundDistance = 0, initAngle = 0;
    FIELDS(CreateAroundBulletNodeAttribute, skillId, bulletId, posOffset, bulletScale, aroundDistance, initAngle)
};

class CreateAroundBulletNode final
    : public PatternNode<EActionNodeType_CreateAroundBulletNode, CreateAroundBulletNodeAttribute> {
    void _fireBullet(const BulletVolley& volley) override {
        const auto& record = attribute();
        for (int32_t i = 0; i < volley.count; ++i) {
            const Vector3 direction = volley.Direction(record.initAngle + volley.RingAngle(i));
            const Vector3 start = volley.start + direction * 0.05f;
            volley.effects.CreateBullet(
                record.skillId, {volley.row, volley.actor.Index(), start, start + direction, record.bulletScale},
                {PVEBulletType::Around, volley.root.Position(), record.aroundDistance});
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
            volley.effects.CreateBullet(attribute().skillId, volley.To(target, attribute().bulletScale),
                                        {PVEBulletType::Penetrate});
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

    void _fireBullet(const BulletVolley& volley) override {
        const auto& record = attribute();
        const GameEntity* enemy = record.isTrack ? _getTrackTarget(volley.actor, volley.start) : nullptr;
        const Vector3 direction = enemy ? (PositionOf(*enemy) - volley.start).Normalized()
                                        : Rotated(volley.root.Forward(), record.offsetAngle, volley.root.Up());
        const auto wall = record.isRaycast ? ObstacleAhead(volley.start, direction, volley.Range()) : std::nullopt;
        const Vector3 target = wall ? wall->point : volley.start + direction * volley.Range();
        volley.effects.CreateBullet(record.skillId, volley.To(target, record.bulletScale),
                                    {.bulletType = PVEBulletType::Penetrate, .isTargetExplore = record.isRaycast});
        ++shootCnt;
        nextShootTime = Time::Now() + record.shootInterval;
    }

    /// Returns the enemy to shoot at. For an actor on the players' side, this is the enemy that the local player is
    /// aiming at; for a monster, the nearest actor on the players' side.
    static const GameEntity* _getTrackTarget(const GameEntity& actor, const Vector3& from) {
        const GameEntity* player = LocalPlayer();
        if (!player) return nullptr;
        if (!SkillNodes::IsOnPlayerSide(actor)) return NearestOfCamp(CampOf(*player), from);
        const auto* aiming = player->screenAimingComponent();
        const GameEntity* held = aiming ? aiming->pveCacheEnemyTarget.Get() : nullptr;
        return held && held->transformComponent() ? held : nullptr;
    }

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

/// Divides a ring into sectors, and fires a spike at a random point in each.
class CreateSpikeBulletNode final
    : public PatternNode<EActionNodeType_CreateReboundBulletNode, CreateSpikeBulletNodeAttribute> {
    void _fireBullet(const BulletVolley& volley) override {
        const auto& record = attribute();
        const Vector3 up = volley.root.Up();
        for (int32_t i = 0; i < volley.count; ++i) {
            const float angle = 360 * (static_cast<float>(i) + Random::Value()) / static_cast<float>(volley.count);
            const Vector3 start = volley.start +
                                  volley.Direction(angle) * Random::Range(record.inRadius, record.outRadius) +
                                  up * static_cast<float>(record.offsetHight);
            volley.effects.CreateBullet(
                record.skillId,
                {volley.row, volley.actor.Index(), start, start + up * record.apexHight, record.bulletScale},
                {PVEBulletType::Spike, {}, record.apexHight});
        }
    }
};

struct CreateBounceBulletNodeAttribute : BulletPatternAttribute {
    Vector3 bulletScale = Vector3::One();
    float initAngle = 0, elevationAngle = 0, gravity = 0;
    FIELDS(CreateBounceBulletNodeAttribute, skillId, bulletId, posOffset, bulletScale, initAngle, elevationAngle,
           gravity)
};

class CreateBounceBulletNode final
    : public PatternNode<EActionNodeType_CreateBounceBulletNode, CreateBounceBulletNodeAttribute> {
    void _fireBullet(const BulletVolley& volley) override {
        const auto& record = attribute();
        for (int32_t i = 0; i < volley.count; ++i) {
            const Vector2 angles{record.elevationAngle, record.initAngle + volley.RingAngle(i)};
            volley.effects.CreateBounceBullet(record.skillId, volley.To({}, record.bulletScale),
                                              {angles, record.posOffset.y, volley.root, record.gravity});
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

class CreateSplitBulletNode final
    : public PatternNode<EActionNodeType_CreateBounceBulletNode, CreateSplitBulletNodeAttribute> {
    void _fireBullet(const BulletVolley& volley) override {
        const auto& record = attribute();
        const BulletSplit split{record.maxSplitCnt, 0, record.newSplitCnt, record.splitAngle, record.splitRatio};
        CreateSplitBullet(volley.actor, volley.actor, volley.start - volley.root.Position(), volley.count, volley.row,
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

class CreateChargeMissibleNode final
    : public PatternNode<EActionNodeType_CreateBounceBulletNode, CreateChargeMissibleNodeAttribute> {
    const char* ErrorName() const override { return "CreateChargeMissibleBulletNode"; }

    void OnStart(GameEntity& actor) override {
        if (!actor.transformComponent()) return End(true);
        Fire(actor, SkillNodes::HolderOf(actor, attribute().isSummonUse));
    }

    void _fireBullet(const BulletVolley& volley) override {
        const auto& record = attribute();
        const Transform* holder = RootOf(*volley.effects.GetEntity());
        const Transform& centre = holder ? *holder : volley.root;
        const MissileCharge charge{.offset = record.posOffset,
                                   .alterPath = record.alterPath,
                                   .alterScale = record.alterScale,
                                   .delayTime = record.delayTime,
                                   .scaleRatio = GetBlackboard().Get<float>(BBNAME_SEARCH_TARGET_RADIUS),
                                   .bUsePhysics = record.bUsePhysics};
        for (int32_t i = 0; i < volley.count; ++i) {
            float angle = 0;
            const Vector3 target = GetTargetPosInAroundRegion(angle, centre.Position(), centre.Forward(), centre.Up(),
                                                              record.startAngle, record.angleRange, record.searchRange,
                                                              Count(BBNAME_FIRECNT), record.orderLoopCnt, true);
            if (actionContext) actionContext->actionDirection = Rotated(centre.Forward(), angle, centre.Up());
            volley.effects.CreateChargeMissibleBullet(record.skillId, volley.To(target, record.bulletScale), charge);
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
