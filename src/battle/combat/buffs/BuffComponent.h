#pragma once

#include <span>
#include <vector>

#include "battle/actors/state/EntitySurvivalComponent.h"
#include "ecs/world/BattleCallbacks.h"

namespace Quillory {

/// A buff on an actor, identified by the buff's ID and its source (the actor that inflicted it).
struct BuffData {
    int32_t buffId = 0;
    /// Entity index of the actor that inflicted the buff.
    int32_t srcIndex = 0;
    /// Server times in milliseconds at which the buff was last added or extended (`startTime`), and at which it ends
    /// (`endTime`; -1 if never).
    int64_t startTime = 0, endTime = -1;
    int32_t level = 0;
    int32_t layerNum = 0;
    SurvivalState survivalState = SurvivalState::Alive;
    /// Work that the next fixed step must do: start the buff (`isNew`), restart it (`change`), or report its new end
    /// time to the HUD (`isTimeRefresh`).
    bool isNew = true, change = false, isTimeRefresh = false;
    /// Seconds between repeats of the buff's actions; 0 if they aren't repeated.
    int32_t triggerInterval = 0;
    /// Seconds since the buff's actions were last repeated.
    float lastTriggerTime = 0;
    /// Level that the buff had when it changed a property of the actor. Needed to undo the change. 0 if no property is
    /// changed.
    int32_t effectLevel = 0;
};

/// Stores the buffs of an actor. `BuffSystem` applies their effects.
class BuffComponent final : public IComponent, public IBattleCallbacks {
public:
    struct Removal {
        int32_t buffId, srcIndex;

        bool operator==(const Removal&) const = default;
    };

    /// Set after a reconnect. In the next fixed step, the actions of removed buffs are then stopped immediately,
    /// instead of through the action queue.
    bool isReconnect = false;

    /// Adds a buff, or updates the end time and level of an existing one. `inflictionIndex` is the actor that caused
    /// the buff. If the buff's table row has no parameters, logs an error instead. A buff without a row is only
    /// displayed.
    void AddBuff(int32_t buffId, int64_t endTimeStamp, int32_t inflictionIndex, int32_t level);
    /// Returns the buff with this ID and source, or null. The pointer is valid until a buff is added or deleted.
    BuffData* GetBuffData(int32_t buffId, int32_t srcIndex);
    const BuffData* GetBuffData(int32_t buffId, int32_t srcIndex) const;
    /// Returns all buffs, grouped by source. Within a group, they are in the order in which they were added.
    const std::vector<BuffData>& GetBuffList() const { return buffList; }
    bool CheckHaveBuff(int32_t buffId, int32_t index) const { return GetBuffData(buffId, index) != nullptr; }

    /// If the actor doesn't have the buff, `GetBuffLevel` and `GetBuffLayerNum` return 1, `GetBuffSrcIndex` returns 0,
    /// and the setters do nothing.
    int32_t GetBuffLevel(int32_t buffId, int32_t srcIndex) const;
    int32_t GetBuffLayerNum(int32_t buffId, int32_t srcIndex) const;
    int32_t GetBuffSrcIndex(int32_t buffId, int32_t srcIndex) const;
    void SetBuffLayerNum(int32_t buffId, int32_t srcIndex, int32_t layerNum);
    void Change(int32_t buffId, int32_t srcIndex, bool changed);
    void SetBuffSurvivalState(SurvivalState state);

    /// Queues the buff for removal in the next fixed step.
    void AddRemoveBuff(int32_t buffId, int32_t srcIndex);
    /// Queues all buffs for removal, except those that were inflicted by one of the actors in `skippedInflicters`.
    void RemoveAllBuff(std::span<const int32_t> skippedInflicters = {});
    const std::vector<Removal>& GetRemoveBuffList() const { return removeBuffList; }
    void DeleteRemoveBuff(size_t index);
    /// Deletes the buff from the list. Doesn't stop its actions.
    void DeleteBuff(int32_t buffId, int32_t srcIndex);

    /// Returns whether this buff belongs to the cowboy mode. The HUD announces such buffs when they start.
    bool IsCowBattleBuff(int32_t buffId) const;
    /// Called for the local player after a reconnect. Except in the monster mode, removes all buffs, because the server
    /// resends those that are still active.
    void Reconect();

    void OnReconnect(GameEntity& entity) override;

private:
    std::vector<BuffData> buffList;
    std::vector<Removal> removeBuffList;
};

}  // namespace Quillory
