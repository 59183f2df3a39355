#include "actions/nodes/pve/SkillNodes.h"
#include "actions/nodes/weapons/Shooting.h"
#include "battle/ActorFacts.h"
#include "battle/BattleFacts.h"
#include "battle/BattleWorld.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/match/loading/ActionPreload.h"
#include "battle/movement/TransformComponent.h"
#include "battle/pve/areas/PVE2SceneAreaComponent.h"
#include "battle/pve/skills/PVE2LocalBuffParamUtils.h"
#include "battle/pve/skills/SkillGeometry.h"
#include "battle/pve/skills/Upgrades.h"
#include "battle/queries/RayQueries.h"
#include "render/paint/SplatManager.h"

namespace Quillory {

namespace {

using namespace PbProtocol;
using namespace PVE2GamePlayUtils;

struct AreaTriggerNodeAttribute : ActionNodeAttribute {
    /// Whether this client creates the area. If false, only the server does.
    bool enableLocalArea = false;
    /// Action that the area starts on the actors inside it, and the buffs that it gives to friends (`buffID`) and
    /// enemies (`buffID_Enemy`).
    int32_t actionID = 0, buffID = 0, buffID_Enemy = 0;
    /// Duration in seconds, and size in metres. For ink, the radius is a number of grid cells. The level configs below
    /// can replace `time` and `radius`.
    float time = 0, radius = 0, height = 0;
    bool enableTimeLevelConfig = false, enableRadiusLevelConfig = false;
    std::vector<float> timeLevelConfig = std::vector<float>(5), radiusLevelConfig = std::vector<float>(5);
    ERelationType type = ERelationType_All;
    bool once = false, showServerDamageNum = false;
    EDynamicAreaType areaType = EDynamicAreaType_Circle;
    /// `bindActorPos`: whether the area follows its owner. `isActiveBindActorLive`: whether it ends when the owner
    /// dies.
    bool bindActorPos = false, isActiveBindActorLive = false;
    /// `isActionContextSrc`: whether the owner is the entity that caused the action, instead of the actor.
    /// `isUseSelfPos`: whether the centre is the actor's position, instead of `actionPosition`.
    bool isActionContextSrc = false, isUseSelfPos = false;
    /// Milliseconds between effects on the same actor. Only used if the buff has no interval of its own.
    float interval = 0;
    /// Ids of the actions whose areas this action cancels, such as "7|8".
    std::string interruptAreaCreateActionIds;
    /// Only used by the server, like all fields below.
    float delay = 0;
    EbuffAddType addType = EbuffAddType_Default;
    int32_t level = 1, passiveSkillId = 1, interruptType = 0;
    bool needInterrupt = false;
    FIELDS(AreaTriggerNodeAttribute, enableLocalArea, actionID, buffID, buffID_Enemy, time, enableTimeLevelConfig,
           timeLevelConfig, delay, radius, enableRadiusLevelConfig, radiusLevelConfig, height, type, once,
           showServerDamageNum, addType, level, passiveSkillId, areaType, bindActorPos, interruptType, needInterrupt,
           isActionContextSrc, interval, interruptAreaCreateActionIds, isUseSelfPos, isActiveBindActorLive)
};

/// Creates an area that affects the actors inside it. The area continues to exist after the node has ended. The node
/// also sets the duration of the action to the duration of the area.
class AreaTriggerNode final : public ActionNode<EActionNodeType_AreaTriggerNode, AreaTriggerNodeAttribute>,
                              public IPreloadable {
    void Preload(ActionPreload& load) const override { load.AreaTrigger(attribute().buffID_Enemy, attribute().buffID); }

    void OnInit() override {
        if (attribute().buffID_Enemy != 0 && attribute().showServerDamageNum)
            PVE2GamePlayConstant::AddServerDamageNumList(attribute().buffID_Enemy);
    }

    void OnStart(GameEntity& actor) override {
        const auto& record = attribute();
        if (!actionContext || (record.areaType == EDynamicAreaType_InkGrid && !Paint(actor))) return;
        const bool byLevel =
            record.enableTimeLevelConfig && actionContext->buffLevel <= PVE2GamePlayConstant::Get().MaxSkillLevel;
        actionContext->durationTime = RoundToInt(OfLevel(byLevel, record.timeLevelConfig, record.time) * 1000);
        auto* areas = GetSceneComponent<PVE2SceneAreaComponent>();
        if (record.enableLocalArea && areas) AddArea(actor, *areas);
        End(true);
    }

    float OfLevel(bool enabled, const std::vector<float>& levels, float fallback) const {
        const int32_t level = actionContext->buffLevel;
        return enabled && level > 0 && level <= std::ssize(levels) ? levels[level - 1] : fallback;
    }

    /// Paints the area with ink. Returns false if the scene has no ink.
    bool Paint(const GameEntity& actor) const {
        SplatManager* ink = SplatManager::Instance();
        if (!ink) return false;
        RaycastHit groundCheck;
        IsOnGrounded(actionContext->actionPosition, groundCheck);
        actionContext->groundHeight = groundCheck.point.y;
        const bool own = CampOf(actor) == GetPlayerCamp();
        ink->PaintLogicPos(AtHeight(actionContext->actionPosition, groundCheck.point.y), ToInt(attribute().radius),
                           static_cast<EInkCellState>(own ? 1 : 2));
        return true;
    }

    void AddArea(GameEntity& actor, PVE2SceneAreaComponent& areas) const {
        const auto& record = attribute();
        ActionV2Context& action = *actionContext;
        GameEntity* owner = record.isActionContextSrc ? FindEntity(action.srcIndex) : &actor;
        if (record.isUseSelfPos && actor.transformComponent()) action.actionPosition = PositionOf(actor);
        action.durationTime = GetPlayerBuffDurationTime(owner, action.durationTime);
        const float radius = OfLevel(record.enableRadiusLevelConfig, record.radiusLevelConfig, record.radius);
        const int32_t buffInterval = PVE2LocalBuffParamUtils::ParseBuffTriggerInterval(
            record.type == ERelationType_Enemy ? record.buffID_Enemy : record.buffID);

        DynamicAreaData area{.eAreaType = record.areaType,
                             .radius = GetPlayerBuffRange(owner, radius),
                             .height = record.height,
                             .pos = action.actionPosition,
                             .triggerData = {record.actionID, record.type, record.once, record.buffID,
                                             record.buffID_Enemy, action.buffLevel},
                             .interval = buffInterval != 0 ? static_cast<float>(buffInterval) : record.interval,
                             .bindActorPos = record.bindActorPos,
                             .isActiveBindActorLive = record.isActiveBindActorLive};
        area.Init(areas.GetNewId(), owner, action.durationTime, action, record.interruptAreaCreateActionIds);
        areas.AddArea(std::move(area));
    }
};

}  // namespace

REGISTER_NODE(AreaTriggerNode)

}  // namespace Quillory
