#pragma once

#include "battle/match/Announced.h"
#include "ecs/world/GameComponents.h"

namespace Quillory {

/// The wait ahead of a round; on the scene entity.
class RoundReadyComponent final : public IComponent, public Announced {
public:
    void SetData(int32_t curRoundIndex, int64_t endTime);
    int32_t GetRoundIndex() const { return mCurRoundIndex; }
    /// When the wait ends, in milliseconds of the server's clock.
    int64_t GetEndTime() const { return mEndTime; }

private:
    int32_t mCurRoundIndex = 0;
    int64_t mEndTime = 0;
};

}  // namespace Quillory
