/*
 * Keeps the buffs of one actor and a queue of those to be removed, both identified by buff ID and
 * source. Adding, extending or removing a buff only changes this data and sets flags; the fixed
 * step acts on them later. A queued buff therefore stays in the list, and the getters still find
 * it, until `DeleteBuff` is called. After a reconnect, the local player's buffs are queued for
 * removal outside the monster mode, while those of other actors are only marked.
 */
#include "battle/combat/buffs/BuffComponent.h"

#include "battle/ActorHelpers.h"
#include "battle/TimeManager.h"
#include "battle/combat/buffs/BuffParams.h"
#include "core/managers/Manager.h"
#include "core/strings/ParseNumber.h"
#include "core/strings/StringFunctions.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/ProfileManager.h"

namespace Quillory {

namespace {

/// Adds a buff to the list, which is grouped by source: inserts the buff after the last one of the same source.
BuffData& AddToGroup(std::vector<BuffData>& buffs, int32_t buffId, int32_t srcIndex) {
    // With buffs from the sources 5, 5 and 7, a new one from 5 is inserted before the 7. A source
    // that has no buff yet starts its group at the end.
    auto position = buffs.end();
    for (auto buff = buffs.begin(); buff != buffs.end(); ++buff) {
        if (buff->srcIndex == srcIndex) position = buff + 1;
    }
    return *buffs.insert(position, BuffData{.buffId = buffId, .srcIndex = srcIndex});
}

}  // namespace

const BuffData* BuffComponent::GetBuffData(int32_t buffId, int32_t srcIndex) const {
    for (const BuffData& buff : buffList) {
        if (buff.buffId == buffId && buff.srcIndex == srcIndex) return &buff;
    }
    return nullptr;
}

BuffData* BuffComponent::GetBuffData(int32_t buffId, int32_t srcIndex) {
    // Casting the const away is allowed, because this overload is only called on a component that
    // isn't const.
    return const_cast<BuffData*>(std::as_const(*this).GetBuffData(buffId, srcIndex));
}

void BuffComponent::AddBuff(int32_t buffId, int64_t endTimeStamp, int32_t inflictionIndex, int32_t level) {
    const PbProtocol::BuffInfosData* row = BuffRow(buffId);
    // Comes before any change, so after the error the lists are as they were.
    if (row && !BuffNumbers(buffId)) return Debug::LogError("buffId:{0} buff_params is null", buffId);

    // The flags tell the next fixed step what has changed. A new buff has the flag `isNew`, and needs no others.
    BuffData* buff = GetBuffData(buffId, inflictionIndex);
    if (buff) {
        buff->isTimeRefresh = true;
        // If the buff was removed and is added again before the next step, cancel the removal and restart the buff.
        const bool wasRemoved = std::erase(removeBuffList, Removal{buffId, inflictionIndex}) > 0;
        // `std::erase` drops every matching entry, as the same buff may have been queued more than
        // once.
        if (wasRemoved) buff->change = true;
    } else {
        buff = &AddToGroup(buffList, buffId, inflictionIndex);
        // Set only when the buff is created; extending it keeps the interval. A buff without a row
        // gets 0, so nothing is repeated.
        buff->triggerInterval = row ? row->buff_trigger_interval : 0;
    }
    buff->endTime = endTimeStamp;
    buff->level = level;
    // Also ends the `Nomadic` state that `OnReconnect` gives to the buffs of other actors.
    buff->survivalState = SurvivalState::Alive;
    buff->startTime = TimeManager::GetServerTime();
}

int32_t BuffComponent::GetBuffLevel(int32_t buffId, int32_t srcIndex) const {
    const BuffData* buff = GetBuffData(buffId, srcIndex);
    return buff ? buff->level : 1;
}

int32_t BuffComponent::GetBuffLayerNum(int32_t buffId, int32_t srcIndex) const {
    const BuffData* buff = GetBuffData(buffId, srcIndex);
    return buff ? buff->layerNum : 1;
}

int32_t BuffComponent::GetBuffSrcIndex(int32_t buffId, int32_t srcIndex) const {
    // The result is either the given source or 0, so a buff whose source is 0 looks like a missing
    // one.
    return CheckHaveBuff(buffId, srcIndex) ? srcIndex : 0;
}

void BuffComponent::SetBuffLayerNum(int32_t buffId, int32_t srcIndex, int32_t layerNum) {
    if (BuffData* buff = GetBuffData(buffId, srcIndex)) buff->layerNum = layerNum;
}

void BuffComponent::Change(int32_t buffId, int32_t srcIndex, bool changed) {
    if (BuffData* buff = GetBuffData(buffId, srcIndex)) buff->change = changed;
}

void BuffComponent::SetBuffSurvivalState(SurvivalState state) {
    for (BuffData& buff : buffList) buff.survivalState = state;
}

void BuffComponent::AddRemoveBuff(int32_t buffId, int32_t srcIndex) {
    // Doesn't look for an existing entry, so two calls queue the buff twice.
    if (CheckHaveBuff(buffId, srcIndex)) removeBuffList.push_back({buffId, srcIndex});
}

void BuffComponent::RemoveAllBuff(std::span<const int32_t> skippedInflicters) {
    for (const BuffData& buff : buffList) {
        // Looping over `buffList` is possible here because `AddRemoveBuff` only appends to the
        // other list.
        if (std::ranges::count(skippedInflicters, buff.srcIndex) == 0) AddRemoveBuff(buff.buffId, buff.srcIndex);
    }
}

void BuffComponent::DeleteRemoveBuff(size_t index) {
    // Later entries move down by one. A caller that deletes while looping must look at the same
    // index again. An index past the end is ignored.
    if (index < removeBuffList.size()) removeBuffList.erase(removeBuffList.begin() + static_cast<ptrdiff_t>(index));
}

void BuffComponent::DeleteBuff(int32_t buffId, int32_t srcIndex) {
    // Leaves the removal queue alone; the entry there has to be deleted with `DeleteRemoveBuff`.
    std::erase_if(buffList, [&](const BuffData& buff) { return buff.buffId == buffId && buff.srcIndex == srcIndex; });
}

bool BuffComponent::IsCowBattleBuff(int32_t buffId) const {
    auto* tables = Manager::Get<ProfileManager>();
    if (!tables || IsPveBattle()) return false;
    const auto* ids = tables->GetGameConfigDataByName("cow_battle_buff");
    // Compares whole IDs between the commas: in "12,15", the buff 15 is found, but 1 isn't.
    return ids && std::ranges::any_of(SplitFields(ids->valueStr, ','),
                                      [&](std::string_view id) { return ParseInteger<int32_t>(id) == buffId; });
}

void BuffComponent::Reconect() {
    // This only queues the buffs. If the server resends one before the next fixed step, `AddBuff`
    // takes it out of the queue and marks it for a restart.
    if (!IsPveBattle()) RemoveAllBuff();
    isReconnect = true;
}

void BuffComponent::OnReconnect(GameEntity& entity) {
    if (entity.isLocalPlayer()) Reconect();
    else SetBuffSurvivalState(SurvivalState::Nomadic);
}

REGISTER_ENTITY_COMPONENT(BuffComponent)

}  // namespace Quillory
