#pragma once

#include "ui/hud/common/UIController.h"
#include "ui/hud/common/Widgets.h"
#include "ui/pve/parts/PartsView.h"

namespace Quillory {

/// The owned parts, as a number or in pages, and the button of the temporary skill. It listens until its close.
class OwnedPartsController final : public UIController<PartsView> {
public:
    void CloseView() override;

    void ClosePartsInfo();
    void RefreshPartsInfo();
    void OnPartsSelect() { drawSkillBtn(); }

private:
    /// The length of a page in units of the screen, and how many parts it holds.
    static constexpr float HEIGHT = 450;
    static constexpr int32_t PER_ROW_COL_COUNT = 5;

    void SetUp() override;
    void Attach() override;

    void _openOwnedParts();
    void _closeOwnedParts();
    void _onShowParts();
    void _getCellForRowFunc(Transform& cell, int row, bool isNew);
    void _onCliclGrid(const SceneObject& slot);
    void HideBubble() { HudUtil::Show(m_View->partShowInfo, false); }

    void drawSkillBtn();
    void _onClickTempSkill();

    bool _isOwnedNodeOpen = true;
    /// The part that was last clicked.
    int32_t curPartsId = 0;
};

}  // namespace Quillory
