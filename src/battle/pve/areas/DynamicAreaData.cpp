/*
 * Runs the life of a skill's area. `Init` records the owner, camp, end time and source action, and
 * has to come first because the other steps rely on them. `DoEffect` then gives actors an action
 * and a buff that suit their relation to the owner, `IsOver` tells when the area ends, and
 * `InterruptAction` stops the source action.
 */
#include "battle/pve/areas/DynamicAreaData.h"

#include "actions/runner/ActionBehaviourTree.h"
#include "actions/runner/ActionV2Component.h"
#include "battle/ActorHelpers.h"
#include "battle/GameValues.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/TimeManager.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/combat/buffs/BuffComponent.h"
#include "battle/combat/buffs/BuffParams.h"
#include "battle/pve/PVE2Damage.h"
#include "battle/pve/skills/Upgrades.h"
#include "core/strings/ParseNumber.h"
#include "core/strings/StringFunctions.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

using namespace PbProtocol;

static void RegisterInterruptList(int32_t actionId, std::string_view list) {
    auto& lists = BattleValues().interruptAreaCreateActionIdsDic;
    if (list.empty() || lists.contains(actionId)) return;
    // Creates the entry before parsing, so even a list without a valid ID blocks later lists for
    // this action. Invalid pieces are skipped: "7|x|8" stores 7 and 8.
    auto& cancelled = lists[actionId];
    for (const std::string_view piece : SplitFields(list, '|')) {
        if (const auto id = ParseInteger<int32_t>(piece)) cancelled.insert(*id);
    }
}

// A single value applies to every level. Otherwise, the level picks the value, counting from 1:
// with 3, 5 and 8, level 2 gives 5 seconds and level 4 gives 0.
static int32_t BuffSecondsAt(const BuffInfosData& row, int32_t level) {
    const auto seconds = ValuesOf(row.buff_duration);
    if (seconds.size() == 1) return seconds.front();
    return level >= 1 && level <= std::ssize(seconds) ? seconds[level - 1] : 0;
}

void DynamicAreaData::Init(int32_t id, GameEntity* areaOwner, int64_t duration, ActionV2Context& action,
                           std::string_view interruptList) {
    areaId = id;
    owner = areaOwner;
    index = areaOwner ? areaOwner->Index() : 0;
    camp = areaOwner && areaOwner->actorDataComponent() ? areaOwner->actorDataComponent()->Camp : 0;
    destroyTime = TimeManager::GetServerTime() + duration;
    srcActionId = action.actionID;
    // When the area ends, `InterruptAction` stops the action, unless it has been restarted in the meantime.
    srcBTree = &action;
    srcRun = action.curBehaviourTree ? action.curBehaviourTree->RunNumber() : 0;

    // `triggerData` must be filled in before `Init`, because a level of 0 is replaced here.
    const bool hasLevel = triggerData.buffLevel != 0;
    if (!hasLevel) triggerData.buffLevel = 1;
    RegisterInterruptList(srcActionId, interruptList);
}

void DynamicAreaData::DoEffect(GameEntity& actor) {
    const int64_t now = TimeManager::GetServerTime();
    // A new actor gets the entry 0, so its elapsed time is the whole server time. Later, with an
    // interval of 500, an actor affected at 10000 is skipped at 10499 and affected again at 10500.
    int64_t& lastTime = triggerData.triggerTimestamp[actor.Index()];
    const auto elapsedMilliseconds = static_cast<float>(now - lastTime);
    if (interval > elapsedMilliseconds) return;
    lastTime = now;

    const auto* data = actor.actorDataComponent();
    if (!data || !actor.buffComponent()) return;
    const bool isEnemy = data->Camp != camp;
    const bool isOwner = actor.Index() == index;
    // An owner in the area's camp is neither friend nor enemy, so the area leaves it alone.
    const bool isFriend = !isEnemy && !isOwner;
    if (triggerData.effectRelationType == ERelationType_Friend && isFriend) AffectActor(actor, triggerData.buffId);
    else if (triggerData.effectRelationType == ERelationType_Enemy && isEnemy)
        AffectActor(actor, triggerData.buffId_Enemy);
}

void DynamicAreaData::AffectActor(GameEntity& actor, int32_t buffId) const {
    // The action runs as if the actor had started it. Only the buff comes from the area's owner.
    if (auto* actions = actor.actionV2Component(); actions && triggerData.actionId > 0)
        actions->Add(triggerData.actionId).actionRequestData.srcIndex = ActorIndex(actor);

    // Value of the column `buff_conflict` for buffs that an actor can't get twice from the same owner.
    constexpr int32_t kNotAgain = 2;
    const BuffInfosData* row = BuffRow(buffId);
    // `DoEffect` has already checked that the actor has this component.
    BuffComponent& buffs = *actor.buffComponent();
    const auto inflicter = static_cast<int32_t>(index);
    // The action above has already been added, so it isn't held back when the buff is refused.
    if (!row || (row->buff_conflict == kNotAgain && buffs.CheckHaveBuff(buffId, inflicter))) return;

    // The owner's upgrades can make the buff last longer.
    const int64_t baseDuration =
        int64_t{BuffSecondsAt(*row, triggerData.buffLevel)} * PVE2GamePlayConstant::MILLI_ENLARGE;
    const int64_t end =
        TimeManager::GetServerTime() + PVE2GamePlayUtils::GetPlayerBuffDurationTime(owner.Get(), baseDuration);
    buffs.AddBuff(buffId, end, inflicter, triggerData.buffLevel);
}

bool DynamicAreaData::IsOver() const {
    const bool expired = destroyTime > 0 && destroyTime < TimeManager::GetServerTime();
    // `index` outlives the owner, so an area that lost its owner still differs from one that never
    // had any.
    const bool orphaned = index != 0 && isActiveBindActorLive && PVE2GamePlayUtils::IsEntityDead(owner.Get());
    return expired || triggerData.triggerOnce || orphaned;
}

void DynamicAreaData::InterruptAction() const {
    ActionBehaviourTree* tree = srcBTree ? srcBTree->curBehaviourTree : nullptr;
    auto* actions = owner ? owner->actionV2Component() : nullptr;
    // If the area was created in run 4 and the tree is now in run 5, the new run is left alone.
    if (tree && actions && tree->RunNumber() == srcRun) actions->InterruptActionByActionBT(*tree);
}

Bounds DynamicAreaData::Box() const {
    if (eAreaType == EDynamicAreaType_Circle) return {pos, Vector3::One() * radius};
    // The second value is half the size: radius 3 and height 4 give (3, 2, 3).
    if (eAreaType == EDynamicAreaType_Cylinder) return {pos, {radius, height / 2, radius}};
    return {};
}

}  // namespace Quillory
