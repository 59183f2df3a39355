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
        // Do this even if another action has added the same state. For example, the end of a cloak makes the actor
        // visible in any case, so it must also remove `State::Invisible`.
        if (subject && subject->stateComponent()) subject->stateComponent()->RemoveState(attribute().state);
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
        const bool mustStayLocked = attribute().lockSkill && IsLockedByOtherNode(actor);
        if (!mustStayLocked) Lock(actor, !attribute().lockSkill);
    }

    /// Returns whether another running node locks the same skill, for example because two enemies have silenced the
    /// player. Only call this at the end of the node, when the node itself no longer counts as running.
    bool IsLockedByOtherNode(const GameEntity& actor) const {
        const auto locksSameSkill = [this](const TreeNode* node) {
            const auto* other = dynamic_cast<const SetSkillLockStateNode*>(node->GetTask());
            return other && other->Status() == NodeStatus::Running && other->attribute().lockSkill &&
                   other->attribute().skillSlot == attribute().skillSlot;
        };
        const auto* actions = actor.actionV2Component();
        if (!actions) return false;
        return std::ranges::any_of(actions->GetActionBTDict(), [&](const auto& action) {
            // The blackboard and the tree belong to the same object.
            const Blackboard* blackboard = action->GetBlackboard();
            auto* owner = blackboard ? blackboard->GetComponent<TreeOwner>() : nullptr;
            return owner && std::ranges::any_of(owner->Tree().GetAllNodes(), locksSameSkill);
        });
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
