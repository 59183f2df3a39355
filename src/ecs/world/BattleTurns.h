#pragma once

#include <span>

#include "ecs/world/GameEntity.h"
#include "engine/base/Debug.h"

namespace Quillory {

/// Turns of a battle in which some components take part. A component adds this beside `IComponent` and overrides what
/// concerns it; nobody else needs to know its class.
class IBattleTurns {
public:
    virtual ~IBattleTurns() = default;

    /// The entity is about to be destroyed and still whole. Asked of `ActionV2Component`: its actions stop here.
    virtual void OnEntityDestroy(GameEntity&) {}
    /// The local player came back into the running battle.
    virtual void OnReconnect(GameEntity&) {}
    /// The local player hands his actor over to the machine, or takes it back. Asked of `InitialAIComponent`.
    virtual void OnAutoBattle(GameEntity&, bool) {}
    /// The battle is decided; its actors stay for the closing scene.
    virtual void OnGameOver(GameEntity&) {}
};

/// Tells these components of a turn, in this order and as far as the entity has them. One that fails stops no other.
template <class... Arguments>
void TellTurn(GameEntity& entity, std::span<const int> components,
              void (IBattleTurns::*turn)(GameEntity&, Arguments...), Arguments... arguments) {
    for (const int index : components) {
        try {
            auto* part = dynamic_cast<IBattleTurns*>(entity.GetComponent(index));
            if (part) (part->*turn)(entity, arguments...);
        } catch (const std::exception& exception) {
            Debug::LogException(exception, entity.ToString());
        }
    }
}

}  // namespace Quillory
