#include "actions/nodes/base/ActionNode.h"
#include "actions/runner/InterruptComponent.h"
#include "battle/TimeManager.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/movement/RigibodyComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/VelocityComponent.h"
#include "battle/queries/ActorQueries.h"
#include "battle/queries/RayQueries.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

struct InterruptRegistNodeAttribute : ActionNodeAttribute {
    /// Hits that interrupt the action, as bits of `EPhysicsHitType`.
    int32_t physicsHitType = 0;
    /// Whether the actor must leave the ground before touching it can interrupt the action.
    bool bMustLeaveGround = true;
    /// Whether nearby enemies are treated as obstacles.
    bool bCalPlayer = false;

    FIELDS(InterruptRegistNodeAttribute, physicsHitType, bMustLeaveGround, bCalPlayer)
};

/// While the node runs, the hits listed in `physicsHitType` interrupt the action. In the new sync mode, the simulation
/// reports when the local player hits an obstacle. In all other cases, the node checks for obstacles itself.
class InterruptRegistNode final : public ActionNode<EActionNodeType_InterruptRegistNode, InterruptRegistNodeAttribute> {
    static constexpr int32_t kObstacles =
        EPhysicsHitType_Horizontal | EPhysicsHitType_VerticalTop | EPhysicsHitType_VerticalBottom;

    void OnStart(GameEntity& actor) override {
        canInterrupt = false;
        auto* interrupts = actor.interruptComponent();
        if (!interrupts) return;
        interrupts->AddInterruptData(actionContext->actionID, actionContext->isAction, attribute().physicsHitType);
    }

    void OnTick(GameEntity& actor) override {
        if (actor.interruptComponent() && !actor.HasComponent<InputStateComponent>() && actor.transformComponent() &&
            actor.rigibodyComponent() && actor.velocityComponent()) {
            LookForObstacles(actor, *actor.interruptComponent());
        }
        const bool waitsForTakeOff =
            (attribute().physicsHitType & EPhysicsHitType_VerticalBottom) && attribute().bMustLeaveGround;
        canInterrupt |= !waitsForTakeOff || (actor.stateComponent() && !HasState(actor, State::OnGrounded));
    }

    void OnEnd(GameEntity& actor) override {
        auto* interrupts = actor.interruptComponent();
        if (interrupts && actionContext)
            interrupts->RemoveInterruptData(actionContext->actionID, actionContext->isAction);
    }

    void LookForObstacles(const GameEntity& actor, InterruptComponent& interrupts) const {
        const TransformComponent& transform = *actor.transformComponent();
        const Vector3 position = transform.GetPosition();
        const CapsuleCollider* capsule = actor.rigibodyComponent()->GetCollider();
        const float radius = capsule ? std::max(capsule->Radius() - 0.2f, 0.0f) : 0;
        const Vector3 step = actor.velocityComponent()->Velocity() * TimeManager::LogicFrameDeltaTime();
        const float reach = actor.isLocalPlayer() ? step.Length() : 1;
        const bool stuck = reach == 0 && canInterrupt;
        const auto open = [&](int32_t types) {
            return attribute().physicsHitType & types & ~interrupts.GetHitStatus();
        };

        if (open(EPhysicsHitType_Horizontal) &&
            (stuck || IsSphereCastBarrier(position + Vector3::Up() * 0.8f, radius, transform.GetForward(), reach))) {
            interrupts.AddHitStatus(EPhysicsHitType_Horizontal);
        }
        if (open(EPhysicsHitType_VerticalTop) && (stuck || IsRaycastBarrier(position, transform.GetUp(), reach))) {
            interrupts.AddHitStatus(EPhysicsHitType_VerticalTop);
        }
        if (open(EPhysicsHitType_VerticalBottom) && canInterrupt &&
            (stuck || (step.y < 0 && IsSphereCastBarrier(position, radius, transform.GetDown(), -step.y)) ||
             HasState(actor, State::OnGrounded))) {
            interrupts.AddHitStatus(EPhysicsHitType_VerticalBottom);
        }
        if (attribute().bCalPlayer && open(kObstacles) && EnemyNear(actor, position, reach)) {
            interrupts.AddHitStatus(open(kObstacles));
        }
    }

    bool canInterrupt = false;
};

}  // namespace

REGISTER_NODE(InterruptRegistNode)

}  // namespace Quillory
