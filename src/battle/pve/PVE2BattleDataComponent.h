#pragma once

#include "ecs/world/GameEntity.h"
#include <map>

namespace Quillory {

/// The numbers of a battle of the monster mode; on the scene entity.
class PVE2BattleDataComponent final : public IComponent {
public:
    /// By the killer's index.
    std::map<uint64_t, int32_t> killCounts;

    void AddKillCount(uint64_t killerIndex) { ++killCounts[killerIndex]; }
};

}  // namespace Quillory
