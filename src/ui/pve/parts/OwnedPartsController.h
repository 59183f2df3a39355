#pragma once

#include "ui/hud/common/UIController.h"
#include "ui/hud/common/Widgets.h"
#include "ui/pve/parts/PartsView.h"

namespace Quillory {

/// Shows the skills and items ("parts") that the player owns: only their number while the panel is folded up, otherwise
/// pages of icons. Also shows the button for the temporary skill. Keeps handling events while the window is hidden.
class OwnedPartsController final : public UIController<PartsView> {
public:
    void CloseView() override;

    /// Hides the panel.
    void ClosePartsInfo();
    /// Shows the panel with the skills and items that the player now has.
    void RefreshPartsInfo();
    /// Updates the button for the temporary skill.
    void OnPartsSelect() { drawSkillBtn(); }

private:
    /// Size of a page in the scroll direction, in UI units.
    static constexpr float HEIGHT = 450;
    /// Number of icons on a page.
    static constexpr int32_t PER_ROW_COL_COUNT = 5;

    void SetUp() override;
    void Attach() override;

    void _openOwnedParts();
    void _closeOwnedParts();
    void _onShowParts();
    /// Fills a page with icons. `isNew` is true if the page's object has just been created.
    void _getCellForRowFunc(Transform& cell, int page, bool isNew);
    /// Shows a bubble with the description of the skill or item whose icon was clicked.
    void _onCliclGrid(const SceneObject& slot);
    void HideBubble() { HudUtil::Show(m_View->partShowInfo, false); }

    void drawSkillBtn();
    void _onClickTempSkill();

    bool _isOwnedNodeOpen = true;
    /// ID of the skill or item that was clicked last.
    int32_t curPartsId = 0;
};

}  // namespace Quillory
