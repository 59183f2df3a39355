#include "ui/hud/tips/KillTipsController.h"

#include "actions/runner/ActionV2Component.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/events/KillEvents.h"
#include "battle/match/SceneInfoComponent.h"
#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"
#include "protocol/messages/Enums.h"
#include "ui/framework/helpers/ImageHelpers.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Playback.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

namespace {

/// States of the banner's `TagStateOperation`.
enum KillBanner { kFirstBlood, kFirstRevenge, kFirstKill, kStreakRevenge, kStreakKill };

std::vector<HudText> NumbersIn(const std::vector<Ref<SceneObject>>& animations) {
    std::vector<HudText> numbers;
    for (const auto& animation : animations) numbers.push_back(HudText::Find(animation.Get(), "Text/Num"));
    return numbers;
}

}  // namespace

void KillTipsController::Attach() {
    if (m_PlayerDataModel) mEvents.Listen<&KillTipsController::OnKill>(this);
}

void KillTipsController::OnKill(const KillInfoEvent& kill) {
    const int32_t killer = kill.killer, victim = kill.killed, self = m_PlayerDataModel->LocalPlayerIndex;
    if (!m_PlayerDataModel->FindPlayer(killer) || !m_PlayerDataModel->FindPlayer(victim)) return;
    // Ignore deaths by poison, for which the event lists the victim as the killer.
    if (killer == victim) return;
    if (killer == self) {
        (m_curInfo ? m_queueInfo : m_curInfo) = Info{kill.continuousKillCount, victim == killerId, kill.isFirstBlood};
    } else if (victim == self) {
        killerId = killer;
    }
    if (victim == killerId) killerId = -1;
}

void KillTipsController::Tick() {
    if (!m_curInfo) return;
    m_curInfo->lifetime -= Time::DeltaTime();
    if (m_curInfo->lifetime < 0) {
        HudUtil::Show(m_View->tsKillTip, false);
        m_curInfo = std::exchange(m_queueInfo, std::nullopt);
    }
    if (m_curInfo && !std::exchange(m_curInfo->init, true)) _InitKillTips(*m_curInfo);
}

void KillTipsController::_InitKillTips(const Info& info) {
    const IngameBaseView& view = *m_View;
    // Treat 0 as a first kill, because the local server (`src/battle/server`) doesn't count kill streaks.
    const bool isFirst = info.killCnt <= 1;
    HudUtil::Show(view.tsKillTip, true);
    HudUtil::Show(view.ObjFirstKillTip, isFirst);
    HudUtil::Show(view.ObjKillTip, !isFirst);
    if (isFirst) {
        HudUtil::SetState(view.tsKillTip, info.isFB ? kFirstBlood : info.revenge ? kFirstRevenge : kFirstKill);
    } else {
        HudUtil::SetState(view.tsKillTip, info.revenge ? kStreakRevenge : kStreakKill);
        DrawStreak(std::clamp(info.killCnt, 0, 99));
    }
    HudUtil::Play(HudUtil::At(view.AnimKillTips, isFirst ? 0 : 1));
}

void KillTipsController::DrawStreak(int32_t count) {
    const auto draw = [this](int position, int32_t digit) {
        SetImage(HudUtil::At(m_View->KillNumIcons, position).Get(),
                 Format("Sprites/Kill/UI_Ingame_Kill_{0}", digit + 2));
    };
    HudUtil::Show(HudUtil::At(m_View->KillNumIcons, 1), count >= 10);
    draw(0, count >= 10 ? count / 10 : count);
    if (count >= 10) draw(1, count % 10);
}

void ContinuousKillTipsController::Attach() {
    mEvents.Listen(Quillory_ECS_UI_BattleInfoChange,
                   EventHandler<&ContinuousKillTipsController::HandleBattleInfoChange>(this));
}

void ContinuousKillTipsController::HandleBattleInfoChange(const EvtParam& event) {
    SceneInfoComponent* scene = GetSceneInfo();
    if (!scene || scene->gameModeId == PbProtocol::EGameModeType_CowBoy ||
        scene->gameModeId == PbProtocol::EGameModeType_CowBoyMulti)
        return;
    const GameEntity* entity = FindEntity(event.iParam);
    const auto* numbers = scene->GetActorBattleByIndex(event.iParam);
    auto* actions = entity ? entity->GetComponent<ActionV2Component>() : nullptr;
    if (actions && numbers && numbers->continuousKillCount >= kMinStreak)
        actions->Add(kStreakAction).isInterrupt = true;
}

void ContinuousKillTipsView::CreateView(SceneObject&) {
    Text_KillNull = NumbersIn(Anime_KillNull);
    Text_MultiKill = NumbersIn(Anime_MultiKill);
}

REGISTER_COMPONENT(ContinuousKillTipsView)

}  // namespace Quillory
