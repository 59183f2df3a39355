#include "actions/nodes/pve/SkillNodes.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/SceneHelpers.h"
#include "battle/combat/damage/DamageInfoComponent.h"
#include "battle/combat/skills/SkillComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/pve/skills/SkillGeometry.h"
#include "battle/queries/ActorQueries.h"
#include "battle/queries/Regions.h"
#include "engine/base/Format.h"
#include "engine/scene/Transform.h"

namespace Quillory {

namespace {

using namespace PbProtocol;
using namespace PVE2GamePlayUtils;

/// Returns whether hits can be reported. False outside a battle.
bool CanReportHits() {
    return GetSceneComponent<DamageInfoComponent>() != nullptr;
}

/// Returns the enemies within the radius. Returns a copy, because a hit may trigger another query, which overwrites the
/// original list.
std::vector<EntityRef> EnemiesAround(const GameEntity& actor, const Vector3& centre, float radius) {
    const auto found = OverlapSphereWithPlayer(centre, radius, CampOf(actor));
    return {found.begin(), found.end()};
}

/// Creates a blast hit. The caller still has to set its target.
DamageHit BlastOf(const GameEntity& actor, int32_t skillId, const Vector3& centre) {
    return {.sourceIndex = ActorIndex(actor),
            .part = EActorPartType_Head,
            .weaponOrSkillId = skillId,
            .damageType = EDamageType_Blast,
            .pos = centre};
}

void ReportBlast(DamageHit hit, const EntityRef& target) {
    if (!target || !target->transformComponent()) return;
    hit.targetIndex = ActorIndex(*target);
    ReportHit(hit);
}

struct BlastDamageNodeAttribute : ActionNodeAttribute {
    /// Whether the blast is at `actionPosition` instead of the actor's position.
    bool bActionContext = false;
    float innerRadius = 0, outerRadius = 0;
    /// Fraction of the damage lost between the inner and the outer radius.
    float ratio = 0;
    /// Skill to report as the cause of the damage; 0 for the skill of the actor's weapon.
    int32_t skillId = 0;
    FIELDS(BlastDamageNodeAttribute, bActionContext, innerRadius, outerRadius, ratio, skillId)
};

class BlastDamageNode final : public ActionNode<EActionNodeType_BlastDamageNode, BlastDamageNodeAttribute> {
    std::string Info() const override {
        return Format("角色冲击波类型伤害节点 内圈伤害半径{0} 外圈伤害半径{1} 外圈伤害衰减比例{2}",
                      attribute().innerRadius, attribute().outerRadius, attribute().ratio);
    }

    /// Reports a hit for each enemy in the blast.
    void OnStart(GameEntity& actor) override {
        const auto& record = attribute();
        const bool isAtActionPosition = record.bActionContext;
        const bool lacksCentre = isAtActionPosition ? !actionContext : !actor.transformComponent();
        // In this case, the node has no effect, but still runs until its duration has passed.
        if (!CanReportHits() || lacksCentre) return;

        const Vector3 centre = isAtActionPosition ? actionContext->actionPosition : PositionOf(actor);
        DamageHit hit = BlastOf(actor, SkillToReport(actor), centre);
        for (const EntityRef& target : EnemiesAround(actor, centre, record.outerRadius)) {
            const bool wasDestroyedByEarlierHit = !target;
            if (wasDestroyedByEarlierHit) continue;
            SetDamageAt(Distance(centre, PositionOf(*target)), hit);
            ReportBlast(hit, target);
        }
        Succeed();
    }

    int32_t SkillToReport(const GameEntity& actor) const {
        const int32_t skillId = attribute().skillId;
        const auto* skills = skillId == 0 ? actor.skillComponent() : nullptr;
        return skills ? skills->GetCurrentSkillId(ESkillSlotType_Weapon) : skillId;
    }

    /// Sets the hit's part and power for a target at this distance from the centre.
    void SetDamageAt(float distance, DamageHit& hit) const {
        const float metresBeyondInner = distance - attribute().innerRadius;
        const bool isInOuterZone = metresBeyondInner > 0;
        // Within the inner radius, the blast counts as a hit to the head.
        hit.part = isInOuterZone ? EActorPartType_Body : EActorPartType_Head;
        hit.powerRatio = isInOuterZone ? PowerBeyondInner(metresBeyondInner) : 1;
    }

    /// Returns the power ratio of a hit between the inner and the outer radius.
    float PowerBeyondInner(float metres) const {
        const float width = attribute().outerRadius - attribute().innerRadius;
        return std::max(1 - attribute().ratio * (width > 0 ? metres / width : 1), 0.0f);
    }
};

struct CreateCircleAOEDmgByContextNodeAttribute : ActionNodeAttribute {
    int32_t skillId = 0;
    float dmgRadius = 0;
    /// Delay in milliseconds.
    int32_t delayTime = 0;
    /// Whether the centre is the actor's initial position instead of `actionPosition`.
    bool isSelfCenter = false;
    FIELDS(CreateCircleAOEDmgByContextNodeAttribute, skillId, dmgRadius, delayTime, isSelfCenter)
};

class CreateCircleAOEDmgByContextNode final
    : public ActionNode<EActionNodeType_CreateBowlingBulletNode, CreateCircleAOEDmgByContextNodeAttribute> {
    void OnStart(GameEntity& actor) override {
        const bool isAroundActor = !actionContext || (attribute().isSelfCenter && actor.transformComponent());
        damgeCenterPos = isAroundActor ? PositionOf(actor) : actionContext->actionPosition;
    }

    /// Hits the enemies once, after the delay.
    void OnTick(GameEntity& actor) override {
        const bool isWaiting = ElapsedTime() * 1000 < static_cast<float>(attribute().delayTime);
        if (isWaiting || !CanReportHits()) return;
        const DamageHit hit = BlastOf(actor, attribute().skillId, damgeCenterPos);
        for (const EntityRef& target : EnemiesAround(actor, damgeCenterPos, attribute().dmgRadius))
            ReportBlast(hit, target);
        Succeed();
    }

    Vector3 damgeCenterPos;
};

struct CreateLineAOEDmgByContextNodeAttribute : ActionNodeAttribute {
    int32_t skillId = 0;
    /// Width, height and length of the box.
    Vector3 lineParams;
    /// Rotation of the box in degrees: x tilts it, and y turns it about the actor's up axis.
    Vector2 offsetAngle;
    Vector3 posOffset;
    bool isTriggerOnce = true;
    /// Time between hits in seconds.
    float interval = 0;
    FIELDS(CreateLineAOEDmgByContextNodeAttribute, skillId, lineParams, offsetAngle, posOffset, isTriggerOnce, interval)
};

/// Damages enemies in a box in front of the actor.
class CreateLineAOEDmgByContextNode final
    : public ActionNode<EActionNodeType_CreateBowlingBulletNode, CreateLineAOEDmgByContextNodeAttribute> {
    void OnStart(GameEntity&) override { nextCheckTime = 0; }

    void OnTick(GameEntity& actor) override {
        if (ElapsedTime() < nextCheckTime) return;
        const Transform* root = RootOf(actor);
        if (!root || !CanReportHits()) return Fail();
        nextCheckTime = ElapsedTime() + attribute().interval;

        const Vector3 origin = root->Position() + GetRealOffset(root, attribute().posOffset);
        const DamageHit hit = BlastOf(actor, attribute().skillId, origin);
        for (const EntityRef& target : EnemiesInBox(actor, *root, origin)) ReportBlast(hit, target);
        if (attribute().isTriggerOnce) Succeed();
    }

    /// Returns the enemies in the box that starts at `origin`.
    std::vector<EntityRef> EnemiesInBox(const GameEntity& actor, const Transform& root, const Vector3& origin) {
        const auto& record = attribute();

        // The axes of the box: turn the actor's axes about its up axis, then tilt them.
        const Vector3 turned = Rotated(root.Forward(), record.offsetAngle.y, root.Up());
        const Vector3 side = Cross(turned, root.Up()).Normalized();
        const Vector3 forward = Rotated(turned, record.offsetAngle.x, side);
        const Vector3 up = Rotated(root.Up(), record.offsetAngle.x, side);

        SkillNodes::GetOpponents(actor, mCandidates);
        std::vector<EntityRef> inside;
        for (GameEntity* other : mCandidates) {
            // `GetOpponents` returns all monsters or all players, even those of the actor's own camp.
            if (CampOf(*other) == CampOf(actor)) continue;
            // `lineParams` contains the width, height and length of the box. `CheckTargetInLineRegion` ignores the
            // length.
            const float length = record.lineParams.z;
            if (Distance(PositionOf(*other), origin) > length) continue;
            if (CheckTargetInLineRegion(*other, origin, forward, up, side, record.lineParams))
                inside.emplace_back(other);
        }
        return inside;
    }

    /// Time of the next hit, in seconds since the node started.
    float nextCheckTime = 0;
    /// Only used by `EnemiesInBox`, which reuses its memory.
    std::vector<GameEntity*> mCandidates;
};

}  // namespace

REGISTER_NODE(BlastDamageNode)
REGISTER_NODE(CreateCircleAOEDmgByContextNode)
REGISTER_NODE(CreateLineAOEDmgByContextNode)

}  // namespace Quillory
