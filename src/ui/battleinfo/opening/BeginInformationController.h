#pragma once

#include <memory>
#include <span>

#include "ui/battleinfo/opening/OpeningViews.h"
#include "ui/hud/common/UIController.h"
#include "ui/hud/models/PlayerDataModel.h"

namespace Quillory {

/// Shows the mode, the map and the rules when a battle starts.
class BeginInformationController final : public UIController<IngameOpenAnimationView> {
public:
    BeginInformationController(std::shared_ptr<PlayerDataModel> players, bool isSingle)
        : m_PlayerDataModel(std::move(players)), isSingleBattle(isSingle) {}

    /// Splits the players into the local player's camp (blue) and all others (red).
    void SetGroup();
    /// Hides all nodes except the first `playerCount`.
    static void HideExtraNode(std::span<const Ref<Transform>> nodes, int32_t playerCount);

    std::vector<const PlayerDataModel::PlayerData*> m_bluePlayers, m_redPlayers;

private:
    void Attach() override { SetTips(); }
    /// Fills in the panel that explains the mode at the start of a battle.
    void SetTips();

    const std::shared_ptr<PlayerDataModel> m_PlayerDataModel;
    const bool isSingleBattle;
};

}  // namespace Quillory
