#include "actions/nodes/base/ActionNode.h"
#include "actions/runner/ActionV2Component.h"
#include "actions/tree/TreeOwner.h"
#include "battle/BattleWorld.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/ai/AIContextComponent.h"
#include "battle/ai/AIUtilities.h"
#include "battle/ai/AgentComponent.h"
#include "battle/combat/skills/SkillComponent.h"
#include "battle/movement/LocalControlComponent.h"
#include "battle/movement/RigibodyComponent.h"
#include "battle/movement/VelocityComponent.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

/// Returns the actor's running nodes of the same class, except `self`.
template <class Node>
std::vector<const Node*> OtherRunningNodes(const GameEntity& actor, const Node& self) {
    std::vector<const Node*> others;
    const auto* actions = actor.actionV2Component();
    if (!actions) return others;
    for (const auto& action : actions->GetActionBTDict()) {
        // The blackboard and the tree belong to the same object.
        const Blackboard* blackboard = action->GetBlackboard();
        auto* owner = blackboard ? blackboard->GetComponent<TreeOwner>() : nullptr;
        if (!owner) continue;
        for (const TreeNode* node : owner->Tree().GetAllNodes()) {
            const auto* other = dynamic_cast<const Node*>(node->GetTask());
            if (other && other != &self && other->Status() == NodeStatus::Running) others.push_back(other);
        }
    }
    return others;
}

struct SetActorStateNodeAttribute : ActionNodeAttribute {
    State state{};
    /// Whether to change the state of the actor's owner instead. If the owner isn't the local player, the node doesn't
    /// add the state at its start, but still removes it at its end.
    bool bOwn = false;
    bool isRevert = true;

    FIELDS(SetActorStateNodeAttribute, state, bOwn, isRevert)
};

class SetActorStateNode final : public ActionNode<EActionNodeType_SetActorStateNode, SetActorStateNodeAttribute> {
    void OnStart(GameEntity& actor) override {
        const GameEntity* subject = Subject(actor);
        if (!subject || (attribute().bOwn && subject != LocalPlayer())) return;
        if (auto* states = subject->stateComponent()) states->AddState(attribute().state);
    }

    void OnEnd(GameEntity& actor) override {
        const GameEntity* subject = attribute().isRevert ? Subject(actor) : nullptr;
        if (!subject || !subject->stateComponent()) return;
        // Keep states that another action will remove, for example if the player uses two cloaks at the same time.
        auto states = static_cast<uint32_t>(attribute().state);
        for (const SetActorStateNode* other : OtherRunningNodes(*subject, *this)) {
            const auto& record = other->attribute();
            if (record.isRevert && !record.bOwn) states &= ~static_cast<uint32_t>(record.state);
        }
        subject->stateComponent()->RemoveState(static_cast<State>(states));
    }

    GameEntity* Subject(GameEntity& actor) const { return attribute().bOwn ? FindEntity(actor.ownIndex()) : &actor; }
};

struct SetSkillLockStateNodeAttribute : ActionNodeAttribute {
    bool lockSkill = true;
    bool autoRevert_lock = false;
    ESkillSlotType skillSlot = ESkillSlotType_Expendable;

    FIELDS(SetSkillLockStateNodeAttribute, lockSkill, autoRevert_lock, skillSlot)
};

class SetSkillLockStateNode final
    : public ActionNode<EActionNodeType_SetSkillLockStateNode, SetSkillLockStateNodeAttribute, kLocalPlayerNode> {
    void OnStart(GameEntity& actor) override { Lock(actor, attribute().lockSkill); }
    void OnEnd(GameEntity& actor) override {
        if (!attribute().autoRevert_lock) return;
        // If another action has also locked the skill, leave it locked until that action ends.
        const bool isLockedByOther = std::ranges::any_of(OtherRunningNodes(actor, *this), [this](const auto* other) {
            const auto& record = other->attribute();
            return record.autoRevert_lock && record.lockSkill && record.skillSlot == attribute().skillSlot;
        });
        const bool unlocks = attribute().lockSkill;
        if (!unlocks || !isLockedByOther) Lock(actor, !attribute().lockSkill);
    }

    void Lock(const GameEntity& actor, bool locked) const {
        if (auto* skills = actor.skillComponent()) skills->SetSkillLockState(locked, attribute().skillSlot);
    }
};

struct SetAIActionStateNodeAttribute : ActionNodeAttribute {
    AIActionState state{};
    /// Whether to switch `state` back when the node ends: off if `isEnable` is true, otherwise on.
    bool isRevert = false;
    bool isEnable = false;

    FIELDS(SetAIActionStateNodeAttribute, state, isRevert, isEnable)
};

class SetAIActionStateNode final
    : public ActionNode<EActionNodeType_SetAIActionStateNode, SetAIActionStateNodeAttribute> {
    void OnStart(GameEntity& actor) override { Switch(actor, attribute().isEnable); }
    void OnEnd(GameEntity& actor) override {
        if (attribute().isRevert) Switch(actor, !attribute().isEnable);
    }

    void Switch(const GameEntity& actor, bool on) const {
        AIContextComponent* context = actor.isAI() ? AIContextOf(actor) : nullptr;
        if (!context) return;
        if (on) context->SetActionState(attribute().state);
        else context->DisableActionState(attribute().state);
    }
};

struct DisableAILogicNodeAttribute : ActionNodeAttribute {
    bool isDisableAILogic = true;
    bool isRevert = true;

    FIELDS(DisableAILogicNodeAttribute, isDisableAILogic, isRevert)
};

/// Takes a bot off the navigation mesh. When the node ends, the bot returns to the nearest point of the mesh.
class DisableAILogicNode final : public ActionNode<EActionNodeType_DisableAILogicNode, DisableAILogicNodeAttribute> {
    void OnStart(GameEntity& actor) override {
        auto* bot = actor.agentComponent();
        if (!bot || !actor.isAI() || !attribute().isDisableAILogic) return;
        SetAIEnabled(actor, *bot, false);
        bot->isOnNavMesh = false;
    }

    /// Enables the bot's AI again, and puts the bot on the nearest point of the navigation mesh.
    void OnEnd(GameEntity& actor) override {
        auto* bot = actor.agentComponent();
        if (!bot || !attribute().isRevert) return;
        SetAIEnabled(actor, *bot, true);
        if (!bot->agent) return;

        // If there is no navigation mesh within this distance in metres, `onMesh` is the bot's current position.
        constexpr float kMaxDistance = 3;
        Vector3 onMesh;
        AIUtilities::SamplePostionInNavMesh(PositionOf(actor), kMaxDistance, onMesh);
        bot->agent->Warp(onMesh);
    }

    static void SetAIEnabled(const GameEntity& actor, AgentComponent& bot, bool enabled) {
        bot.isDisableAILogic = !enabled;
        if (!bot.agent) return;
        // Leave `isStopped` unchanged while the bot is descending at the start of a battle royale.
        const bool isDescending = HasState(actor, State::BattleRoyaleLand);
        if (actor.stateComponent() && !isDescending) bot.agent->isStopped = !enabled;
        bot.agent->updatePosition = enabled;
    }
};

struct LocalControllerNodeAttribute : ActionNodeAttribute {
    /// If true, the actor may move while the node runs, but not after the node has ended. If false, it's the other way
    /// round.
    bool bMoveable = false;

    FIELDS(LocalControllerNodeAttribute, bMoveable)
};

/// Stops an actor controlled by this client, and sets whether it may move.
class LocalControllerNode final : public ActionNode<EActionNodeType_LocalControllerNode, LocalControllerNodeAttribute> {
    void OnStart(GameEntity& actor) override {
        auto* control = actor.localControlComponent();
        if (!control) return Skip();
        control->Moveable = attribute().bMoveable;
        if (auto* body = actor.rigibodyComponent()) body->SetVelocity({});
        if (auto* velocity = actor.velocityComponent()) velocity->SetAdd_velocity({});
    }

    void OnEnd(GameEntity& actor) override {
        if (auto* control = actor.localControlComponent()) control->Moveable = !attribute().bMoveable;
    }
};

}  // namespace

REGISTER_NODE(SetActorStateNode)
REGISTER_NODE(SetSkillLockStateNode)
REGISTER_NODE(SetAIActionStateNode)
REGISTER_NODE(DisableAILogicNode)
REGISTER_NODE(LocalControllerNode)

}  // namespace Quillory
