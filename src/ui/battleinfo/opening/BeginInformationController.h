#pragma once

#include <memory>
#include <span>

#include "ui/battleinfo/opening/OpeningViews.h"
#include "ui/hud/common/UIController.h"
#include "ui/hud/models/PlayerDataModel.h"

namespace Quillory {

/// Writes the mode, the map and the rule on the opening's panel.
class BeginInformationController final : public UIController<IngameOpenAnimationView> {
public:
    BeginInformationController(std::shared_ptr<PlayerDataModel> players, bool isSingle)
        : m_PlayerDataModel(std::move(players)), isSingleBattle(isSingle) {}

    /// Sorts the players into the local player's camp and all others.
    void SetGroup();
    /// Switches off the nodes behind the first `playerCount`.
    static void HideExtraNode(std::span<const Ref<Transform>> nodes, int32_t playerCount);

    std::vector<const PlayerDataModel::PlayerData*> m_bluePlayers, m_redPlayers;

private:
    void Attach() override { SetTips(); }
    void SetTips();

    const std::shared_ptr<PlayerDataModel> m_PlayerDataModel;
    const bool isSingleBattle;
};

}  // namespace Quillory
