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
    /// Reports the running action to the battle server, which forwards it to the other clients.
    void OnStart(GameEntity& actor) override {
        const auto profiler = ProfilerFactory::GetAndStartProfiler("BTree2:TriggerNode");
        const ActionV2Context& context = *actionContext;
        auto request = ActionMessages::NewRequest(context.actionID, actor);
        request->dataMask = attribute().dataMask;
        // `isAction` is false for skills. `isRepeat` marks restarts and additional instances of a running action.
        request->isAction = context.isAction;
        request->isRepeat = context.isRepeat;
        Pack(context, *request->actionData);

        // In the new sync mode, the server simulates the player's movement. If this action influences the movement,
        // also send its ID with the player's next move. Store the ID before sending the request: in offline battles,
        // the server runs inside the game and replies immediately, which may destroy the actor, but not this node.
        auto* nextMove = actor.inputStateComponent();
        const bool influencesMovement = context.needSimulate;
        if (nextMove && influencesMovement) nextMove->ActionTblIds.push_back(context.actionID);
        Send(std::move(request));
        Succeed();
    }

    /// Copies those parts of the context that `dataMask` selects to the message.
    void Pack(const ActionV2Context& context, PbProtocol::ActionData& data) const {
        const int32_t mask = attribute().dataMask;
        if (mask & ActionMask::Direction)
            data.dir.Make() = ActionMessages::PackRoundedDirection(context.actionDirection);
        if (mask & ActionMask::Position) data.pos.Make() = ActionMessages::PackPosition(context.actionPosition);
        if (mask & ActionMask::Targets) {
            for (const auto& target : context.targetDatas)
                data.target.Add({.index = target.index, .part = target.part});
        } else {
            // Without targets, their field can report a movement that the action has started, such as a push.
            PackMovementHint(data);
        }
        if ((mask & ActionMask::Motion) && context.motionPath.Exists()) PackMotion(context, data);
    }

    static void PackMotion(const ActionV2Context& context, PbProtocol::ActionData& data) {
        using ActionMessages::Hundredths;
        for (const Vector4& point : context.motionPath) {
            const float secondsSinceThrow = point.w;
            data.path.Add({.x = Hundredths(point.x),
                           .y = Hundredths(point.y),
                           .z = Hundredths(point.z),
                           .w = Hundredths(secondsSinceThrow)});
        }
        data.time = context.motionTime;
    }

    /// If a movement node, such as a `PushNode`, has called `StoreMovementHint`, adds its type and force to the
    /// message. They take the place of a target: the type is sent as the part, the force in hundredths as the index.
    static void PackMovementHint(PbProtocol::ActionData& data) {
        Vector2& hint = BattleValues().kLuaTmpVector24;
        const float nodeType = hint.x, force = hint.y;
        if (nodeType == 0) return;
        data.target.Add({.index = ToInt(std::floor(force * 100)), .part = ToInt(std::floor(nodeType))});
        hint = {};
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
        if (attribute().immediate) Succeed();
    }

    void OnEnd(GameEntity& actor) override {
        if (actionContext && StartsAfter(actionContext->interruptType)) StartFollowUp(actor, *actionContext);
    }

    /// Returns whether the new action starts if this action has ended for the given reason.
    bool StartsAfter(EInterruptType reason) const {
        const bool wasInterrupted = reason != EInterruptType_None;
        if (!wasInterrupted) return !attribute().bOnlyBreak;
        if (!attribute().breakTrigger) return false;
        switch (attribute().breakTriggerType) {
            case BreakTriggerType::All: return true;
            case BreakTriggerType::Physic: return reason == EInterruptType_Physic;
            case BreakTriggerType::Force: return reason == EInterruptType_Force;
        }
        return false;
    }

    void StartFollowUp(const GameEntity& actor, const ActionV2Context& context) const {
        const auto& record = attribute();
        const bool isForScene = record.bScence;
        auto* actions = isForScene ? GetSceneComponent<ActionV2Component>() : actor.actionV2Component();
        if (!actions) return;

        // Don't start the new action without the targets that it should receive. A missing position, in contrast, is
        // replaced by `PassContext`.
        const bool needsTargets = record.dataMask & ActionMask::Targets;
        if (needsTargets && !context.targetDatas.Exists()) return;

        // If the new action is already running on the actor, it restarts. On the scene entity, which all actors share,
        // another instance starts instead.
        ActionCommandV2& command = actions->Add(record.actionID);
        command.isRepeat = isForScene;
        command.isInterrupt = !isForScene;
        PassContext(actor, context, command.actionRequestData);
    }

    /// Copies those parts of the context that `dataMask` selects to the request for the next action.
    void PassContext(const GameEntity& actor, const ActionV2Context& context, ActionRequestData& request) const {
        const int32_t mask = attribute().dataMask;
        request.dataMask = mask;
        if (const auto* data = actor.actorDataComponent()) request.srcCamp = data->Camp;
        if (mask & ActionMask::Position) {
            // The position is zero if this action was started without one.
            const bool hasPosition = context.actionPosition != Vector3::Zero();
            request.actionData.position = hasPosition ? context.actionPosition : PositionOf(actor);
        }
        if (mask & ActionMask::Direction) request.actionData.direction = context.actionDirection;
        if (mask & ActionMask::Targets) request.actionData.targetDatas = context.targetDatas;
    }
};

}  // namespace

REGISTER_NODE(TriggerNode)
REGISTER_NODE(TriggerActionOnEndNode)

}  // namespace Quillory
