#pragma once

#include <span>

#include "ecs/world/GameEntity.h"
#include "engine/base/Debug.h"

namespace Quillory {

/// Base class of components that receive battle events. Override the function for the event, and add the component to
/// the event's list in `BattleCallbacks`. The functions of this class only log an error.
class IBattleCallbacks {
public:
    virtual ~IBattleCallbacks() = default;

    /// Called before the entity is destroyed, while it still has all its components.
    virtual void OnEntityDestroy(GameEntity&);
    /// Called after the local player has reconnected to the running battle.
    virtual void OnReconnect(GameEntity&);
    /// Called when the local player turns auto battle on or off.
    virtual void OnAutoBattle(GameEntity&, bool);
    /// Called when the battle has been decided. The actors remain for the closing scene.
    virtual void OnGameOver(GameEntity&);
};

/// For each event, the components that receive it. They are called in the order of the list.
namespace BattleCallbacks {

inline constexpr int kEntityDestroy[] = {IndexOf<ActionV2Component>};
inline constexpr int kReconnect[] = {IndexOf<BuffComponent>, IndexOf<WeaponComponent>};
inline constexpr int kReconnectOfLocalPlayer[] = {IndexOf<ClientMoveListComponent>, IndexOf<InterruptComponent>,
                                                  IndexOf<VelocityComponent>};
inline constexpr int kAutoBattle[] = {IndexOf<InitialAIComponent>};
inline constexpr int kGameOver[] = {IndexOf<ActionV2Component>,    IndexOf<RenderTransformComponent>,
                                    IndexOf<ExoskeletonComponent>, IndexOf<AnimatorComponent>,
                                    IndexOf<WeaponComponent>,      IndexOf<InitialWeaponComponent>,
                                    IndexOf<ScreenAimingComponent>};

/// Logs an error for each listed component that doesn't derive from `IBattleCallbacks`.
void Check(const Config& world);

}  // namespace BattleCallbacks

/// Calls the function `callback` of the given components of an entity, in the given order. Skips components that the
/// entity doesn't have. If a component throws, logs the exception and continues with the next component.
template <class... Arguments>
void NotifyComponents(GameEntity& entity, std::span<const int> components,
                      void (IBattleCallbacks::*callback)(GameEntity&, Arguments...), Arguments... arguments) {
    for (const int index : components) {
        try {
            auto* part = dynamic_cast<IBattleCallbacks*>(entity.GetComponent(index));
            if (part) (part->*callback)(entity, arguments...);
        } catch (const std::exception& exception) {
            Debug::LogException(exception, entity.ToString());
        }
    }
}

}  // namespace Quillory
