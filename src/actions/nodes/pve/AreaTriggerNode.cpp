#include "actions/nodes/pve/SkillNodes.h"
#include "actions/nodes/weapons/Shooting.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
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
    /// Action that the area starts on the actors inside it.
    int32_t actionID = 0;
    /// Buff that the area gives to friends.
    int32_t buffID = 0;
    /// Buff that the area gives to enemies.
    int32_t buffID_Enemy = 0;
    /// Duration of the area in seconds.
    float time = 0;
    /// Size of the area in metres. If the area consists of ink, `radius` is a number of grid cells.
    float radius = 0, height = 0;
    /// Whether the area's duration and radius depend on the level of the buff. If so, `timeLevelConfig` replaces
    /// `time`, and `radiusLevelConfig` replaces `radius`. These lists have one entry for each level.
    bool enableTimeLevelConfig = false, enableRadiusLevelConfig = false;
    std::vector<float> timeLevelConfig = std::vector<float>(5), radiusLevelConfig = std::vector<float>(5);
    ERelationType type = ERelationType_All;
    bool once = false, showServerDamageNum = false;
    EDynamicAreaType areaType = EDynamicAreaType_Circle;
    /// Whether the area follows its owner.
    bool bindActorPos = false;
    /// Whether the area ends when its owner dies.
    bool isActiveBindActorLive = false;
    /// Whether the area belongs to the entity that caused the action, instead of the actor.
    bool isActionContextSrc = false;
    /// Whether the centre of the area is the actor's position, instead of `actionPosition`.
    bool isUseSelfPos = false;
    /// Milliseconds until the area affects the same actor again. Only used if the buff has no interval of its own.
    float interval = 0;
    /// IDs of the actions whose areas this action cancels, such as "7|8".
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

    /// Creates the area, and sets the duration of the action to that of the area.
    void OnStart(GameEntity& actor) override {
        const auto& record = attribute();
        if (!actionContext) return;
        // If the scene has no ink, the node does nothing, but still runs until its duration has passed.
        const bool consistsOfInk = record.areaType == EDynamicAreaType_InkGrid;
        if (consistsOfInk && !Paint(actor)) return;

        // Entries above the maximum level aren't used.
        const bool isValidLevel = actionContext->buffLevel <= PVE2GamePlayConstant::Get().MaxSkillLevel;
        const bool dependsOnLevel = record.enableTimeLevelConfig && isValidLevel;
        const float seconds = dependsOnLevel ? ValueOfLevel(record.timeLevelConfig, record.time) : record.time;
        actionContext->durationTime = RoundToInt(seconds * 1000);

        // The server also runs this node. Some areas only exist there.
        auto* areas = GetSceneComponent<PVE2SceneAreaComponent>();
        if (record.enableLocalArea && areas) AddArea(actor, *areas);
        Succeed();
    }

    /// Returns the entry for the level of the action's buff, or `fallback` if the list has no such entry.
    float ValueOfLevel(const std::vector<float>& values, float fallback) const {
        const int32_t level = actionContext->buffLevel;
        const bool hasEntry = level > 0 && level <= std::ssize(values);
        return hasEntry ? values[level - 1] : fallback;
    }

    float BaseRadius() const {
        const auto& record = attribute();
        return record.enableRadiusLevelConfig ? ValueOfLevel(record.radiusLevelConfig, record.radius) : record.radius;
    }

    /// Paints the area with ink. Returns false if the scene has no ink.
    bool Paint(const GameEntity& actor) const {
        SplatManager* ink = SplatManager::Instance();
        if (!ink) return false;
        const RaycastHit groundCheck = GroundBelow(actionContext->actionPosition);
        // Later nodes of the action use this height.
        actionContext->groundHeight = groundCheck.point.y;

        const bool isOwnCamp = CampOf(actor) == GetPlayerCamp();
        ink->PaintLogicPos(AtHeight(actionContext->actionPosition, groundCheck.point.y), ToInt(attribute().radius),
                           isOwnCamp ? Ink_Channel_1 : Ink_Channel_2);
        return true;
    }

    /// Adds the area to the scene. Also stores its position and final duration in the action's context.
    void AddArea(GameEntity& actor, PVE2SceneAreaComponent& areas) const {
        const auto& record = attribute();
        ActionV2Context& action = *actionContext;
        GameEntity* owner = record.isActionContextSrc ? FindEntity(action.srcIndex) : &actor;
        if (record.isUseSelfPos && actor.transformComponent()) action.actionPosition = PositionOf(actor);

        // The owner's upgrades can make areas last longer and reach farther.
        action.durationTime = GetPlayerBuffDurationTime(owner, action.durationTime);
        const float radius = GetPlayerBuffRange(owner, BaseRadius());

        // Friends receive the buff `buffID`, and enemies `buffID_Enemy`. If `isActiveBindActorLive` is set, the area
        // ends when its owner dies.
        DynamicAreaData area{.eAreaType = record.areaType,
                             .radius = radius,
                             .height = record.height,
                             .pos = action.actionPosition,
                             .triggerData = {.actionId = record.actionID,
                                             .effectRelationType = record.type,
                                             .triggerOnce = record.once,
                                             .buffId = record.buffID,
                                             .buffId_Enemy = record.buffID_Enemy,
                                             .buffLevel = action.buffLevel},
                             .interval = IntervalMs(),
                             .bindActorPos = record.bindActorPos,
                             .isActiveBindActorLive = record.isActiveBindActorLive};
        // The new area cancels all areas that these actions have created.
        const std::string& actionsOfCancelledAreas = record.interruptAreaCreateActionIds;
        area.Init(areas.GetNewId(), owner, action.durationTime, action, actionsOfCancelledAreas);
        areas.AddArea(std::move(area));
    }

    /// Returns the interval at which the area affects the actors in it. This is the interval of the buff that it gives
    /// to enemies or, unless it is only for enemies, to friends. The node's own interval applies if the buff has none.
    float IntervalMs() const {
        const auto& record = attribute();
        const int32_t buffId = record.type == ERelationType_Enemy ? record.buffID_Enemy : record.buffID;
        const int32_t buffInterval = PVE2LocalBuffParamUtils::ParseBuffTriggerInterval(buffId);
        return buffInterval != 0 ? static_cast<float>(buffInterval) : record.interval;
    }
};

}  // namespace

REGISTER_NODE(AreaTriggerNode)

}  // namespace Quillory
