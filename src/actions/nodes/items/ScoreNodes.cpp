#include "actions/nodes/base/ActionNode.h"
#include "actions/nodes/base/NodeEffects.h"
#include "actions/runner/ActionMessages.h"
#include "actions/runner/ActionRequests.h"
#include "battle/BattleHelpers.h"
#include "battle/FightGame.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/movement/TransformComponent.h"
#include "core/events/RaiseEvent.h"
#include "core/profiling/ProfilerFactory.h"
#include "core/strings/ParseNumber.h"
#include "core/strings/StringFunctions.h"
#include "engine/base/Debug.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

// The following nodes only work on the server, which keeps the scores.

struct AddCookieNodeAttribute : ActionNodeAttribute {
    int32_t num = 1;
    int32_t limitCnt = -1;
    FIELDS(AddCookieNodeAttribute, num, limitCnt)
};

class AddCookieNode final : public ServerNode<EActionNodeType_AddCookieNode, AddCookieNodeAttribute> {};

struct AddEnergyNodeAttribute : ActionNodeAttribute {
    int32_t num = 1;
    FIELDS(AddEnergyNodeAttribute, num)
};

class AddEnergyNode final : public ServerNode<EActionNodeType_AddEnergyNode, AddEnergyNodeAttribute, kClientNode> {};

struct AddTreasureBoxNodeAttribute : ActionNodeAttribute {
    ETreasureBoxType randomType = ETBT_BUFF;
    ESceneScoreType scoreType = ESceneScoreType_PickItem;
    FIELDS(AddTreasureBoxNodeAttribute, randomType, scoreType)
};

class AddTreasureBoxNode final
    : public ServerNode<EActionNodeType_AddTreasureBoxNode, AddTreasureBoxNodeAttribute, kClientNode> {};

class AddCowboyBadgeNode final
    : public ServerNode<EActionNodeType_AddCowboyBadgeNode, ActionNodeAttribute, kClientNode> {};

struct PickUpNodeAttribute : ActionNodeAttribute {
    bool isCowBoyHat = false;
    int32_t limitCnt = -1;
    FIELDS(PickUpNodeAttribute, isCowBoyHat, limitCnt)
};

class PickUpNode final : public ServerNode<EActionNodeType_PickUpNode, PickUpNodeAttribute> {};

struct ContinuePickUpNodeAttribute : ActionNodeAttribute {
    bool isCancel = false;
    FIELDS(ContinuePickUpNodeAttribute, isCancel)
};

class ContinuePickUpNode final
    : public ServerNode<EActionNodeType_ContinuePickUpNode, ContinuePickUpNodeAttribute, kClientNode> {};

struct UsePropsNodeAttribute : ActionNodeAttribute {
    TargetTypeType targetType = TTT_Self;
    int32_t buffId = 0;
    FIELDS(UsePropsNodeAttribute, targetType, buffId)
};

/// Keeps the action running for the duration of the node, but does nothing else.
class UsePropsNode final : public ActionNode<EActionNodeType_UsePropsNode, UsePropsNodeAttribute> {};

/// Stops all interruptible actions of the actor, so that it can put on the hat.
class AddCowboyHatNode final : public ActionNode<EActionNodeType_AddCowboyHatNode> {
    void OnStart(GameEntity& actor) override {
        ForceInterrupt(actor);
        Succeed();
    }
};

struct AddSprintEnergyNodeAttribute : ActionNodeAttribute {
    int32_t num = 1;
    FIELDS(AddSprintEnergyNodeAttribute, num)
};

/// Adds sprint energy on this client only. The energy can exceed its maximum.
class AddSprintEnergyNode final : public ActionNode<EActionNodeType_AddSprintEnergyNode, AddSprintEnergyNodeAttribute> {
    void OnStart(GameEntity& actor) override {
        if (auto* data = actor.actorDataComponent(); data && actor.HasComponent<LocalControlComponent>())
            data->curSprintEnergy += attribute().num;
        RaiseEvent(Quillory_ECS_UI_SprintEnergyChange);
        Succeed();
    }
};

struct RangeGetNodeAttribute : ActionNodeAttribute {
    int32_t itemID = 0;
    float range = 5;
    /// Action to request for each item.
    int32_t actionID = 0;
    FIELDS(RangeGetNodeAttribute, itemID, range, actionID)
};

/// In every tick, asks the server to give the actor all items of one type that are within range. Set `isLocalPlayer`
/// for this node, otherwise every client sends these requests.
class RangeGetNode final : public ActionNode<EActionNodeType_RangeGetNode, RangeGetNodeAttribute> {
    static constexpr const char* PROFILER_MARKER = "RangeGetNode.onExecute";

    void OnTick(GameEntity& actor) override {
        const auto profiler = ProfilerFactory::GetAndStartProfiler(PROFILER_MARKER);
        for (const GameEntity& item : GetFightGame()->world().GetEntities()) {
            // In offline battles, the server runs inside the game and replies immediately, which may destroy the actor.
            if (ActorExists() && IsInReach(actor, item)) ActionMessages::SendPickUp(attribute().actionID, actor, item);
        }
    }

    bool IsInReach(const GameEntity& actor, const GameEntity& item) const {
        const auto* data = item.actorDataComponent();
        return data && data->actorItemId == attribute().itemID && actor.transformComponent() &&
               item.transformComponent() && Distance(PositionOf(actor), PositionOf(item)) <= attribute().range;
    }
};

struct CountinueKillNodeAttribute : ActionNodeAttribute {
    /// Asset paths of the effects for the three kill streak levels.
    std::string specialPath1, specialPath2, specialPath3;
    FIELDS(CountinueKillNodeAttribute, specialPath1, specialPath2, specialPath3)
};

/// Shows an effect on the actor that depends on its kill streak.
class CountinueKillNode final : public ActionNode<EActionNodeType_CountinueKillNode, CountinueKillNodeAttribute> {
    void OnStart(GameEntity& actor) override {
        const auto* visual = actor.renderTransformComponent();
        if (!visual) return Skip();
        ReleaseEffect(effect);
        effect = SpawnEffect(EffectPath(actor), actor, PositionOf(actor));
        if (!effect) return Skip();
        if (EffectCtrl* ctrl = effect.Ctrl()) ctrl->followTransform = visual->GetRoot();
    }

    void OnTick(GameEntity&) override {
        if (!effect.Ctrl()) Succeed();
    }

    void OnStop() override { ReleaseEffect(effect); }

    const std::string& EffectPath(const GameEntity& actor) {
        if (!continuelevel) continuelevel = ReadThresholds();
        SceneInfoComponent* scene = GetSceneInfo();
        const auto* info = scene ? scene->GetActorBattleByIndex(ActorIndex(actor)) : nullptr;
        const int32_t kills = info ? info->continuousKillCount : 0;
        // The first level has no minimum, despite its threshold.
        if (kills > (*continuelevel)[2]) return attribute().specialPath3;
        return kills > (*continuelevel)[1] ? attribute().specialPath2 : attribute().specialPath1;
    }

    /// Returns the number of kills that must be exceeded for each kill streak level. If a number is missing, that level
    /// is never reached.
    static std::array<int32_t, 3> ReadThresholds() {
        constexpr int32_t kNever = std::numeric_limits<int32_t>::max();
        std::array thresholds{kNever, kNever, kNever};
        const auto* row = Tables().GetGameConfigDataByName("contcontinuous_kill_config");
        const std::vector<std::string> parts = SplitText(row ? row->valueStr : "", "|");
        if (parts.size() != thresholds.size()) Debug::LogError("continue kill Config Error");
        for (size_t i = 0; i < std::min(parts.size(), thresholds.size()); ++i)
            thresholds[i] = ParseInteger<int32_t>(parts[i]).value_or(kNever);
        return thresholds;
    }

    EffectHandle effect;
    std::optional<std::array<int32_t, 3>> continuelevel;
};

}  // namespace

REGISTER_NODE(AddCookieNode)
REGISTER_NODE(AddEnergyNode)
REGISTER_NODE(AddTreasureBoxNode)
REGISTER_NODE(AddCowboyBadgeNode)
REGISTER_NODE(PickUpNode)
REGISTER_NODE(ContinuePickUpNode)
REGISTER_NODE(UsePropsNode)
REGISTER_NODE(AddCowboyHatNode)
REGISTER_NODE(AddSprintEnergyNode)
REGISTER_NODE(RangeGetNode)
REGISTER_NODE(CountinueKillNode)

}  // namespace Quillory
