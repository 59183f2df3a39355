#include "ecs/world/BattleTurns.h"

#include <set>

#include "engine/base/TypeName.h"

namespace Quillory {

namespace {

void TurnLeftOut(const IBattleTurns& component, const char* turn) {
    Debug::LogError("{0} is listed for {1} and does not take it", TypeName(typeid(component)), turn);
}

}  // namespace

void IBattleTurns::OnEntityDestroy(GameEntity&) {
    TurnLeftOut(*this, "OnEntityDestroy");
}

void IBattleTurns::OnReconnect(GameEntity&) {
    TurnLeftOut(*this, "OnReconnect");
}

void IBattleTurns::OnAutoBattle(GameEntity&, bool) {
    TurnLeftOut(*this, "OnAutoBattle");
}

void IBattleTurns::OnGameOver(GameEntity&) {
    TurnLeftOut(*this, "OnGameOver");
}

void BattleTurns::Check(const Config& world) {
    const std::span<const int> turns[] = {kEntityDestroy, kReconnect, kReconnectOfLocalPlayer, kAutoBattle, kGameOver};
    std::set<int> listed;
    for (const auto turn : turns) listed.insert(turn.begin(), turn.end());
    for (const int index : listed) {
        const auto& kind = world.components[index];
        if (!dynamic_cast<IBattleTurns*>((*kind.make)().get())) {
            Debug::LogError("{0} is listed for a turn of the battle and is no IBattleTurns", kind.name);
        }
    }
}

}  // namespace Quillory
