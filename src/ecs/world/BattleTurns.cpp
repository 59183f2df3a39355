/*
 * Backs the lists in BattleTurns with error messages. A listed class without the interface is
 * found by Check, and a missing override shows when its turn is told and the default function
 * runs.
 */
#include "ecs/world/BattleTurns.h"

#include <set>

#include "engine/base/TypeName.h"

namespace Quillory {

namespace {

void LogMissingOverride(const IBattleTurns& component, const char* function) {
    Debug::LogError("{0} is listed for {1}, but doesn't override it", TypeName(typeid(component)), function);
}

}  // namespace

void IBattleTurns::OnEntityDestroy(GameEntity&) {
    LogMissingOverride(*this, "OnEntityDestroy");
}

void IBattleTurns::OnReconnect(GameEntity&) {
    LogMissingOverride(*this, "OnReconnect");
}

void IBattleTurns::OnAutoBattle(GameEntity&, bool) {
    LogMissingOverride(*this, "OnAutoBattle");
}

void IBattleTurns::OnGameOver(GameEntity&) {
    LogMissingOverride(*this, "OnGameOver");
}

void BattleTurns::Check(const Config& world) {
    const std::span<const int> turns[] = {kEntityDestroy, kReconnect, kReconnectOfLocalPlayer, kAutoBattle, kGameOver};
    // Merges the lists, so that ActionV2Component, listed for two turns, is created and reported
    // at most once.
    std::set<int> listed;
    for (const auto turn : turns) listed.insert(turn.begin(), turn.end());
    for (const int index : listed) {
        // The index is used directly as a position, so this must be the configuration of the world
        // whose indices the lists contain.
        const auto& kind = world.components[index];
        if (!dynamic_cast<IBattleTurns*>((*kind.make)().get())) {
            Debug::LogError("{0} is listed for a battle event, but doesn't derive from IBattleTurns", kind.name);
        }
    }
}

}  // namespace Quillory
