#include "actions/nodes/base/ActionNode.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/movement/RigibodyComponent.h"
#include "battle/movement/VelocityComponent.h"
#include "battle/movement/facing/ForwardComponent.h"
#include "battle/movement/sync/PhysicSyncSendComponent.h"
#include "core/profiling/ProfilerFactory.h"
#include "engine/base/Format.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

struct ChangeGravityNodeAttribute : ActionNodeAttribute {
    /// Factor for the actor's gravity. If negative, gravity is divided by the absolute value.
    float scale = 1;
    FIELDS(ChangeGravityNodeAttribute, scale)
};

class ChangeGravityNode final : public ActionNode<EActionNodeType_ChangeGravityNode, ChangeGravityNodeAttribute> {
    std::string Info() const override { return Format("缩放玩家重力倍率{0}", attribute().scale); }

    void OnStart(GameEntity& actor) override {
        if (auto* body = actor.rigibodyComponent()) body->ChangeGravityScale(attribute().scale);
        else Skip();
    }

    void OnEnd(GameEntity& actor) override {
        if (auto* body = actor.rigibodyComponent()) body->ChangeGravityScale(-attribute().scale);
    }
};

struct ChangeJumpForceNodeAttribute : ActionNodeAttribute {
    float multiply = 1;
    FIELDS(ChangeJumpForceNodeAttribute, multiply)
};

/// Sets the factor for the actor's jump force. This has no effect, because nothing reads the factor. When the node
/// ends, it only undoes its own change, and keeps changes made in the meantime.
class ChangeJumpForceNode final : public ActionNode<EActionNodeType_ChangeJumpForce, ChangeJumpForceNodeAttribute> {
    void OnStart(GameEntity& actor) override {
        auto* data = actor.actorDataComponent();
        if (!data) return Skip();
        offSet = attribute().multiply - data->jumpForceMultiply;
        data->jumpForceMultiply += offSet;
    }

    void OnEnd(GameEntity& actor) override {
        if (auto* data = actor.actorDataComponent()) data->jumpForceMultiply -= offSet;
    }

    float offSet = 0;
};

struct RigidbodyNodeAttribute : ActionNodeAttribute {
    bool IsGravity = true;
    /// Whether to switch gravity back when the node ends: off if `IsGravity` is true, otherwise on. After an
    /// interruption, the node always does this.
    bool IsAutoRecover = true;
    FIELDS(RigidbodyNodeAttribute, IsGravity, IsAutoRecover)
};

/// Turns the actor's gravity on or off. While gravity is off, the actor hangs in the air, and `SetIsGravity` can't turn
/// gravity on again.
class RigidbodyNode final : public ActionNode<EActionNodeType_RigidbodyNode, RigidbodyNodeAttribute> {
    /// Turns the actor's gravity on or off.
    void OnStart(GameEntity& actor) override {
        RigibodyComponent* body = BodyOf(actor);
        if (!body) return;
        body->SetIsGravity(attribute().IsGravity);
        if (attribute().IsGravity) return;

        // Stop the actor, so that it hangs in the air.
        body->SetVelocity({});
        if (auto* velocity = actor.velocityComponent()) velocity->SetAdd_velocity({});
        // Until `OnEnd` releases this lock, other code can't turn gravity on again, for example at the end of a jump.
        body->noGravityLock = true;
    }

    void OnEnd(GameEntity& actor) override {
        RigibodyComponent* body = BodyOf(actor);
        const bool mustRecover = attribute().IsAutoRecover || WasInterrupted();
        if (!body || !mustRecover) return;
        // Release the lock that `OnStart` has set.
        if (!attribute().IsGravity) body->noGravityLock = false;
        // A dead actor has no gravity until it is revived.
        const bool isAlive = actor.stateComponent() && !HasState(actor, State::Dead);
        if (isAlive) body->SetIsGravity(!attribute().IsGravity);
    }

    /// Returns the actor's component, or null if it has no rigidbody.
    static RigibodyComponent* BodyOf(const GameEntity& actor) {
        auto* body = actor.rigibodyComponent();
        return body && !body->isRigidbodyNull() ? body : nullptr;
    }
};

struct DRThresholdNodeAttribute : ActionNodeAttribute {
    float CMaxPosError = PhysicSyncSendComponent::CMaxPosError;
    float CMaxRotError = PhysicSyncSendComponent::CMaxRotError;
    float CVelocityMagThreshold = PhysicSyncSendComponent::CVelocityMagThreshold;
    float CVelocityDotThreshold = PhysicSyncSendComponent::CVelocityDotThreshold;
    bool isRecover = true;
    FIELDS(DRThresholdNodeAttribute, CMaxPosError, CMaxRotError, CVelocityMagThreshold, CVelocityDotThreshold,
           isRecover)
};

/// Sets the thresholds for dead reckoning: how far other clients' estimates may be off before this client sends an
/// update.
class DRThresholdNode final : public ActionNode<EActionNodeType_DRThresholdNode, DRThresholdNodeAttribute> {
    void OnStart(GameEntity& actor) override {
        const auto profiler = ProfilerFactory::GetAndStartProfiler("BTree2:DRThresholdNode");
        auto* sender = actor.physicSyncSendComponent();
        if (!sender) return;
        sender->Cur_CMaxPosError = attribute().CMaxPosError;
        sender->Cur_CMaxRotError = attribute().CMaxRotError;
        sender->Cur_CVelocityMagThreshold = attribute().CVelocityMagThreshold;
        sender->Cur_CVelocityDotThreshold = attribute().CVelocityDotThreshold;
    }

    void OnEnd(GameEntity& actor) override {
        if (auto* sender = actor.physicSyncSendComponent(); sender && attribute().isRecover) sender->ResetThreshold();
    }
};

struct ForwardComponentNodeAttribute : ActionNodeAttribute {
    EulerContaints eulerContaints = EulerContaints::None;
    /// Whether to lock the axes instead of unlocking them.
    bool IsAdd = false;
    bool IsAutoRecover = true;
    FIELDS(ForwardComponentNodeAttribute, eulerContaints, IsAdd, IsAutoRecover)
};

/// Locks or unlocks axes of the actor's rotation.
class ForwardComponentNode final
    : public ActionNode<EActionNodeType_ForwardComponentNode, ForwardComponentNodeAttribute> {
    void OnStart(GameEntity& actor) override {
        auto* facing = actor.forwardComponent();
        mChanged = facing && facing->HaveEulerContaints(attribute().eulerContaints) != attribute().IsAdd;
        if (mChanged) SetLocked(*facing, attribute().IsAdd);
    }

    void OnEnd(GameEntity& actor) override {
        auto* facing = actor.forwardComponent();
        if (facing && mChanged && attribute().IsAutoRecover) SetLocked(*facing, !attribute().IsAdd);
    }

    void SetLocked(ForwardComponent& facing, bool locked) const {
        const EulerContaints axes = attribute().eulerContaints;
        facing.constaints = locked ? facing.constaints | axes : facing.constaints & ~axes;
    }

    bool mChanged = false;
};

}  // namespace

REGISTER_NODE(ChangeGravityNode)
REGISTER_NODE(ChangeJumpForceNode)
REGISTER_NODE(RigidbodyNode)
REGISTER_NODE(DRThresholdNode)
REGISTER_NODE(ForwardComponentNode)

}  // namespace Quillory
