#include "actions/nodes/base/ActionNode.h"
#include "actions/nodes/base/NodeEffects.h"
#include "actions/nodes/motion/SkillMovement.h"
#include "actions/runner/ActionV2Component.h"
#include "assets/pools/AssetPool.h"
#include "battle/BattleHelpers.h"
#include "battle/FightGame.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/ai/AIUtilities.h"
#include "battle/ai/AgentComponent.h"
#include "battle/combat/skills/SkillComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/queries/RayQueries.h"
#include "core/events/RaiseEvent.h"
#include "engine/math/Random.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

struct SampleNavMeshNodeAttribute : ActionNodeAttribute {
    float maxDistance = 0;
    /// While the player aims: maximum distance in metres between the selected point and the point under the crosshair.
    float radius = 0;
    /// Before the player aims (see `timeDiff`): maximum distance in metres between the selected point and the line
    /// straight ahead of the actor. Despite its name, not a height.
    float height = 0;
    bool isShowTargetEffect = false;
    /// Not used.
    int32_t effectCnt = 0;
    /// For this many milliseconds after the start, the node selects the farthest possible point in front of the actor.
    /// After that, the player aims with the camera.
    float timeDiff = 0;
    /// Asset paths of the effects that mark the selected point.
    std::vector<std::string> targetEffectPaths;
    FIELDS(SampleNavMeshNodeAttribute, maxDistance, radius, height, isShowTargetEffect, effectCnt, timeDiff,
           targetEffectPaths)
};

/// Selects a point on the navigation mesh. When the node ends, it starts the weapon's skill at that point, unless the
/// node was interrupted.
class SampleNavMeshNode final : public ActionNode<EActionNodeType_SampleNavMeshNode, SampleNavMeshNodeAttribute> {
    void OnStart(GameEntity& actor) override {
        if (!actor.transformComponent()) return Skip();
        bFindPoint = false;
        if (!attribute().isShowTargetEffect) return;
        for (const std::string& path : attribute().targetEffectPaths)
            targetEffects.push_back(SpawnEffect(path, actor, PositionOf(actor)));
    }

    /// Selects the point for the skill, and marks it while the player is aiming.
    void OnTick(GameEntity& actor) override {
        // At first, the point is as far ahead of the actor as possible. If the action runs for long enough, the player
        // starts to aim, and selects the point under the crosshair.
        const bool isAiming = ElapsedTime() * 1000 >= attribute().timeDiff;
        const std::optional<Vector3> point = SelectPoint(actor, isAiming);
        bFindPoint = point.has_value();
        NavMeshPosition = point.value_or(Vector3());

        // Only show the point while the player aims.
        const Vector3 markerPosition = isAiming && point ? *point : AssetPool::OutScreenPosition;
        for (const EffectHandle& marker : targetEffects) {
            if (SceneObject* object = marker.Get()) object->GetTransform().SetPosition(markerPosition);
        }
    }

    /// Starts the skill at the selected point, unless the node was interrupted.
    void OnStop() override {
        for (EffectHandle& marker : targetEffects) ReleaseEffect(marker);
        targetEffects.clear();
        if (!entity || WasInterrupted()) return;

        if (bFindPoint) {
            StartSkill(*entity);
        } else {
            // The skill can't be used, so make its button ready again. Listeners ignore this event if it has no
            // parameters. Their default values stand for the button of the weapon's skill.
            RaiseEvent(Quillory_ECS_UI_ResetSkillBtnState, kDefaultParam);
        }
    }

    /// Returns the point under the crosshair or, if the player isn't aiming yet, the farthest point ahead. Nullopt if
    /// it isn't near the navigation mesh.
    std::optional<Vector3> SelectPoint(const GameEntity& actor, bool isAiming) const {
        const Camera* camera = Camera::Main();
        const auto* transform = actor.transformComponent();
        if (!camera || !transform) return std::nullopt;
        return isAiming ? PointUnderCrosshair(*transform, camera->GetTransform()) : PointAhead(*transform);
    }

    std::optional<Vector3> PointAhead(const TransformComponent& transform) const {
        Vector3 onMesh;
        const bool isFound = AIUtilities::SamplePostionInNavMeshMaxDistance(
            transform.GetPosition(), transform.GetForward(), attribute().maxDistance, attribute().height, onMesh);
        return isFound ? std::optional(onMesh) : std::nullopt;
    }

    std::optional<Vector3> PointUnderCrosshair(const TransformComponent& transform, const Transform& eye) const {
        const RaycastHit* hit = nullptr;
        IsTransferRaycastGround(eye.Position(), transform.GetPosition(), eye.Forward(), attribute().maxDistance, hit);
        if (!hit) return std::nullopt;
        const Vector3 aimed = hit->point;
        Vector3 onMesh;
        const bool isFound = AIUtilities::SamplePostionInNavMesh(aimed, attribute().radius, onMesh);
        return isFound ? std::optional(onMesh) : std::nullopt;
    }

    void StartSkill(const GameEntity& actor) const {
        const auto* skills = actor.skillComponent();
        const int32_t actionId = skills ? skills->GetCurrentSkillActionId(ESkillSlotType_Weapon) : 0;
        if (actionId == 0 || !actor.actionV2Component() || HasState(actor, State::Dead)) return;
        ActionRequestData& request = actor.actionV2Component()->Add(actionId).actionRequestData;
        request.dataMask |= ActionMask::Position;
        request.actionData.position = NavMeshPosition;
    }

    std::vector<EffectHandle> targetEffects;
    /// The selected point. Only valid if `bFindPoint` is true.
    Vector3 NavMeshPosition;
    /// Whether the last tick has found a point.
    bool bFindPoint = false;
};

struct ChangeAIToNavMeshNodeAttribute : ActionNodeAttribute {
    /// Whether the navigation agent only takes over when the node ends or is interrupted. If false, it takes over
    /// immediately.
    bool bEnd = false;
    FIELDS(ChangeAIToNavMeshNodeAttribute, bEnd)
};

/// Lets the navigation agent move a bot again, from the bot's current position.
class ChangeAIToNavMeshNode final
    : public ActionNode<EActionNodeType_ChangeAIToNavMeshNode, ChangeAIToNavMeshNodeAttribute> {
    void OnStart(GameEntity&) override {
        if (!attribute().bEnd) Succeed();
    }

    void OnEnd(GameEntity& actor) override {
        if (!GetFightGame()->aIModule().FindEntity(actor.Index())) return;
        if (auto* bot = actor.agentComponent(); bot && actor.transformComponent())
            bot->ChangeToNavMesh(PositionOf(actor));
    }
};

struct FindRandomPointAroundTargetNodeAttribute : ActionNodeAttribute {
    /// Direction from the centre to the point, in degrees from the forward direction.
    float initAngle = 0;
    /// Distance between the centre and the point in metres.
    float minRange = 0;
    /// If `isUseRandom` is set, the distance is between `minRange` and `randomRange`, and up to `randomAngle` is added
    /// to the angle.
    float randomRange = 0, randomAngle = 0;
    /// Whether the centre is the actor instead of the action's first target.
    bool isAroundUser = false;
    bool isUseRandom = true;
    FIELDS(FindRandomPointAroundTargetNodeAttribute, initAngle, minRange, randomRange, randomAngle, isAroundUser,
           isUseRandom)
};

/// Chooses a point near the actor or its target. Stores the point and its direction in the action's context for the
/// following nodes.
class FindRandomPointAroundTargetNode final
    : public ActionNode<EActionNodeType_CreateBowlingBulletNode, FindRandomPointAroundTargetNodeAttribute> {
    /// Chooses a point around the actor or its target, and stores it in the action's context for the following nodes.
    void OnStart(GameEntity& actor) override {
        const auto& record = attribute();
        const GameEntity* centre = record.isAroundUser ? &actor : FirstTargetOf(*actionContext);
        const auto* transform = centre ? centre->transformComponent() : nullptr;
        if (!transform) return Fail();

        float angle = record.initAngle, distance = record.minRange;
        if (record.isUseRandom) {
            // `randomAngle` is the size of the range, but `randomRange` is its upper limit.
            angle = Random::Range(record.initAngle, record.initAngle + record.randomAngle);
            distance = Random::Range(record.minRange, record.randomRange);
        }
        actionContext->actionDirection = Quaternion::AngleAxis(angle, transform->GetUp()) * transform->GetForward();
        actionContext->actionPosition = transform->GetPosition() + actionContext->actionDirection * distance;
        Succeed();
    }
};

}  // namespace

REGISTER_NODE(SampleNavMeshNode)
REGISTER_NODE(ChangeAIToNavMeshNode)
REGISTER_NODE(FindRandomPointAroundTargetNode)

}  // namespace Quillory
