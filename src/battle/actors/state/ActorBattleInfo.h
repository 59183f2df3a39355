#pragma once

#include <cstdint>
#include <vector>

namespace Quillory {

/// An actor's statistics in the current match.
struct ActorBattleInfo {
    int32_t killCnt = 0;
    int32_t deathCnt = 0;
    int32_t hurtValue = 0;
    int32_t assistCnt = 0;
    int32_t continuousKillCount = 0;
    std::vector<int32_t> waveEnergy;
};

}  // namespace Quillory
