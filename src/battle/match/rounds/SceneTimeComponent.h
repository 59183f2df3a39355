#pragma once

#include <optional>
#include <vector>

#include "battle/match/Announceable.h"
#include "battle/pve/GroupTimeConfig.h"
#include "ecs/world/GameComponents.h"

namespace Quillory {

/// The clock of the battle. All times are server times in milliseconds. The logic clock of the monster mode counts from
/// the start of the round. It keeps running during pauses and boss fights, and is set back when they end. Attached to
/// the scene entity.
class SceneTimeComponent final : public IComponent, public Announceable {
public:
    bool IsInBossFight = false;
    /// Time at which the current pause started, or 0.
    int64_t PauseTimeMS = 0;
    /// Time at which the current boss appeared, not counting earlier pauses. 0 if there is no boss. When the fight
    /// ends, the logic clock is set back to this time.
    int64_t BOSSFightPauseTimeMS = 0;
    /// Total time by which the logic clock has been set back.
    int64_t TotalPauseTimeMS = 0;
    /// Maximum duration of a boss fight.
    int64_t BOSSFightTotalTimeMS = 0;
    /// The last pause state that was sent to the server. Empty if none was sent.
    std::optional<bool> lastSentPause;

    void SetData(int64_t startTime, int64_t endTime);
    int64_t GetStartTime() const { return mStartTime; }
    int64_t GetEndTime() const { return mEndTime; }

    /// Call this when the battle is paused or resumed. When it is resumed, sets the logic clock back by the duration of
    /// the pause.
    void OnPause(int64_t curServerTimeMs, bool pause);
    void OnRoundStart();

    /// Called when a boss has appeared (`bBossStatus` is true) or died. `actorId` is the boss's ID in the table
    /// ActorInfos. After the boss's death, the logic clock continues from the time at which the boss appeared.
    void OnBOSSFightStatusChange(bool bBossStatus, int32_t actorId);
    void UpdateBOSSFightPauseTime(const GameEntity& scene, int32_t actorId);

    /// Stores the waves from `resStartId` to `resEndId` that need a warning. After a reconnect, skips those that are
    /// already due.
    void InitMonsterGroupList(int32_t resStartId, int32_t resEndId, int64_t logicTimeMs, int32_t bossFightTotalTimeSec);
    /// Raises a warning for each wave that is due. Each wave is only announced once.
    void CheckGroupWarning(int64_t logicTimeMs);

private:
    /// Removes the waves that are due. Returns how many there were.
    size_t RemoveDueWaves(int64_t logicTimeMs);

    int64_t mStartTime = 0;
    int64_t mEndTime = 0;
    std::vector<GroupTimeConfig> mGroupCutSceneConfigList;
};

}  // namespace Quillory
