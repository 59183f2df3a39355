#pragma once

#include "battle/match/Announceable.h"
#include "ecs/world/GameComponents.h"

namespace Quillory {

/// The waiting period before a round. Attached to the scene entity.
class RoundReadyComponent final : public IComponent, public Announceable {
public:
    void SetData(int32_t curRoundIndex, int64_t endTime);
    int32_t GetRoundIndex() const { return mCurRoundIndex; }
    /// Returns the server time in milliseconds at which the waiting period ends.
    int64_t GetEndTime() const { return mEndTime; }

private:
    int32_t mCurRoundIndex = 0;
    int64_t mEndTime = 0;
};

}  // namespace Quillory
