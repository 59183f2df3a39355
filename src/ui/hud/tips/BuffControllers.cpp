#include "ui/hud/tips/BuffControllers.h"

#include "battle/BattleWorld.h"
#include "battle/TimeManager.h"
#include "battle/combat/buffs/BuffComponent.h"
#include "battle/events/ActorEvents.h"
#include "battle/events/BuffEvents.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/profile/TableValues.h"
#include "ui/framework/helpers/ImageHelpers.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

namespace {

/// Draws a buff. Returns false if the buff should be hidden.
bool DrawBuff(BuffItemView& item, const BuffData& buff) {
    const auto* row = Tables().GetBuffInfosDataByID(buff.buffId);
    const auto start = static_cast<double>(buff.startTime);
    const float progress = HudUtil::Ratio(double(TimeManager::GetServerTime()) - start, double(buff.endTime) - start);
    if (!row || !row->showBuff || progress > 1) return false;
    if (item.setBuffId(buff.buffId)) SetImage(item.m_kBuffIcon.Get(), row->buffIcon);
    HudUtil::Fill(item.m_kMask, progress);
    return true;
}

}  // namespace

void BuffController::Tick() {
    if (HudUtil::ResetIfElapsed(m_kLastUpdateTime, m_kUpdateIterval)) refreshBuffGroupView();
}

void BuffController::refreshBuffGroupView() {
    const auto* buffs = GetPlayerComponent<BuffComponent>();
    for (size_t i = 0; i < m_View->m_kBuffItemList.size(); ++i) {
        const auto& item = m_View->m_kBuffItemList[i];
        if (!item) continue;
        bool isVisible = false;
        if (buffs && i < buffs->GetBuffList().size()) isVisible = DrawBuff(*item, buffs->GetBuffList()[i]);
        if (!isVisible) HudUtil::Show(item->m_kBuffPopup, false);
        HudUtil::Show(item, isVisible);
    }
}

void CowBattleBuffController::Attach() {
    mEvents.Listen(Quillory_ECS_UI_CowBattleBuff, Bind<&CowBattleBuffController::AddBuff>(this));
    mEvents.Listen(Quillory_ECS_UI_EnergyCellRefresh, Bind<&CowBattleBuffController::OnEnergyCells>(this));
}

void CowBattleBuffController::AddBuff(const CowBattleBuffEvent& event) {
    buff.push_back({event.tipsType, event.buffId});
    lastTime = 0;
}

void CowBattleBuffController::OnEnergyCells(const EnergyCellRefreshEvent& event) {
    if (!IsLocalPlayer(event.actor)) return;
    if (event.count > std::exchange(lastEnergyCellNum, event.count)) ShowTips({PbProtocol::EBuffTipsType_HpUp, 0});
}

void CowBattleBuffController::Tick() {
    if (buff.empty() || !HudUtil::ResetIfElapsed(lastTime, m_View->buffTipsDeltaTime)) return;
    ShowTips(buff.front());
    buff.pop_front();
}

void CowBattleBuffController::ShowTips(const BuffTips& tips) {
    AnimationOperation* banner = m_View->buffEntryView ? m_View->buffEntryView->BannerOf(tips.buffTipsType) : nullptr;
    if (!banner) return;
    if (tips.buffTipsType == PbProtocol::EBuffTipsType_PassiveSkill) {
        const auto* row = Tables().GetBuffInfosDataByID(tips.buffTblId);
        if (!row) return;
        SetImage(m_View->passiveSkillIcon.Get(), row->buffIcon);
        m_View->passiveSkillTipsText.SetText(HudUtil::Localize(row->buff_Name, "Actor"));
    }
    banner->PlayOpenAnimation();
}

}  // namespace Quillory
