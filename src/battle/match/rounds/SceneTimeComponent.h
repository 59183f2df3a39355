#pragma once

#include <optional>
#include <vector>

#include "battle/match/Announced.h"
#include "battle/pve/GroupTimeConfig.h"
#include "ecs/world/GameComponents.h"

namespace Quillory {

/// The clock of the battle; on the scene entity. All times are milliseconds of the server's clock. The monster mode's
/// logic clock counts from the round's start, without the pauses and the boss fights.
class SceneTimeComponent final : public IComponent, public Announced {
public:
    bool IsInBossFight = false;
    /// Since when the player has paused, and since when a boss lives; else 0.
    int64_t PauseTimeMS = 0;
    int64_t BOSSFightPauseTimeMS = 0;
    /// All the time that is taken off the logic clock.
    int64_t TotalPauseTimeMS = 0;
    /// How long a boss fight may last.
    int64_t BOSSFightTotalTimeMS = 0;
    /// What the server was last told of the player's pauses.
    std::optional<bool> toldPause;

    void SetData(int64_t startTime, int64_t endTime);
    int64_t GetStartTime() const { return mStartTime; }
    int64_t GetEndTime() const { return mEndTime; }

    /// Pauses or resumes the clock. A resumed battle leaves out the time that it was paused.
    void OnPause(int64_t curServerTimeMs, bool pause);
    void OnRoundStart();

    /// Tells that a boss of that row has come, or gone. The logic clock then goes on from the time of his birth.
    void OnBOSSFightStatusChange(bool bBossStatus, int32_t actorId);
    void UpdateBOSSFightPauseTime(const GameEntity& scene, int32_t actorId);

    /// Adds the boss waves among these rows. After a reconnection, those that are due are not told any more.
    void InitMonsterGroupList(int32_t resStartId, int32_t resEndId, int64_t logicTimeMs, int32_t bossFightTotalTimeSec);
    /// Warns of each wave that is due, once.
    void CheckGroupWarning(int64_t logicTimeMs);

private:
    /// Removes the boss waves that are due, and gives how many there were.
    size_t RemoveDueWaves(int64_t logicTimeMs);

    int64_t mStartTime = 0;
    int64_t mEndTime = 0;
    std::vector<GroupTimeConfig> mGroupCutSceneConfigList;
};

}  // namespace Quillory
