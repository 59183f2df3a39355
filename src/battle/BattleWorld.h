#pragma once

#include "ecs/world/GameEntity.h"

/// Short ways into the battle's world. Each gives none where there is no such thing, also outside a battle.
namespace Quillory {

GameEntity* FindEntity(int64_t index);
GameEntity* LocalPlayer();
/// The entity that carries what belongs to the scene as a whole.
GameEntity* SceneEntity();

/// A component of the scene entity: `OfScene<KillInfoComponent>()`.
template <class T>
T* OfScene() {
    const GameEntity* scene = SceneEntity();
    return scene ? scene->GetComponent<T>() : nullptr;
}

/// A component of the local player: `OfPlayer<TransformComponent>()`.
template <class T>
T* OfPlayer() {
    const GameEntity* player = LocalPlayer();
    return player ? player->GetComponent<T>() : nullptr;
}

bool IsLocalPlayer(const GameEntity* entity);
bool IsLocalPlayerIndex(int64_t index);
/// Whether the entity is the actor of the player at this device; true already before he is set up as such.
bool HasLocalPlayerId(const GameEntity& entity);
/// The entity of that index, if it is the actor of the player at this device.
GameEntity* FindLocalPlayer(int64_t index);

}  // namespace Quillory
