#pragma once

#include "engine/math/Vector.h"

namespace Quillory {

class CameraHelper;
class GameEntity;

/// What the ways of reading the player's fingers share.
namespace PlayerInput {

/// Whether the actor lives, and his controls are not handed to another entity.
bool IsSteered(const GameEntity& entity);
/// The movement of the finger that turns the view, in pixels of a screen 1080 high.
Vector2 ScreenDelta();
/// The stick, rounded to hundredths.
Vector2 RoundedStick(Vector2 stick);
/// The stick; in auto battle that of the machine, until the player touches his own: that ends auto battle.
Vector2 StickOrMachine(const GameEntity& entity, Vector2 stick);
/// Whether a tree plays for the actor.
bool IsPlayedByMachine(const GameEntity& entity);
/// The rig of the battle's camera; none without a camera.
CameraHelper* BattleCamera();

}  // namespace PlayerInput

}  // namespace Quillory
