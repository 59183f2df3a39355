#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <vector>

namespace Quillory {

/// The players of a battle. Like all models of the HUD it is shared by the windows, never copied.
class PlayerDataModel {
public:
    struct PlayerData {
        int32_t PlayerIndex = 0;
        std::string PlayerName;
        int32_t CampIndex = 0;
        /// The skin of the player's weapon.
        int32_t WeaponID = 0;

        /// These two setters tell whether the value has changed. A new camp needs `SetPlayerCamps`.
        bool SetPlayerName(const std::string& name) { return std::exchange(PlayerName, name) != name; }
        bool SetCampId(int32_t camp) { return std::exchange(CampIndex, camp) != camp; }
    };
    struct Camp {
        int32_t camp = 0;
        std::vector<PlayerData*> players;
    };

    /// When several players have one index, the first of them counts.
    PlayerDataModel(int64_t localPlayerId, int32_t localIndex, int32_t camp, float hp,
                    const std::vector<PlayerData>& players);
    PlayerDataModel(const PlayerDataModel&) = delete;

    int64_t LocalPlayerId;
    int32_t LocalPlayerIndex;
    int32_t LocalPlayerCampId;
    float LocalPlayerHp;
    /// Players and camps in the order of their coming, which is that of rows and markers on the screen.
    std::deque<PlayerData> PlayerIndexes;
    std::vector<Camp> PlayerCamps;

    void SetPlayerCamps();
    /// The player of this index; none for an unknown one.
    PlayerData* FindPlayer(int32_t index);
    const std::vector<PlayerData*>* FindPlayersByCamp(int32_t camp) const;
    /// These two setters tell whether something has changed.
    bool SetLocalPlayerhp(float hp) { return std::exchange(LocalPlayerHp, hp) != hp; }
    bool UpdatePlayerInfo(int32_t index, const std::string& name);
};

}  // namespace Quillory
