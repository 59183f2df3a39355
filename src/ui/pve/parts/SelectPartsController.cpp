/*
 * Presents a set of skill cards and holds the battle still while they are up. ShowSelectParts
 * marks the offer as open, fills the cards and pauses; CloseSelectParts undoes this. In between,
 * Tick advances the progress bar and keeps asking for the pause. The open flag ties these
 * together: the cards are filled only if it is set, so it has to be set first. The player's level,
 * tracked through experience events, decides whether the button for taking everything appears.
 */
#include "ui/pve/parts/SelectPartsController.h"

#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/TimeManager.h"
#include "battle/events/ScoreEvents.h"
#include "battle/match/SceneInfoComponent.h"
#include "engine/time/Time.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/TableValues.h"
#include "ui/hud/buttons/Controls.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Playback.h"
#include "ui/hud/common/Widgets.h"
#include "ui/pve/PVEUtil.h"

namespace Quillory {

// Called when the window is created. Reads from the mode's rules how long players can choose from an offer.
void SelectPartsController::SetUp() {
    HudUtil::ShowByMoving(m_View->selectPartsNode, false);
    HudUtil::Play(m_View->playableClose);
    const SceneInfoComponent* scene = GetSceneInfo();
    // Without a scene or its mode data, the default `selectTime` of 10 seconds remains. The same
    // holds if no rule matches below.
    if (!scene || !scene->gameModeInfosData) return;
    for (const int32_t id : ValuesOf(scene->gameModeInfosData->game_rules)) {
        // `EGRT_HasItem` is the rule about these offers.
        const auto* rule = Tables().GetGameRuleInfoDataByID(id);
        if (!rule || rule->rule_emum_id != PbProtocol::EGRT_HasItem) continue;
        const int32_t milliseconds = rule->param2;
        // The table stores milliseconds, so 8000 becomes 8 seconds.
        selectTime = static_cast<float>(milliseconds) * 0.001f;
        // If several rules match, the first one counts.
        break;
    }
}

void SelectPartsController::Attach() {
    mEvents.Listen(Quillory_ECS_UI_PveExp, Bind<&SelectPartsController::OnPveExpEvent>(this));
}

void SelectPartsController::OnHide() {
    UIController::OnHide();
    // Hiding the window must not leave the battle paused, but a battle that is already running is
    // left alone.
    if (PVEUtil::IsPaused()) RestoreGame(/*bPause=*/false);
}

void SelectPartsController::Tick() {
    if (!_isSelectNodeOpen) return;
    // Uses real time, as the battle is paused meanwhile. A full bar triggers nothing here.
    HudUtil::Fill(m_View->selectSlider, HudUtil::Ratio(Time::RealtimeSinceStartup() - showTime, selectTime));
    TimeManager::KeepPaused(true);
}

void SelectPartsController::OnPveExpEvent(const PveExpEvent& event) {
    // Other players' experience events are ignored, since `pveLevel` describes the local player.
    if (IsLocalPlayerIndex(event.actorIndex)) pveLevel = event.level;
}

void SelectPartsController::SetSelectNodeOpen(bool open) {
    // Opening an offer that is already open therefore doesn't restart its timer.
    if (open == _isSelectNodeOpen) return;
    _isSelectNodeOpen = open;
    if (open) showTime = Time::RealtimeSinceStartup();
    HudUtil::Fill(m_View->selectSlider, 0);
}

void SelectPartsController::RestoreGame(bool bPause) {
    HudUtil::HideCrossHair(bPause, HideCorssType::PartsWindow);
    TimeManager::PauseFightGame(bPause);
}

// Shows the skills on offer, and pauses the battle.
void SelectPartsController::ShowSelectParts() {
    const PartsInfoComponent* model = PVEUtil::Parts();
    const bool isForLocalPlayer = model && model->IsSelfPickUp();
    if (isForLocalPlayer) SetSelectNodeOpen(true);
    // This fails if there is no offer. It also fails if the offer isn't for the local player, because the cards weren't
    // opened above.
    if (!_onRefreshParts()) {
        SetSelectNodeOpen(false);
        return Debug::LogWarning("PartsList is Null!Close Window");
    }

    const PartsView& view = *m_View;
    HudUtil::ShowByMoving(view.selectPartsNode, true);
    HudUtil::PlayInstead(view.playableOpen, view.playableClose);
    // With `selectAllPartsLv` at 5, the button appears at levels 5, 10, 15 and so on. The check
    // for a positive value comes first because a remainder by 0 is undefined.
    const bool canTakeAll = view.selectAllPartsLv > 0 && pveLevel % view.selectAllPartsLv == 0;
    HudUtil::Show(view.selectAllPartsBtn, canTakeAll);
    // Despite its name, this pauses the battle.
    RestoreGame(/*bPause=*/true);
}

bool SelectPartsController::_onRefreshParts() {
    const PartsInfoComponent* model = PVEUtil::Parts();
    const PartsList* offer = model ? model->GetCurSelectParts() : nullptr;
    if (!_isSelectNodeOpen || !offer) return false;
    const auto& cards = m_View->seletPartInfos;
    Debug::LogWarning("RefreshParts  partsList.parts.Count = {0} , m_View.selectPartInfos.Length = {1}",
                      offer->parts.size(), cards.size());
    // Runs over the cards rather than the offer. With 3 cards and 2 skills, the third card is
    // hidden; with 4 skills, the last one isn't shown.
    for (size_t i = 0; i < cards.size(); ++i) {
        if (i < offer->parts.size())
            cards[i]->SetInfo(offer->parts[i], model->GetOwnedPartLevel(offer->parts[i].PartId));
        HudUtil::ShowByMoving(&cards[i]->Object(), i < offer->parts.size());
    }
    return true;
}

void SelectPartsController::CloseSelectParts() {
    HudUtil::PlayInstead(m_View->playableClose, m_View->playableOpen);
    // Resuming alone wouldn't be enough: while the flag is set, Tick asks for the pause again.
    SetSelectNodeOpen(false);
    RestoreGame(/*bPause=*/false);
}

}  // namespace Quillory
