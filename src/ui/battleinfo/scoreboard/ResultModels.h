#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <vector>

namespace Quillory {

namespace PbProtocol {
struct SceneInfosData;
}

/// The data of a scoreboard. Currently unused.
struct BattleInfoModel {
    struct BattlePlayerData {
        bool isSelf = false, isEnemy = false;
        std::string icon, flag, name;
        int32_t kill = 0, dead = 0;
    };

    /// The row for the battle's scene in the table SceneInfos.
    const PbProtocol::SceneInfosData* SceneInfosData = nullptr;
    std::vector<BattlePlayerData> battlePlayerDatas;
};

struct GameOverPlayerData {
    int32_t PlayerIndex = 0;
    std::string PlayerName;
    int32_t PlayerIcon = 0, PlayerFlag = 0, KillCount = 0, DeadCount = 0, Damage = 0, Point = 0, Exp = 0;
};

struct GameOverTeamData {
    int32_t MvpIndex = 0, CampIndex = 0;
    std::vector<GameOverPlayerData> PlayerDatas;

    void AddPlayer(GameOverPlayerData player) { PlayerDatas.push_back(std::move(player)); }
};

/// The result of a battle, by camp.
struct GameOverModel {
    int32_t WinCamp = 0, PlayerCamp = 0, PlayerIndex = 0;
    std::vector<int32_t> MvpSkinList;
    int32_t MvpActorItemId = 0, MvpWeaponItemId = 0;
    std::string MvpName;
    /// Teams in the order in which they were added. A deque keeps pointers to them valid.
    std::deque<GameOverTeamData> TeamsData;

    /// Adds a team for the camp, unless there already is one.
    void AddCampTeam(int32_t camp, int32_t mvpIndex) {
        if (!GetCampTeam(camp)) TeamsData.push_back({mvpIndex, camp, {}});
    }
    GameOverTeamData* GetCampTeam(int32_t camp) {
        for (GameOverTeamData& team : TeamsData) {
            if (team.CampIndex == camp) return &team;
        }
        return nullptr;
    }
};

}  // namespace Quillory
