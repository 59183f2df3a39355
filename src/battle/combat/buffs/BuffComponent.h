#pragma once

#include <span>
#include <vector>

#include "battle/actors/state/EntitySurvivalComponent.h"
#include "ecs/world/BattleTurns.h"

namespace Quillory {

/// A buff on an actor, named by its inflicter and its id.
struct BuffData {
    int32_t buffId = 0;
    /// The index of the inflicter.
    int32_t srcIndex = 0;
    /// When the buff was last added, and when it ends or -1 for never; milliseconds of the server's clock.
    int64_t startTime = 0, endTime = -1;
    int32_t level = 0;
    int32_t layerNum = 0;
    SurvivalState survivalState = SurvivalState::Alive;
    /// What the next step does with the buff: start it, restart it, tell its new end.
    bool isNew = true, change = false, isTimeRefresh = false;
    /// Seconds between two more starts of the buff's actions, 0 for none; and since the last one.
    int32_t triggerInterval = 0;
    float lastTriggerTime = 0;
    /// The level at which the buff scales a property right now; 0 for none.
    int32_t effectLevel = 0;
};

/// The buffs of an actor. It only keeps them: `BuffSystem` gives them their effects.
class BuffComponent final : public IComponent, public IBattleTurns {
public:
    struct Removal {
        int32_t buffId, srcIndex;

        bool operator==(const Removal&) const = default;
    };

    /// Whether the next removals stop their actions at once.
    bool isReconnect = false;

    /// Adds the buff or gives it a new end and level. One whose row has no parameters is refused, with an error line.
    void AddBuff(int32_t buffId, int64_t endTimeStamp, int32_t inflictionIndex, int32_t level);
    /// A buff by its id and inflicter; none for a missing one. Good until a buff is added or deleted.
    BuffData* GetBuffData(int32_t buffId, int32_t srcIndex);
    const BuffData* GetBuffData(int32_t buffId, int32_t srcIndex) const;
    /// All buffs: those of one inflicter together, else in the order of their coming.
    const std::vector<BuffData>& GetBuffList() const { return buffList; }
    bool CheckHaveBuff(int32_t buffId, int32_t index) const { return GetBuffData(buffId, index) != nullptr; }

    /// A missing buff has level 1, layer 1 and inflicter 0, and takes no change.
    int32_t GetBuffLevel(int32_t buffId, int32_t srcIndex) const;
    int32_t GetBuffLayerNum(int32_t buffId, int32_t srcIndex) const;
    int32_t GetBuffSrcIndex(int32_t buffId, int32_t srcIndex) const;
    void SetBuffLayerNum(int32_t buffId, int32_t srcIndex, int32_t layerNum);
    void Change(int32_t buffId, int32_t srcIndex, bool changed);
    void SetBuffSurvivalState(SurvivalState state);

    /// These two ask the next step to remove buffs.
    void AddRemoveBuff(int32_t buffId, int32_t srcIndex);
    void RemoveAllBuff(std::span<const int32_t> skippedInflicters = {});
    const std::vector<Removal>& GetRemoveBuffList() const { return removeBuffList; }
    void DeleteRemoveBuff(size_t index);
    /// Forgets the buff without ending its effects.
    void DeleteBuff(int32_t buffId, int32_t srcIndex);

    /// Whether the HUD of the cowboy mode announces the buff.
    bool IsCowBattleBuff(int32_t buffId) const;
    /// Handles a reconnection: outside the monster mode every buff goes; the server names again those that still hold.
    void Reconect();

    void OnReconnect(GameEntity& entity) override;

private:
    std::vector<BuffData> buffList;
    std::vector<Removal> removeBuffList;
};

}  // namespace Quillory
