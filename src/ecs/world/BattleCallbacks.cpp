/*
 * Reports mistakes in the event lists of BattleCallbacks. Check finds listed components that lack
 * the base class, while the default handlers log when an event reaches a component that doesn't
 * override its function.
 */
#include "ecs/world/BattleCallbacks.h"

#include <set>

#include "engine/base/TypeName.h"

namespace Quillory {

namespace {

// The typeid of a reference to a polymorphic object gives its actual class, so the message names
// the derived component.
void LogMissingOverride(const IBattleCallbacks& component, const char* function) {
    Debug::LogError("{0} is listed for {1}, but doesn't override it", TypeName(typeid(component)), function);
}

}  // namespace

void IBattleCallbacks::OnEntityDestroy(GameEntity&) {
    LogMissingOverride(*this, "OnEntityDestroy");
}

void IBattleCallbacks::OnReconnect(GameEntity&) {
    LogMissingOverride(*this, "OnReconnect");
}

void IBattleCallbacks::OnAutoBattle(GameEntity&, bool) {
    LogMissingOverride(*this, "OnAutoBattle");
}

void IBattleCallbacks::OnGameOver(GameEntity&) {
    LogMissingOverride(*this, "OnGameOver");
}

void BattleCallbacks::Check(const Config& world) {
    const std::span<const int> callbacks[] = {kEntityDestroy, kReconnect, kReconnectOfLocalPlayer, kAutoBattle,
                                              kGameOver};
    // A set, because components such as WeaponComponent are in several lists but need one check.
    std::set<int> listed;
    for (const auto components : callbacks) listed.insert(components.begin(), components.end());
    for (const int index : listed) {
        const auto& kind = world.components[index];
        // The table holds no type information about base classes, so an instance is made and cast.
        if (!dynamic_cast<IBattleCallbacks*>((*kind.make)().get())) {
            Debug::LogError("{0} is listed for a battle event, but doesn't derive from IBattleCallbacks", kind.name);
        }
    }
}

}  // namespace Quillory
