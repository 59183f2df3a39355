#include "ui/hud/phrases/ChatMenu.h"

#include "battle/GameValues.h"
#include "core/events/RaiseEvent.h"
#include "engine/time/Time.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

void ChatMenu::Toggle() {
    const bool opens = panel && !panel->ActiveSelf();
    HudUtil::Show(panel, opens);
    HudUtil::Show(closePanel, opens);
    BattleValues().isOpenPhraseMenu = opens;
    RaiseEvent(Quillory_ECS_UI_CloseScorePanel);
}

void ChatMenu::Close() {
    HudUtil::Show(panel, false);
    HudUtil::Show(closePanel, false);
    ClearFlags();
}

void ChatMenu::OnCloseEvent(const Event& event) {
    Close();
    if (!event.evtParam) return;
    startCD = Time::RealtimeSinceStartup();
    if (icon) icon->SetColor({0, 0, 0, 0.7f});
    HudUtil::Show(mask, true);
}

void ChatMenu::UpdateCD() {
    if (!startCD) return;
    const double passed = Time::RealtimeSinceStartup() - *startCD;
    if (passed <= coolingTime) return HudUtil::Fill(mask, HudUtil::Ratio(passed, coolingTime));
    startCD.reset();
    if (icon) icon->SetColor(Color::White());
    HudUtil::Show(mask, false);
}

void ChatMenu::CloseAllWithCooldown() {
    RaiseEvent(Quillory_ECS_UI_ClosePhraseMenu, kDefaultParam);
}

void ChatMenu::ClearFlags() {
    BattleValues().isOpenPhraseMenu = BattleValues().isDragPhraseMenu = false;
}

}  // namespace Quillory
