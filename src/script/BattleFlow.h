#pragma once

#include <string>
#include <vector>

#include "engine/base/Delegate.h"

namespace Quillory {

/// Starts the battle described by `data`, an encoded `Battle2CRoomInfoNotify`, and switches to the battle stage. If a
/// battle is already running, this is a reconnect.
void StartBattle(std::string_view data);
/// Loads the scene and the battle, then calls `finish`. Called once the game is in the battle stage.
void EnterBattle(const std::string& scene, const std::vector<std::string>& resPaths,
                 const OwnedDelegate<void()>& finish);

/// Restores the lobby's settings for physics, cameras and developer tools. To leave a battle, call this and
/// `DestroyBattleData`. Both can be called twice, and after an aborted load.
void ExitBattle();
/// Disconnects from the battle server, and destroys everything that belongs to the battle.
void DestroyBattleData();
void AssetsPoolClearAll();

/// Enables either the battle camera or the base camera, which is used outside battles.
void EnableFightCamera(bool enable);

}  // namespace Quillory
