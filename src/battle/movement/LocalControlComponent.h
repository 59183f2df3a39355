#pragma once

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// Flags that allow or block the movement and input of an actor that this client controls.
class LocalControlComponent final : public IComponent {
public:
    /// Whether the actor is allowed to move.
    bool Moveable = true;
    /// Whether the actor is in flight from a jump pad. Blocks other movement, even if a skill sets `Moveable` during
    /// the flight.
    bool InFlight = false;
    /// Whether the actor is being moved by a push that has cleared `Moveable`.
    bool IsPushed = false;
    /// Whether the next step uses the joystick. False for one step after the server has changed the player's
    /// properties: in that step, the client sends a confirmation instead of the player's input.
    bool Confirmable = true;
    /// Whether the player can use the buttons that control the actor, such as the jump button.
    bool Controllable = true;

    /// Returns whether the actor can move now. Stunned actors can't, even if the end of a skill sets `Moveable`.
    bool MayMove() const;
};

}  // namespace Quillory
