#include "actions/nodes/base/ActionNode.h"
#include "actions/nodes/base/ConditionNode.h"
#include "actions/runner/ActionV2Component.h"
#include "battle/combat/skills/SkillComponent.h"
#include "battle/movement/input/InputComponent.h"
#include "battle/movement/input/InputStateComponent.h"
#include "battle/movement/simulation/SkillStateModifierLocator.h"
#include "engine/math/Numbers.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

struct DelayNodeAttribute : ConditionNodeAttribute {
    /// Delay in milliseconds.
    float DelayTime = 0;

    FIELDS(DelayNodeAttribute, DelayTime)
};

/// Becomes true after the delay. Each check adds one step to the elapsed time, so use this under `WaitUntil`, which
/// checks its condition in every step.
class DelayNode final : public ConditionNode<EActionNodeType_DelayNode, DelayNodeAttribute> {
    void OnEnter() override {
        ConditionNode::OnEnter();
        mWaited = 0;
    }

    bool Holds(GameEntity&) override {
        mWaited += ActionDeltaTime();
        return attribute().DelayTime < RoundHalfEven(mWaited * 1000);
    }

    float mWaited = 0;
};

/// Does nothing, but keeps the action running.
class KeepRunningNode final : public ActionNode<EActionNodeType_KeepRunningNode> {};

struct RegisterBuffInterruptNodeAttribute : ActionNodeAttribute {
    int32_t buffId = 0;

    FIELDS(RegisterBuffInterruptNodeAttribute, buffId)
};

class RegisterBuffInterruptNode final
    : public ServerNode<EActionNodeType_RegistBuffInterruptNode, RegisterBuffInterruptNodeAttribute, kClientNode> {};

enum class CancelType { Normal, skillAction };

struct CancelRunningActionNodeAttribute : ActionNodeAttribute {
    int32_t actionID = 0;
    /// If `type` is `skillAction`, the action of the current weapon's skill is stopped instead of `actionID`.
    CancelType type = CancelType::Normal;

    FIELDS(CancelRunningActionNodeAttribute, actionID, type)
};

/// Stops another action of the actor, as if it had finished normally. Actions requested later in the same step
/// continue: a player who stops firing and starts again within one step keeps firing.
class CancelRunningActionNode final
    : public ActionNode<EActionNodeType_Cancel3PRunningActionNode, CancelRunningActionNodeAttribute> {
    /// Stops all runs of the given action, as if they had finished normally.
    void OnStart(GameEntity& actor) override {
        const int32_t actionId = ActionToStop(actor);
        const ActionBehaviourTree* ownTree = actionContext->curBehaviourTree;
        if (auto* actions = actor.actionV2Component()) {
            actions->ForEachTree([&](ActionBehaviourTree& tree) {
                // All actions requested in the same step exist before the first of them is ticked. If the player has
                // restarted the action after requesting this stop, the new run must continue.
                const bool isRequestedLater = ownTree && tree.StartedLaterInSameStep(*ownTree);
                if (tree.actionContext.actionID == actionId && !isRequestedLater) tree.Stop(EInterruptType_None);
            });
        }
        Succeed();
    }

    /// Returns the ID of the action to stop; 0 if there is none.
    int32_t ActionToStop(const GameEntity& actor) const {
        if (attribute().type != CancelType::skillAction) return attribute().actionID;
        const auto* skills = actor.skillComponent();
        return skills ? skills->GetCurrentSkillActionId(ESkillSlotType_Weapon) : 0;
    }
};

struct ExitSkillSimNodeAttribute : ActionNodeAttribute {
    /// Whether to end the movement only if the action is interrupted.
    bool onlyBreak = false;

    FIELDS(ExitSkillSimNodeAttribute, onlyBreak)
};

/// Ends the local player's skill movement when the node ends. Only works in the new sync mode.
class ExitSkillSimNode final
    : public ActionNode<EActionNodeType_ExitSkillSimNode, ExitSkillSimNodeAttribute, kLocalPlayerNode> {
    void OnEnd(GameEntity& actor) override {
        if (!actionContext || !actor.inputStateComponent()) return;
        if (attribute().onlyBreak && !WasInterrupted()) return;
        SkillStateModifierLocator::ExistSkillSim(actor, actionContext->actionID, /*bClearDirType=*/true);
    }
};

struct SetActiveActionIDNodeAttribute : ActionNodeAttribute {
    bool bSetDirType = true;
    EInputDirType inputDirType{};
    ESkillActionType activeActionID = ESAT_Normal;

    FIELDS(SetActiveActionIDNodeAttribute, bSetDirType, inputDirType, activeActionID)
};

/// Sets the skill movement type of the local player's next move. If `bSetDirType` is true, also changes how joystick
/// input is interpreted. Only works in the new sync mode.
class SetActiveActionIDNode final
    : public ActionNode<EActionNodeType_SetActiveActionIDNode, SetActiveActionIDNodeAttribute> {
    void OnInit() override { isLocalPlayer = true; }

    void OnStart(GameEntity& actor) override {
        if (auto* state = actor.inputStateComponent()) {
            state->ActiveActionID = attribute().activeActionID;
            auto* input = actor.inputComponent();
            if (input && attribute().bSetDirType) input->MoveType = attribute().inputDirType;
        }
        Succeed();
    }
};

}  // namespace

REGISTER_NODE(DelayNode)
REGISTER_NODE(KeepRunningNode)
REGISTER_NODE(RegisterBuffInterruptNode)
REGISTER_NODE(CancelRunningActionNode)
REGISTER_NODE(ExitSkillSimNode)
REGISTER_NODE(SetActiveActionIDNode)

}  // namespace Quillory
