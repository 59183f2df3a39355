#pragma once

#include <cstdint>

namespace Quillory {

class Collider;
class GameEntity;
class SceneObject;

/// The actors that a trigger ignores. `Self`: the local player. `Enemy`: enemies. `Friend`: everybody except enemies.
/// `All`: nobody, so every actor sets off the trigger.
enum class TriggerType { All, Self, Enemy, Friend };

bool Ignores(TriggerType type, const GameEntity& actor);

/// Returns the entity from the object's own `GameEntityMap`, ignoring those of its parents. Null if it has none.
GameEntity* EntityOnObject(const SceneObject& object);
/// Returns the collider's entity if it is the local player or a bot of this client, otherwise null.
GameEntity* PlayerOfThisClient(const Collider& collider);
bool IsRoleActor(const GameEntity& actor);
bool IsLivingActor(const GameEntity& actor);
/// Returns whether the item can react to a player who touches it. Gold coins only react after their spawn animation.
bool IsReadyItem(const GameEntity* item);

}  // namespace Quillory
