#pragma once

#include <cstdint>
#include <string>

namespace Quillory {
class IManager;
}

/// Switches between login and lobby, and quits the game. Used by scripts, the back key and the update screen.
namespace Quillory {

/// Called when the lobby server has accepted the player. `serverTime` is in milliseconds.
void OnLoginLobby(int32_t result, int64_t playerId, int64_t serverTime);
void BackToLogin();
/// Returns to the lobby. Does nothing during the login.
void BackToLobby();
/// Called when the back key is pressed. Asks the player whether to quit.
void OnClickBack();
/// Notifies the scripts once, then quits the game.
void Quit();

/// Returns a manager by class name, for scripts. Null if the manager isn't registered.
IManager* GetManager(const std::string& name);

/// Checks for a new version when the player returns to the login screen. If there is one, asks the player to restart
/// the game.
void CheckVersionUpdate();

}  // namespace Quillory
