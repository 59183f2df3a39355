#include "actions/nodes/base/ActionNode.h"
#include "battle/BattleHelpers.h"
#include "battle/FightGame.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/movement/RigibodyComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/VelocityComponent.h"
#include "battle/movement/facing/ForwardComponent.h"
#include "battle/movement/sync/PhysicSyncReciveComponent.h"
#include "battle/movement/sync/PhysicSyncSendComponent.h"
#include "engine/math/Numbers.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

/// Moves the logic model, the visible model and the dead reckoning estimate, so that nothing slides to the new
/// position.
void Teleport(const GameEntity& actor, const Vector3& position) {
    TransformComponent& transform = *actor.transformComponent();
    transform.SetPosition(position);
    transform.SetLerpTime(0);
    if (auto* visual = actor.renderTransformComponent()) {
        visual->SetPosition(position);
        visual->SetRotation(transform.GetRotation());
    }
    if (auto* facing = actor.forwardComponent()) facing->TurnTo(transform.GetEulerAngles());
    if (auto* sender = actor.physicSyncSendComponent()) sender->ForgetMotion();
    auto* reckoning = actor.physicSyncReciveComponent();
    if (!reckoning || actor.HasComponent<InputStateComponent>()) return;
    reckoning->DrUtil.Clear();
    reckoning->dontLerp = true;
    reckoning->DrUtil.ResetStartPos(position, transform.GetRotation());
}

struct TransferNodeAttribute : ActionNodeAttribute {
    /// Delay in milliseconds.
    float delayTime = 0;
    /// Not used.
    bool bSetMaxHp = true;
    /// Item ID of the beacon.
    int32_t tranferItenmId = 0;
    FIELDS(TransferNodeAttribute, delayTime, bSetMaxHp, tranferItenmId)
};

/// Teleports the actor to the position that its beacon had when the node started.
class TransferNode final : public ActionNode<EActionNodeType_TransferNode, TransferNodeAttribute> {
    void OnStart(GameEntity& actor) override {
        mBeacon = FindBeacon(actor);
        transferPosition = mBeacon ? PositionOf(*mBeacon) : Vector3();
        if (mBeacon && SendsPosition(actor) && actor.HasComponent<PhysicSyncSendComponent>())
            actor.RemoveComponent<PhysicSyncSendComponent>();
    }

    void OnTick(GameEntity& actor) override {
        if (RoundHalfEven(ElapsedTime() * 1000) < attribute().delayTime) return;
        if (actor.transformComponent() && transferPosition != Vector3()) {
            Teleport(actor, transferPosition);
            actionContext->actionPosition = mBeacon ? PositionOf(*mBeacon) : transferPosition;
            if (auto* velocity = actor.velocityComponent()) velocity->SetAdd_velocity({});
            // If the actor was jumping, gravity is still off. Turn it on.
            if (auto* body = actor.rigibodyComponent(); body && SendsPosition(actor)) body->SetIsGravity(true);
        }
        End(true);
    }

    void OnEnd(GameEntity& actor) override {
        if (SendsPosition(actor) && !actor.BeDestory() && !actor.HasComponent<PhysicSyncSendComponent>())
            actor.AddComponent(IndexOf<PhysicSyncSendComponent>);
    }

    static bool SendsPosition(const GameEntity& actor) { return actor.isLocalPlayer() && !IsNewSyncMode(); }

    GameEntity* FindBeacon(const GameEntity& actor) const {
        for (GameEntity& item : GetFightGame()->world().GetEntities()) {
            const auto* data = item.actorDataComponent();
            if (item.ownIndex() == ActorIndex(actor) && data && data->actorItemId == attribute().tranferItenmId &&
                item.transformComponent()) {
                return &item;
            }
        }
        return nullptr;
    }

    EntityRef mBeacon;
    /// Position of the beacon; zero if there is none.
    Vector3 transferPosition;
};

struct TransferByPositionNodeAttribute : ActionNodeAttribute {
    /// Not used.
    float maxDistance = 10;
    FIELDS(TransferByPositionNodeAttribute, maxDistance)
};

/// Teleports the actor to `actionPosition`.
class TransferByPositionNode final
    : public ActionNode<EActionNodeType_TransferByPositionNode, TransferByPositionNodeAttribute> {
    void OnStart(GameEntity& actor) override {
        if (actor.transformComponent() && actor.renderTransformComponent() && actor.forwardComponent())
            Teleport(actor, actionContext->actionPosition);
        End(true);
    }
};

}  // namespace

REGISTER_NODE(TransferNode)
REGISTER_NODE(TransferByPositionNode)

}  // namespace Quillory
