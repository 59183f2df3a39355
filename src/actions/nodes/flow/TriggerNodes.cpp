#include "actions/nodes/base/ActionNode.h"
#include "actions/runner/ActionMessages.h"
#include "actions/runner/ActionV2Component.h"
#include "battle/BattleWorld.h"
#include "battle/GameValues.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/match/loading/ActionPreload.h"
#include "battle/movement/input/InputStateComponent.h"
#include "core/profiling/ProfilerFactory.h"
#include "engine/math/Numbers.h"
#include "net/Requests.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

struct TriggerNodeAttribute : ActionNodeAttribute {
    /// Parts of the action's context to send to the server, as `ActionMask` bits.
    int32_t dataMask = 0;

    FIELDS(TriggerNodeAttribute, dataMask)
};

/// Reports the running action to the battle server, which forwards it to the other clients.
class TriggerNode final : public ActionNode<EActionNodeType_TriggerNode, TriggerNodeAttribute, kLocalPlayerNode> {
    void OnStart(GameEntity& actor) override {
        const auto profiler = ProfilerFactory::GetAndStartProfiler("BTree2:TriggerNode");
        const ActionV2Context& context = *actionContext;
        auto request = ActionMessages::NewRequest(context.actionID, actor);
        request->dataMask = attribute().dataMask;
        request->isAction = context.isAction;
        request->isRepeat = context.isRepeat;
        Pack(context, *request->actionData);
        // Store the ID before sending the request. In offline battles, the server runs inside the game and replies
        // immediately, which may destroy the actor.
        auto* input = actor.inputStateComponent();
        if (input && context.needSimulate) input->ActionTblIds.push_back(context.actionID);
        Send(std::move(request));
        End(true);
    }

    void Pack(const ActionV2Context& context, PbProtocol::ActionData& data) const {
        using ActionMessages::Hundredths;
        const int32_t mask = attribute().dataMask;
        if (mask & ActionMask::Direction)
            data.dir.Make() = ActionMessages::PackRoundedDirection(context.actionDirection);
        if (mask & ActionMask::Position) data.pos.Make() = ActionMessages::PackPosition(context.actionPosition);
        if (mask & ActionMask::Targets) {
            for (const auto& target : context.targetDatas)
                data.target.Add({.index = target.index, .part = target.part});
        } else if (Vector2& hint = BattleValues().kLuaTmpVector24; hint.x != 0) {
            data.target.Add({.index = ToInt(std::floor(hint.y * 100)), .part = ToInt(std::floor(hint.x))});
            hint = {};
        }
        if ((mask & ActionMask::Motion) && context.motionPath.Exists()) {
            for (const Vector4& position : context.motionPath) {
                data.path.Add({.x = Hundredths(position.x),
                               .y = Hundredths(position.y),
                               .z = Hundredths(position.z),
                               .w = Hundredths(position.w)});
            }
            data.time = context.motionTime;
        }
    }
};

/// Kinds of interruptions. `Physic` and `Force` correspond to the interrupt types with the same names.
enum class BreakTriggerType { All, Physic, Force };

struct TriggerActionOnEndActionNodeAttribute : ActionNodeAttribute {
    int32_t actionID = 0;
    /// Whether to end the node in its first tick, so that the action `actionID` starts without delay.
    bool immediate = false;
    /// Only used by the server.
    bool bAction = false;
    /// Parts of this action's context to pass to the new action, as `ActionMask` bits. The motion path is never passed.
    int32_t dataMask = 0;
    /// Whether the new action also starts if this one is interrupted.
    bool breakTrigger = true;
    /// Whether to start the new action on the scene entity instead of the actor.
    bool bScence = false;
    /// Which interruptions start the new action.
    BreakTriggerType breakTriggerType = BreakTriggerType::All;
    /// Whether the new action only starts after an interruption, and not after a normal end.
    bool bOnlyBreak = false;

    FIELDS(TriggerActionOnEndActionNodeAttribute, actionID, immediate, bAction, dataMask, breakTrigger, bScence,
           breakTriggerType, bOnlyBreak)
};

/// Starts another action when the node ends, but only on this client.
class TriggerActionOnEndNode final
    : public ActionNode<EActionNodeType_TriggerActionOnEndNode, TriggerActionOnEndActionNodeAttribute>,
      public IPreloadable {
    void Preload(ActionPreload& load) const override { load.Action(attribute().actionID); }

    void OnTick(GameEntity&) override {
        if (attribute().immediate) End(true);
    }

    void OnEnd(GameEntity& actor) override {
        if (actionContext && StartsAfter(actionContext->interruptType)) StartFollowUp(actor, *actionContext);
    }

    bool StartsAfter(EInterruptType reason) const {
        if (reason == EInterruptType_None) return !attribute().bOnlyBreak;
        const BreakTriggerType wanted = attribute().breakTriggerType;
        return attribute().breakTrigger && (wanted == BreakTriggerType::All ||
                                            (wanted == BreakTriggerType::Physic && reason == EInterruptType_Physic) ||
                                            (wanted == BreakTriggerType::Force && reason == EInterruptType_Force));
    }

    void StartFollowUp(const GameEntity& actor, const ActionV2Context& context) const {
        const auto& record = attribute();
        auto* actions = record.bScence ? GetSceneComponent<ActionV2Component>() : actor.actionV2Component();
        if (!actions || ((record.dataMask & ActionMask::Targets) && !context.targetDatas.Exists())) return;
        ActionCommandV2& command = actions->Add(record.actionID);
        command.isRepeat = record.bScence;
        command.isInterrupt = !record.bScence;
        ActionRequestData& request = command.actionRequestData;
        request.dataMask = record.dataMask;
        if (const auto* data = actor.actorDataComponent()) request.srcCamp = data->Camp;
        if (record.dataMask & ActionMask::Position) {
            const bool named = context.actionPosition != Vector3::Zero();
            request.actionData.position = named ? context.actionPosition : PositionOf(actor);
        }
        if (record.dataMask & ActionMask::Direction) request.actionData.direction = context.actionDirection;
        if (record.dataMask & ActionMask::Targets) request.actionData.targetDatas = context.targetDatas;
    }
};

}  // namespace

REGISTER_NODE(TriggerNode)
REGISTER_NODE(TriggerActionOnEndNode)

}  // namespace Quillory
