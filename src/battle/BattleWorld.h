#pragma once

#include "ecs/world/GameEntity.h"

/// Shortcuts to the entities of the current battle. They return null if there is no such entity, and outside a battle.
namespace Quillory {

GameEntity* FindEntity(int64_t index);
GameEntity* LocalPlayer();
/// Returns the scene entity, which holds the scene-wide components.
GameEntity* SceneEntity();

/// Returns a component of the scene entity, for example `GetSceneComponent<KillInfoComponent>()`.
template <class T>
T* GetSceneComponent() {
    const GameEntity* scene = SceneEntity();
    return scene ? scene->GetComponent<T>() : nullptr;
}

/// Returns a component of the local player, for example `GetPlayerComponent<TransformComponent>()`.
template <class T>
T* GetPlayerComponent() {
    const GameEntity* player = LocalPlayer();
    return player ? player->GetComponent<T>() : nullptr;
}

bool IsLocalPlayer(const GameEntity* entity);
bool IsLocalPlayerIndex(int64_t index);
/// Returns whether the entity is the local player's actor. Unlike `IsLocalPlayer`, this also works for an actor that
/// has just been created and isn't returned by `LocalPlayer` yet.
bool HasLocalPlayerId(const GameEntity& entity);
/// Returns the entity with this index if it is the local player's actor, otherwise null.
GameEntity* FindLocalPlayer(int64_t index);

}  // namespace Quillory
