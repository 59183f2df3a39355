#pragma once

#include <cstdint>
#include <string>

/// Marks skins as new until the player has looked at them. The markers are stored on the device, separately for each
/// player.
namespace Quillory {

/// Returns the name of the preference that stores which skins are new for the local player.
std::string ShowNewDataKey();
/// Loads the list of skins that are new for the local player, unless it is already loaded.
void GetShowNewData();
/// Stores which skins are new for the local player.
void SaveShowNewData();
/// Clears the loaded list of new skins. The list stored on the device stays unchanged.
void ResetShowNewData();
/// Marks a skin as seen.
void SetShowNewData(int32_t skinID);
/// Returns whether the player has already seen the skin. Marks an unknown skin as new.
bool IsShowNewTips(int32_t skinID, int32_t typeID);
/// Returns whether any skin is new. Calls `GetShowNewData` first.
bool IsLobbyShowNewTips();
/// Returns whether an actor has a new skin. Call `GetShowNewData` first.
bool IsActorShowNewTips(int32_t actorItemID);
/// Returns whether an actor has a new skin of this type. Call `GetShowNewData` first.
bool IsTypeShowNewTips(int32_t actorItemID, int32_t typeID);

}  // namespace Quillory
