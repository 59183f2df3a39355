#pragma once

#include <span>

#include "ecs/world/GameEntity.h"
#include "engine/base/Debug.h"

namespace Quillory {

/// Turns of a battle in which some components take part. One that `BattleTurns` lists adds this beside `IComponent` and
/// overrides the turns that list it; a turn that it leaves out is an error line.
class IBattleTurns {
public:
    virtual ~IBattleTurns() = default;

    /// The entity is about to be destroyed and still whole.
    virtual void OnEntityDestroy(GameEntity&);
    /// The local player came back into the running battle.
    virtual void OnReconnect(GameEntity&);
    /// The local player hands his actor over to the machine, or takes it back.
    virtual void OnAutoBattle(GameEntity&, bool);
    /// The battle is decided; its actors stay for the closing scene.
    virtual void OnGameOver(GameEntity&);
};

/// Whom each turn concerns, in the order in which they hear of it.
namespace BattleTurns {

inline constexpr int kEntityDestroy[] = {IndexOf<ActionV2Component>};
inline constexpr int kReconnect[] = {IndexOf<BuffComponent>, IndexOf<WeaponComponent>};
inline constexpr int kReconnectOfLocalPlayer[] = {IndexOf<ClientMoveListComponent>, IndexOf<InterruptComponent>,
                                                  IndexOf<VelocityComponent>};
inline constexpr int kAutoBattle[] = {IndexOf<InitialAIComponent>};
inline constexpr int kGameOver[] = {IndexOf<ActionV2Component>,    IndexOf<RenderTransformComponent>,
                                    IndexOf<ExoskeletonComponent>, IndexOf<AnimatorComponent>,
                                    IndexOf<WeaponComponent>,      IndexOf<InitialWeaponComponent>,
                                    IndexOf<ScreenAimingComponent>};

/// Writes an error line for each of these components that is no `IBattleTurns`.
void Check(const Config& world);

}  // namespace BattleTurns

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
