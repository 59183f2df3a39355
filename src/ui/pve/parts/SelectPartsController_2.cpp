/*
 * Fills and animates two independent sets of cards, each with its own flag, timeline and pair of
 * show and close methods. Only the level-up cards get tap handlers here. They are disabled on
 * attach, enabled when the opening animation ends, and disabled again on closing; a tap sends the
 * choice and closes the set. The show methods don't pause the battle themselves, but both close
 * methods resume it on the client.
 */
#include "ui/pve/parts/SelectPartsController_2.h"

#include "battle/TimeManager.h"
#include "ui/hud/common/Playback.h"
#include "ui/hud/common/Widgets.h"
#include "ui/pve/PVEUtil.h"

namespace Quillory {

void SelectPartsController_2::Attach() {
    // Drops the handlers of an earlier attach, so that one tap can't send a choice twice.
    mWidgets.Clear();
    // The handler captures its own copy of `card`, because the loop's reference ends with the
    // iteration.
    for (const auto& card : m_View->selectPartInfos)
        mWidgets.OnClick(card->selectBtn, {this, [this, card] { _onPartSelect(*card); }});
    _onChangePartsBtnEnable(false);
}

void SelectPartsController_2::OnHide() {
    // Gives the crosshair back even if the window is hidden while a set of cards is still open.
    _hideCrossHair(false);
    UIController::OnHide();
}

// Shows the skills and items that are offered at a new level. The window pauses the battle until the player has chosen
// one.
void SelectPartsController_2::ShowSelectParts() {
    const PartsInfoComponent* model = PVEUtil::Parts();
    const PartsList* offer = model ? model->GetCurSelectParts() : nullptr;
    // Leaves before the flag, the animation and the crosshair are touched, so `IsShowParts`
    // doesn't report cards that never appeared.
    if (!offer) return Debug::LogWarning("PartsList is Null!Close Window");
    const auto& cards = m_View->selectPartInfos;
    for (size_t i = 0; i < cards.size(); ++i) {
        // Cards beyond the end of the offer are hidden and not filled: an offer of 2 uses cards 0
        // and 1.
        if (i < offer->parts.size()) cards[i]->SetPartInfo(model->EvoSkillDic, offer->parts[i]);
        HudUtil::Show(cards[i], i < offer->parts.size());
    }
    IsShowParts = true;
    // The cards can't be tapped until the animation has ended.
    HudUtil::PlayOpenAnimation(m_View->selectPartsTimeline, Bind<&SelectPartsController_2::_onEnablePartsBtn>(this));
    // Don't stop the same sound if it is already playing.
    HudUtil::PlaySound(m_View->jumpAudio, /*single=*/false);
    _hideCrossHair(true);
}

void SelectPartsController_2::_onEnablePartsBtn(PlayableDirector& director) {
    // The animation can end after the view has gone, hence the check.
    if (m_View) _onChangePartsBtnEnable(true);
    // Removes itself after one run, because ShowSelectParts passes this callback anew for each
    // opening.
    director.RemoveStopped(Bind<&SelectPartsController_2::_onEnablePartsBtn>(this));
}

void SelectPartsController_2::_onChangePartsBtnEnable(bool enable) {
    for (const auto& card : m_View->selectPartInfos) {
        if (card->selectBtn) card->selectBtn->SetInteractable(enable);
    }
}

void SelectPartsController_2::_onPartSelect(const SeletPartInfoView_2& card) {
    // A copy, so the values sent don't depend on what happens to the card afterwards.
    const PartInfo part = card.GetPartInfo();
    PVEUtil::SendChoice(PbProtocol::EPVESkillChooseType_LevelUp, part.timeStamp, part.PartId);
    CloseSelectParts();
}

void SelectPartsController_2::CloseSelectParts() {
    IsShowParts = false;
    HudUtil::PlayCloseAnimation(m_View->selectPartsTimeline);
    _hideCrossHair(false);
    // Prevents a second choice from being tapped during the closing animation, and makes the next
    // offer start with disabled cards.
    _onChangePartsBtnEnable(false);
    TimeManager::PauseFightGameClient(false);
}

// Shows the skills and items that the player has won at the lucky wheel.
void SelectPartsController_2::ShowLuckyWheelParts() {
    const PartsInfoComponent* model = PVEUtil::Parts();
    // An empty list counts as no result, so the panel never opens without cards to fill.
    if (!model || model->LuckyWheelList.empty()) return Debug::LogWarning("LuckyWheelList is Null!Close Window");
    const auto& results = model->LuckyWheelList;
    const auto& cards = m_View->luckyWheelPartInfos;
    for (size_t i = 0; i < cards.size(); ++i) {
        if (i < results.size()) cards[i]->SetLuckyWheelPartsInfo(results[i].PartId, results[i].quality);
        HudUtil::Show(cards[i], i < results.size());
    }
    IsShowLuckyWheel = true;
    HudUtil::PlayOpenAnimation(m_View->luckyWheelPartsTimeline);
    HudUtil::PlaySound(m_View->jumpAudio, /*single=*/false);
    _hideCrossHair(true);
}

void SelectPartsController_2::CloseLuckyWheelParts() {
    IsShowLuckyWheel = false;
    HudUtil::PlayCloseAnimation(m_View->luckyWheelPartsTimeline);
    _hideCrossHair(false);
    TimeManager::PauseFightGameClient(false);
}

}  // namespace Quillory
