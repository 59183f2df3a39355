#pragma once

#include <cstdint>
#include <string>

/// Marks skins as new until the player has looked at them. The markers are stored on the device, separately for each
/// player.
namespace Quillory {

/// Returns the name of the preference that stores the local player's markers.
std::string ShowNewDataKey();
/// Loads the local player's markers, unless they are already loaded.
void GetShowNewData();
void SaveShowNewData();
/// Clears the markers in memory, but not the stored ones.
void ResetShowNewData();
/// Marks a skin as seen.
void SetShowNewData(int32_t skinID);
/// Returns whether the player has already seen the skin. Marks an unknown skin as new.
bool IsShowNewTips(int32_t skinID, int32_t typeID);
/// Returns whether any skin is new. Loads the markers first if necessary.
bool IsLobbyShowNewTips();
/// Returns whether an actor has a new skin. Doesn't load the markers.
bool IsActorShowNewTips(int32_t actorItemID);
/// Returns whether an actor has a new skin of this type. Doesn't load the markers.
bool IsTypeShowNewTips(int32_t actorItemID, int32_t typeID);

}  // namespace Quillory
