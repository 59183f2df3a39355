#include "ui/pve/parts/OwnedPartsController.h"

#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/combat/skills/SkillComponent.h"
#include "battle/combat/skills/SkillTexts.h"
#include "core/strings/ParseNumber.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/TableValues.h"
#include "ui/framework/helpers/ImageHelpers.h"
#include "ui/hud/buttons/Controls.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Widgets.h"
#include "ui/pve/PVEUtil.h"

namespace Quillory {

namespace {

/// Returns the description of a skill or item, with the values for this level.
std::string DescriptionOf(const PbProtocol::PassiveSkillInfosData& row, int32_t level) {
    const std::string text = HudUtil::Localize(row.skillDesc, "Actor");
    const std::string* values = BuffParamsOfPart(row, level);
    if (!values) return text;
    const std::string filled = Format(text, *values);
    // `Format` returns the text unchanged if its placeholders need more than one value. `FillSkillDesc` splits
    // `*values`, and fills in all placeholders.
    return filled == text ? FillSkillDesc(text, *values) : filled;
}

}  // namespace

void OwnedPartsController::SetUp() {
    using Self = OwnedPartsController;
    mPersistentWidgets.OnClick(m_View->tempSkillBtn, Bind<&Self::_onClickTempSkill>(this));
    mPersistentWidgets.OnClick(m_View->openOwnedPartsBtn, Bind<&Self::_openOwnedParts>(this));
    mPersistentWidgets.OnClick(m_View->closeOwnedPartsBtn, Bind<&Self::_closeOwnedParts>(this));
    mPersistentEvents.Listen(Quillory_ECS_UI_SkillChange, Bind<&Self::drawSkillBtn>(this));
    if (auto* pages = m_View->ownedPartsScrollRect.Get())
        mPersistentWidgets.Add(*pages, pages->onValueChanged, {this, [this](Vector2) { HideBubble(); }});
}

void OwnedPartsController::Attach() {
    if (IsReconnect()) HudUtil::Show(m_View->tempSkillBtn, true);
    drawSkillBtn();
    HideBubble();
    ClosePartsInfo();
}

void OwnedPartsController::CloseView() {
    if (m_View && m_View->ownedPartsScrollRect) m_View->ownedPartsScrollRect->UninitPageCell();
    UIController::CloseView();
}

void OwnedPartsController::ClosePartsInfo() {
    HudUtil::ShowByMoving(m_View->ownedPartsNode, false);
    _isOwnedNodeOpen = false;
}

void OwnedPartsController::RefreshPartsInfo() {
    HudUtil::ShowByMoving(m_View->ownedPartsNode, true);
    HudUtil::Show(m_View->openedOwnedPartsNode, _isOwnedNodeOpen);
    HudUtil::Show(m_View->closedOwnedPartsNode, !_isOwnedNodeOpen);
    _onShowParts();
}

void OwnedPartsController::_openOwnedParts() {
    _isOwnedNodeOpen = true;
    RefreshPartsInfo();
}

void OwnedPartsController::_closeOwnedParts() {
    _isOwnedNodeOpen = false;
    RefreshPartsInfo();
    HideBubble();
}

void OwnedPartsController::_onShowParts() {
    const PartsInfoComponent* model = PVEUtil::Parts();
    const int32_t count = model ? model->GetOwnedPartsCount() : 0;
    // While the panel is folded up, it only shows the number.
    if (!_isOwnedNodeOpen) return HudUtil::WriteFormat(m_View->ownedPartsNumText, "{0}", count);
    if (!m_View->ownedPartsCommonTable) return;
    const int32_t pages = (count + PER_ROW_COL_COUNT - 1) / PER_ROW_COL_COUNT;
    m_View->ownedPartsCommonTable->Init(HEIGHT, pages, Bind<&OwnedPartsController::_getCellForRowFunc>(this));
    if (m_View->ownedPartsScrollRect) m_View->ownedPartsScrollRect->InitPageCell(pages, HEIGHT);
    m_View->ownedPartsCommonTable->Refresh();
}

void OwnedPartsController::_getCellForRowFunc(Transform& cell, int page, bool isNew) {
    const PartsInfoComponent* model = PVEUtil::Parts();
    for (int32_t column = 0; column < std::min<int64_t>(PER_ROW_COL_COUNT, std::ssize(cell.Children())); ++column) {
        const Ref<SceneObject> slot = &cell.Children()[column]->Object();
        // Cells are reused for other pages, but need only one listener.
        if (isNew)
            mPersistentWidgets.OnClick(Ref(slot->GetComponent<Button>()),
                                       {this, [this, slot] { _onCliclGrid(*slot); }});
        const int32_t index = page * PER_ROW_COL_COUNT + column;
        const bool isUsed = model && index < model->GetOwnedPartsCount();
        HudUtil::ShowByMoving(slot, isUsed);
        if (!isUsed) continue;
        const auto [id, level] = model->OwnedPartsList[index];
        // `_onCliclGrid` reads the ID from the object's name.
        slot->SetName(std::to_string(id));
        const auto* part = PVEUtil::PartRow(id);
        const auto* item = slot->GetComponent<InGamePartItem>();
        if (!part || !item) continue;
        HudUtil::ShowFirst(item->levelStars, level);
        SetImageNativeSize(item->iconImg.Get(), part->icon_path, /*fScale=*/1);
    }
}

void OwnedPartsController::_onCliclGrid(const SceneObject& slot) {
    // `_getCellForRowFunc` has stored the ID in the object's name.
    const int32_t id = ParseInteger<int32_t>(slot.Name()).value_or(0);
    // Another click on the same icon hides the bubble. It stays hidden until the player clicks a different icon.
    const bool isSameAgain = id == curPartsId;
    curPartsId = id;
    if (isSameAgain || !m_View->partShowInfo) return HideBubble();

    m_View->partShowInfo->SetActive(true);
    m_View->partShowInfo->GetTransform().SetPosition(slot.GetTransform().Position());
    const auto* row = PVEUtil::PartRow(id);
    const PartsInfoComponent* model = PVEUtil::Parts();
    if (!row || !model) return;
    const std::string description = DescriptionOf(*row, model->GetOwnedPartLevel(id));
    HudUtil::WriteLocalized(m_View->partTitleText, row->skillName, "Actor");
    HudUtil::WriteFormat(m_View->partInfoText, "{0}", description);
}

void OwnedPartsController::drawSkillBtn() {
    const auto* skills = GetPlayerComponent<SkillComponent>();
    if (!skills) return;
    const int32_t id = skills->GetCurrentSkillId(PbProtocol::ESkillSlotType_Temp);
    HudUtil::Show(m_View->tempSkillImg, id != 0);
    if (const auto* row = id != 0 ? Tables().GetSkillInfosDataByID(id) : nullptr)
        SetImage(m_View->tempSkillImg.Get(), row->icon_path);
}

void OwnedPartsController::_onClickTempSkill() {
    const auto* state = GetPlayerComponent<StateComponent>();
    const auto* skills = GetPlayerComponent<SkillComponent>();
    if (!state || !skills || state->HaveState(State::Dead) || state->HaveState(State::BattleRoyaleLand)) return;
    const int32_t id = skills->GetCurrentSkillId(PbProtocol::ESkillSlotType_Temp);
    if (const auto* row = id != 0 ? Tables().GetSkillInfosDataByID(id) : nullptr)
        HudUtil::addSkillRequest(*LocalPlayer(), row->skill_actionid, /*isInterrupt=*/false);
}

}  // namespace Quillory
