#include "ui/hud/models/PlayerDataModel.h"

namespace Quillory {

PlayerDataModel::PlayerDataModel(int64_t localPlayerId, int32_t localIndex, int32_t camp, float hp,
                                 const std::vector<PlayerData>& players)
    : LocalPlayerId(localPlayerId), LocalPlayerIndex(localIndex), LocalPlayerCampId(camp), LocalPlayerHp(hp) {
    for (const PlayerData& player : players) {
        if (!FindPlayer(player.PlayerIndex)) PlayerIndexes.push_back(player);
    }
    SetPlayerCamps();
}

void PlayerDataModel::SetPlayerCamps() {
    PlayerCamps.clear();
    for (PlayerData& player : PlayerIndexes) {
        const auto camp = std::ranges::find(PlayerCamps, player.CampIndex, &Camp::camp);
        if (camp == PlayerCamps.end()) PlayerCamps.push_back({player.CampIndex, {&player}});
        else camp->players.push_back(&player);
    }
}

PlayerDataModel::PlayerData* PlayerDataModel::FindPlayer(int32_t index) {
    const auto found = std::ranges::find(PlayerIndexes, index, &PlayerData::PlayerIndex);
    return found == PlayerIndexes.end() ? nullptr : &*found;
}

const std::vector<PlayerDataModel::PlayerData*>* PlayerDataModel::FindPlayersByCamp(int32_t camp) const {
    const auto found = std::ranges::find(PlayerCamps, camp, &Camp::camp);
    return found == PlayerCamps.end() ? nullptr : &found->players;
}

bool PlayerDataModel::UpdatePlayerInfo(int32_t index, const std::string& name) {
    PlayerData* player = FindPlayer(index);
    return player && player->SetPlayerName(name);
}

}  // namespace Quillory
