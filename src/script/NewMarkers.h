#pragma once

#include <cstdint>
#include <string>

/// Which skins the player has not looked at yet, kept for each player on the device.
namespace Quillory {

/// Of the local player's preference.
std::string ShowNewDataKey();
/// Loads them, once between two saves.
void GetShowNewData();
void SaveShowNewData();
/// Forgets what is in memory.
void ResetShowNewData();
/// The skin has been seen.
void SetShowNewData(int32_t skinID);
/// Whether the skin has been seen. An unknown one is noted as new.
bool IsShowNewTips(int32_t skinID, int32_t typeID);
/// Whether there is a new one: at all, of an actor, and of a type of his. Only the first loads.
bool IsLobbyShowNewTips();
bool IsActorShowNewTips(int32_t actorItemID);
bool IsTypeShowNewTips(int32_t actorItemID, int32_t typeID);

}  // namespace Quillory
