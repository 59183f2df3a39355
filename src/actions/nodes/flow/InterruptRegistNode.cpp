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
    static constexpr int32_t kAllDirections =
        EPhysicsHitType_Horizontal | EPhysicsHitType_VerticalTop | EPhysicsHitType_VerticalBottom;

    void OnStart(GameEntity& actor) override {
        canInterrupt = false;
        auto* interrupts = actor.interruptComponent();
        if (!interrupts) return;
        interrupts->AddInterruptData(actionContext->actionID, actionContext->isAction, attribute().physicsHitType);
    }

    /// Looks for obstacles that interrupt the action.
    void OnTick(GameEntity& actor) override {
        // If the server also simulates the player's movement, the simulation on this client reports the hits itself.
        const bool canMove = actor.transformComponent() && actor.rigibodyComponent() && actor.velocityComponent();
        if (!IsLocalPlayerSimulatedByServer(actor) && canMove && actor.interruptComponent())
            LookForObstacles(actor, *actor.interruptComponent());

        // From the next tick on, the action can also be interrupted because the actor stands on the ground or has
        // stopped. If the action ends on landing, the actor may first have to take off.
        const bool mustTakeOff =
            (attribute().physicsHitType & EPhysicsHitType_VerticalBottom) && attribute().bMustLeaveGround;
        const bool isInAir = actor.stateComponent() && !HasState(actor, State::OnGrounded);
        if (!mustTakeOff || isInAir) canInterrupt = true;
    }

    void OnEnd(GameEntity& actor) override {
        auto* interrupts = actor.interruptComponent();
        if (interrupts && actionContext)
            interrupts->RemoveInterruptData(actionContext->actionID, actionContext->isAction);
    }

    /// The actor's movement until the next step.
    struct Movement {
        Vector3 position;
        Vector3 step;
        /// How far to look for obstacles, in metres.
        float reach;
        /// Radius of the sphere that is cast to find them.
        float radius;
    };

    /// Returns where the actor will move in the next step, and how to look for obstacles on its way.
    static Movement NextMovement(const GameEntity& actor) {
        // The sphere is this much thinner than the actor's capsule.
        constexpr float kMargin = 0.2f;
        // Other clients' actors and bots look this far ahead, whatever their speed.
        constexpr float kOtherActorsReach = 1;

        const CapsuleCollider* capsule = actor.rigibodyComponent()->GetCollider();
        const Vector3 step = actor.velocityComponent()->Velocity() * TimeManager::LogicFrameDeltaTime();
        return {.position = actor.transformComponent()->GetPosition(),
                .step = step,
                .reach = actor.isLocalPlayer() ? step.Length() : kOtherActorsReach,
                .radius = capsule ? std::max(capsule->Radius() - kMargin, 0.0f) : 0};
    }

    /// Adds the hits that the actor's next movement will cause to `interrupts`. The interrupt system then stops the
    /// action.
    void LookForObstacles(const GameEntity& actor, InterruptComponent& interrupts) const {
        const Movement movement = NextMovement(actor);
        // At the start of the action, `canInterrupt` is false: the actor may still be standing on the ground.
        // After that, a local player who no longer moves counts as blocked in all directions. The `reach` of other
        // actors is never 0.
        const bool hasStopped = canInterrupt && movement.reach == 0;

        // Returns those of the given hit types that interrupt the action, but haven't occurred yet.
        const auto awaited = [&](int32_t hitTypes) {
            return attribute().physicsHitType & hitTypes & ~interrupts.GetHitStatus();
        };
        if (awaited(EPhysicsHitType_Horizontal) && (hasStopped || HitsWall(actor, movement)))
            interrupts.AddHitStatus(EPhysicsHitType_Horizontal);
        if (awaited(EPhysicsHitType_VerticalTop) && (hasStopped || HitsCeiling(actor, movement)))
            interrupts.AddHitStatus(EPhysicsHitType_VerticalTop);
        if (awaited(EPhysicsHitType_VerticalBottom) && canInterrupt && (hasStopped || HitsGround(actor, movement)))
            interrupts.AddHitStatus(EPhysicsHitType_VerticalBottom);

        // The direction of an enemy isn't checked, so it counts as an obstacle in all directions.
        if (attribute().bCalPlayer && awaited(kAllDirections) && EnemyNear(actor, movement.position, movement.reach))
            interrupts.AddHitStatus(awaited(kAllDirections));
    }

    static bool HitsWall(const GameEntity& actor, const Movement& movement) {
        constexpr float kChestHeight = 0.8f;
        const Vector3 chest = movement.position + Vector3::Up() * kChestHeight;
        return IsSphereCastBarrier(chest, movement.radius, actor.transformComponent()->GetForward(), movement.reach);
    }

    static bool HitsCeiling(const GameEntity& actor, const Movement& movement) {
        return IsRaycastBarrier(movement.position, actor.transformComponent()->GetUp(), movement.reach);
    }

    static bool HitsGround(const GameEntity& actor, const Movement& movement) {
        const float fallDistance = -movement.step.y;
        const Vector3 down = actor.transformComponent()->GetDown();
        const bool lands =
            fallDistance > 0 && IsSphereCastBarrier(movement.position, movement.radius, down, fallDistance);
        return lands || HasState(actor, State::OnGrounded);
    }

    /// Whether touching the ground or standing still can interrupt the action. False in the first tick, and until the
    /// actor has left the ground if `bMustLeaveGround` requires this.
    bool canInterrupt = false;
};

}  // namespace

REGISTER_NODE(InterruptRegistNode)

}  // namespace Quillory
