#pragma once

#include <cstdint>
#include <utility>

namespace Quillory {

/// The scores at the start of a battle.
struct ScoreModel {
    /// The mode of the battle, a `PbProtocol::EGameModeType`.
    int32_t GameMode = 0;
    /// Number of times the local player has died.
    int32_t DeathCnt = 0;
    /// `Score1` belongs to the local player's camp, `Score2` to the other one.
    int32_t Score1 = 0, Score2 = 0;

    /// These setters return whether the value has changed.
    bool SetScore1(int32_t score) { return std::exchange(Score1, score) != score; }
    bool SetScore2(int32_t score) { return std::exchange(Score2, score) != score; }
    bool SetDeathCnt(int32_t count) { return std::exchange(DeathCnt, count) != count; }
};

}  // namespace Quillory
