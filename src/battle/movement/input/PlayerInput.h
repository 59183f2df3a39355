#pragma once

#include "engine/math/Vector.h"

namespace Quillory {

class GameEntity;

/// Input functions for both sync modes (see docs/movement.md).
namespace PlayerInput {

/// Returns whether the player controls this actor: it is alive, and the controls aren't assigned to another entity.
bool IsControlled(const GameEntity& entity);
/// Returns the movement of the finger that turns the view, scaled to a screen 1080 pixels high.
Vector2 ScreenDelta();
/// Rounds the stick's direction to hundredths.
Vector2 RoundedStick(Vector2 stick);
/// Returns `stick` or, in auto battle, the AI's direction. Auto battle ends when the player moves the stick.
Vector2 StickOrAutoBattle(const GameEntity& entity, Vector2 stick);
/// Returns whether auto battle is controlling the actor.
bool IsInAutoBattle(const GameEntity& entity);

}  // namespace PlayerInput

}  // namespace Quillory
