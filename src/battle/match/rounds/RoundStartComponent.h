#pragma once

#include "battle/match/Announceable.h"
#include "ecs/framework/Group.h"
#include "ecs/world/GameEntity.h"

namespace Quillory {

/// The current round. Times are server times in milliseconds. Attached to the scene entity.
class RoundStartComponent final : public IComponent, public Announceable {
public:
    void SetData(int32_t curRoundIndex, int64_t startTime, int64_t endTime, int32_t footballIndex);
    int32_t GetRoundIndex() const { return mCurRoundIndex; }
    int64_t GetStartTime() const { return mStartTime; }
    int64_t GetEndTime() const { return mEndTime; }
    int32_t GetFootBallIndex() const { return mFootballIndex; }
    /// Returns the group of all players and bots. Includes their summoned copies, and drones that players steer.
    Group<GameEntity>& GetRoleGroup() const;
    /// Returns whether no football round has started yet.
    bool GetIsOnce() const { return mIsFirstRound; }
    void SetIsOnce(bool isFirst) { mIsFirstRound = isFirst; }
    /// Returns whether the round is in progress. Its start and end times are inclusive.
    bool IsInRound() const;

private:
    int32_t mCurRoundIndex = 0;
    int64_t mStartTime = 0;
    int64_t mEndTime = 0;
    int32_t mFootballIndex = 0;
    bool mIsFirstRound = true;
};

}  // namespace Quillory
