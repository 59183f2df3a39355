#pragma once

#include "battle/match/Announceable.h"
#include "ecs/world/GameComponents.h"

namespace Quillory {

/// The last round that has ended. Attached to the scene entity.
class RoundOverComponent final : public IComponent, public Announceable {
public:
    void SetData(int32_t curRoundIndex, int32_t footballIndex);
    int32_t GetCurRoundIndex() const { return mCurRoundIndex; }
    int32_t GetFootBallIndex() const { return mFootballIndex; }

private:
    int32_t mCurRoundIndex = 0;
    int32_t mFootballIndex = 0;
};

/// Ends a round of football: stops the actors and the ball, and pauses the battle until the next kick-off. Does nothing
/// in other modes.
void EndRound(const RoundOverComponent& round);

}  // namespace Quillory
