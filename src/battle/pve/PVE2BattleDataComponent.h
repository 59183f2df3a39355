#pragma once

#include <map>

#include "ecs/world/GameEntity.h"

namespace Quillory {

/// Counts the kills of each actor in the monster mode. Attached to the scene entity.
class PVE2BattleDataComponent final : public IComponent {
public:
    void AddKillCount(uint64_t killerIndex) { ++ActorContinueKillCountMap[killerIndex]; }
    int32_t GetKillCount(uint64_t index) const {
        const auto found = ActorContinueKillCountMap.find(index);
        return found == ActorContinueKillCountMap.end() ? 0 : found->second;
    }

private:
    std::map<uint64_t, int32_t> ActorContinueKillCountMap;
};

}  // namespace Quillory
