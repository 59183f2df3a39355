#include "ui/battleinfo/modes/IngameCowBattleView.h"

#include "engine/scene/ComponentClass.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

/// The first rank that is shown as a number. Ranks 1 and 2 have a medal instead.
static constexpr int32_t kFirstNumberedRank = 3;

// Finds the labels of all rows.
void IngameCowScoreView::CreateView() {
    const auto rows = std::ssize(RankTransForms);
    for (int32_t i = 0; i < rows; ++i) {
        const SceneObject* row = RankTransForms[i] ? &RankTransForms[i]->Object() : nullptr;
        NameTextList.push_back(HudText::Find(row, "Name"));
        ScoreTextList.push_back(HudText::Find(row, "Score"));
        if (i + 1 >= kFirstNumberedRank) RankTextList.push_back(HudText::Find(row, "RankNum"));

        // If each camp consists of two players, there are half as many camps. So only the first half of the rows needs
        // labels for two names.
        if (i >= rows / 2) continue;
        for (const char* name : {"Name1", "Name2"}) MultiNameTextList.push_back(HudText::Find(row, name));
    }
    SetScoreInfoOpen(_isScoreInfoOpen);
}

void IngameCowScoreView::DestroyView() {
    for (auto* list : {&NameTextList, &MultiNameTextList, &RankTextList, &ScoreTextList}) list->clear();
}

void IngameCowScoreView::SetGameModel(bool isTwoPlayerMode) {
    _isTwoPlayerMode = isTwoPlayerMode;
    for (const HudText& unused : isTwoPlayerMode ? NameTextList : MultiNameTextList) unused.SetText("");
    SetScoreInfoOpen(_isScoreInfoOpen);
    if (!isTwoPlayerMode) return;
    for (size_t i = RankTransForms.size() / 2; i < RankTransForms.size(); ++i) HudUtil::Show(RankTransForms[i], false);
}

void IngameCowScoreView::SetScoreInfoOpen(bool open) {
    _isScoreInfoOpen = open;
    HudUtil::Show(OpenNode, open);
    HudUtil::Show(CloseNode, !open);
    HudUtil::Show(OpenInfoButton, !open);
    HudUtil::Show(CloseInfoButton, open && !_isTwoPlayerMode);
    HudUtil::Show(CloseMultiInfoButton, open && _isTwoPlayerMode);
}

void IngameCowScoreView::SetInfo(const std::vector<PlayerDataModel::PlayerData*>& players, int32_t rank, int32_t score,
                                 int32_t localCamp) const {
    using HudUtil::At;
    const bool isCollapsed = rank >= 2 && !_isScoreInfoOpen;
    if (players.empty() || isCollapsed) return;

    const bool isOwnCamp = players.front()->CampIndex == localCamp;
    const auto showName = [&](const HudText& label, size_t player) {
        label.SetText(player < players.size() ? players[player]->PlayerName : "");
        label.SetColor(isOwnCamp ? myNameColor : otherNameColor);
    };
    if (_isTwoPlayerMode) {
        // `MultiNameTextList` contains two labels for each rank.
        showName(At(MultiNameTextList, 2 * rank - 2), 0);
        showName(At(MultiNameTextList, 2 * rank - 1), 1);
    } else {
        showName(At(NameTextList, rank - 1), 0);
    }

    At(ScoreTextList, rank - 1).SetTextFormat("{0}", score);
    // The first ranks have a medal instead of a number. `At` then returns an empty text.
    if (Label* number = At(RankTextList, rank - kFirstNumberedRank).GetLabel())
        number->SetMaterial(isOwnCamp ? myMaterial : otherMaterial);
}

void IngameCowBattleView::CreateView(SceneObject& root) {
    ScoreTipsText = HudText::Find(&root, "DynamicRoot/ScoreBG/Score_Alpha/ScoreNum");
    RankTipsText = HudText::Find(&root, "DynamicRoot/ScoreBG/Score_Alpha/RankNum");
    if (scoreView) scoreView->CreateView();
}

void IngameCowBattleView::DestroyView() {
    if (scoreView) scoreView->DestroyView();
}

REGISTER_COMPONENT(IngameCowScoreView)
REGISTER_COMPONENT(IngameCowBattleView)

}  // namespace Quillory
