#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <vector>

namespace Quillory {

/// The list of players in a battle. It can't be copied, because all windows must share the same list.
class PlayerDataModel {
public:
    struct PlayerData {
        int32_t PlayerIndex = 0;
        std::string PlayerName;
        int32_t CampIndex = 0;
        /// Despite its name, the ID of the weapon's skin.
        int32_t WeaponID = 0;

        /// Sets the name. Returns whether it has changed.
        bool SetPlayerName(const std::string& name) { return std::exchange(PlayerName, name) != name; }
        /// Sets the camp. Returns whether it has changed; if so, call `SetPlayerCamps`.
        bool SetCampId(int32_t camp) { return std::exchange(CampIndex, camp) != camp; }
    };
    struct Camp {
        int32_t camp = 0;
        std::vector<PlayerData*> players;
    };

    /// If several players have the same index, only the first one is kept.
    PlayerDataModel(int64_t localPlayerId, int32_t localIndex, int32_t camp, float hp,
                    const std::vector<PlayerData>& players);
    PlayerDataModel(const PlayerDataModel&) = delete;

    int64_t LocalPlayerId;
    int32_t LocalPlayerIndex;
    int32_t LocalPlayerCampId;
    float LocalPlayerHp;
    /// Players in the order in which they were passed to the constructor. Rows and markers on the screen use the same
    /// order.
    std::deque<PlayerData> PlayerIndexes;
    /// The camps, in the order in which their first players appear in `PlayerIndexes`.
    std::vector<Camp> PlayerCamps;

    /// Groups the players by camp, and stores the result in `PlayerCamps`.
    void SetPlayerCamps();
    /// Returns the player with this index; null if there is none.
    PlayerData* FindPlayer(int32_t index);
    const std::vector<PlayerData*>* FindPlayersByCamp(int32_t camp) const;
    /// These setters return whether the value has changed.
    bool SetLocalPlayerhp(float hp) { return std::exchange(LocalPlayerHp, hp) != hp; }
    bool UpdatePlayerInfo(int32_t index, const std::string& name);
};

}  // namespace Quillory
