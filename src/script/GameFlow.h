#pragma once

#include <cstdint>
#include <string>

namespace Quillory {
class IManager;
}

/// Where the player goes: what scripts, the back key and the update screen ask of the game's flow.
namespace Quillory {

/// The lobby accepted the player. The time is the server's, in milliseconds.
void OnLoginLobby(int32_t result, int64_t playerId, int64_t serverTime);
void BackToLogin();
/// Not from the login.
void BackToLobby();
/// The back key: asks whether to quit.
void OnClickBack();
/// The scripts hear of it once, then the program ends.
void Quit();

/// A manager by the name of its class, for the scripts; none when it is not registered.
IManager* GetManager(const std::string& name);

/// Looks for a new version after the player went back to the login, and asks for a restart when there is one.
void CheckVersionUpdate();

}  // namespace Quillory
