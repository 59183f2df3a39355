#include "actions/nodes/base/ConditionNode.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/queries/ActorQueries.h"
#include "battle/queries/RayQueries.h"
#include "core/managers/GlobalConst.h"
#include "render/paint/SplatManager.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

struct CheckTargetDisConditionNodeAttribute : ConditionNodeAttribute {
    float distance = 0;

    FIELDS(CheckTargetDisConditionNodeAttribute, distance)
};

/// Checks whether the horizontal distance between the actor and `actionPosition` is at least `distance`.
class CheckTargetDisConditionNode final
    : public ConditionNode<EActionNodeType_CheckTargetDisConditionNode, CheckTargetDisConditionNodeAttribute> {
    bool Holds(GameEntity& actor) override {
        const Vector3 offset = actionContext->actionPosition - PositionOf(actor);
        return actor.transformComponent() && Vector2(offset.x, offset.z).Length() >= attribute().distance;
    }
};

struct QualityConditionNodeAttribute : ConditionNodeAttribute {
    /// Minimum quality level.
    QualityEnum quality{};

    FIELDS(QualityConditionNodeAttribute, quality)
};

class QualityConditionNode final
    : public ConditionNode<EActionNodeType_QualityConditionNode, QualityConditionNodeAttribute> {
    bool Holds(GameEntity&) override { return Runtime::State<GlobalConst>().CurQuality >= attribute().quality; }
};

struct StandOnInkConditionNodeAttribute : ConditionNodeAttribute {
    EInkCellState nChannel{};
    /// Whether to check the ink under the actor instead of the ink at `actionPosition`.
    bool bUseActorStatus = false;

    FIELDS(StandOnInkConditionNodeAttribute, nChannel, bUseActorStatus)
};

class StandOnInkConditionNode final
    : public ConditionNode<EActionNodeType_StandOnInkConditionNode, StandOnInkConditionNodeAttribute> {
    /// Checks the ground under the actor or at the action's position. Returns whether it is covered with the ink that
    /// `nChannel` selects: none, the local player's team's, or the enemies'.
    bool Holds(GameEntity& actor) override {
        if (attribute().bUseActorStatus) {
            const auto* data = actor.actorDataComponent();
            return data && data->currentInkChannel == attribute().nChannel;
        }
        SplatManager* ink = SplatManager::Instance();
        if (!ink) return false;
        const Vector3& position = actionContext->actionPosition;
        // The height is 0 unless an earlier node of this action has painted here.
        float height = actionContext->groundHeight;
        const bool isHeightUnknown = height == 0;
        if (isHeightUnknown) height = GroundBelow(position).point.y;
        return ink->QueryInkCellStatus({position.x, height, position.z}) == attribute().nChannel;
    }
};

struct HitWallConditionNodeAttribute : ConditionNodeAttribute {
    float maxRaycast = 1;
    /// Whether to check for a wall in front of the actor. If false, the node checks for an enemy within `radius`.
    bool wall = true;
    float radius = 1;

    FIELDS(HitWallConditionNodeAttribute, maxRaycast, wall, radius)
};

class HitWallConditionNode final
    : public ConditionNode<EActionNodeType_HitWallConditionNode, HitWallConditionNodeAttribute> {
    bool Holds(GameEntity& actor) override {
        const auto* transform = actor.transformComponent();
        if (!transform) return false;
        if (attribute().wall) {
            // The ray rises from the actor's feet at an angle of about 39 degrees.
            const Vector3 aheadAndUp = (transform->GetForward() + Vector3::Up() * 0.8f).Normalized();
            return IsRaycastBarrier(transform->GetPosition(), aheadAndUp, attribute().maxRaycast);
        }
        return EnemyNear(actor, transform->GetPosition(), attribute().radius);
    }
};

}  // namespace

REGISTER_NODE(CheckTargetDisConditionNode)
REGISTER_NODE(QualityConditionNode)
REGISTER_NODE(StandOnInkConditionNode)
REGISTER_NODE(HitWallConditionNode)

}  // namespace Quillory
