#pragma once

#include <cstdint>

namespace Quillory {

class Collider;
class GameEntity;
class SceneObject;

/// Whom a trigger IGNORES: nobody, the local player, his enemies, all who are not his enemies.
enum class TriggerType { All, Self, Enemy, Friend };

bool Ignores(TriggerType type, const GameEntity& actor);

/// The entity of an object, by its own map, never a parent's; none without one.
GameEntity* EntityOnObject(const SceneObject& object);
/// The local player or a bot to whom the collider belongs.
GameEntity* PlayerOfThisClient(const Collider& collider);
bool IsRoleActor(const GameEntity& actor);
bool IsLivingActor(const GameEntity& actor);
/// Whether the item runs actions, and is no gold coin in its birth.
bool IsReadyItem(const GameEntity* item);

}  // namespace Quillory
