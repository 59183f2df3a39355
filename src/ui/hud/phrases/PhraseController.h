#pragma once

#include "ui/hud/common/HudPiece.h"
#include "ui/hud/common/UIController.h"
#include "ui/hud/phrases/ChatMenu.h"
#include "ui/hud/phrases/PhraseViews.h"
#include "ui/hud/views/IngameBaseView.h"

namespace Quillory {

struct UsePhraseEvent;

/// The menu of quick phrases, and the lines and marks of those that arrive.
class PhraseController final : public UIController<IngameBaseView> {
public:
    void OnDestroy() override;

private:
    static constexpr const char* phraseUIPath = "Prefab/UI/Ingame/PhraseItem";
    static constexpr const char* screenPhrasePath = "Prefab/UI/Ingame/ScreenPhrase";
    static constexpr const char* markPointTipsPath = "Prefab/UI/Ingame/MarkPointTips";
    static constexpr double screenPhraseExistTime = 6;
    static constexpr size_t kMostMarks = 2;

    void SetUp() override;
    void Attach() override;
    void Tick() override;
    void PlaceMarks() override;

    void CreatePhraseItem();
    void _onClickPhrase();
    void closePhraseMenu() { mMenu.Close(); }
    void OnCloseMenus(const Event& event) { mMenu.OnCloseEvent(event); }
    void UsePhrase(const UsePhraseEvent& told);
    void CreateScreenPhrase(const PbProtocol::PhraseData& row, int32_t first, int32_t second);
    /// Where the next line appears: not at the last anchor, nor at that of the line before, where there are enough.
    Transform* NextAnchor();
    void MarkScenePosition(const Vector3& position, int64_t sender);
    void UpdateScreenPhrase();

    ChatMenu mMenu;
    /// The items of the menu; then the lines on the screen and the marks, each with the oldest first.
    std::vector<HudCell<PhraseItemView>> phraseItemViews;
    std::vector<HudCell<ScreenPhraseView>> screenPhraseViews;
    std::vector<HudCell<MarkPointTipsView>> markPointTipsList;
    double markPointExistTime = 0;
    int32_t excludeRandomValue = -1;
};

}  // namespace Quillory
