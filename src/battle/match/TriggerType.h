#pragma once

#include <cstdint>

namespace Quillory {

class Collider;
class GameEntity;
class SceneObject;

/// The actors that a trigger IGNORES. `All` ignores nobody; `Friend` ignores everybody except enemies.
enum class TriggerType { All, Self, Enemy, Friend };

bool Ignores(TriggerType type, const GameEntity& actor);

/// Returns the entity from the object's own `GameEntityMap`, ignoring those of its parents. Null if it has none.
GameEntity* EntityOnObject(const SceneObject& object);
/// Returns the collider's entity if it is the local player or a bot of this client, otherwise null.
GameEntity* PlayerOfThisClient(const Collider& collider);
bool IsRoleActor(const GameEntity& actor);
bool IsLivingActor(const GameEntity& actor);
/// Returns whether the item can run actions and isn't a gold coin that is still appearing.
bool IsReadyItem(const GameEntity* item);

}  // namespace Quillory
