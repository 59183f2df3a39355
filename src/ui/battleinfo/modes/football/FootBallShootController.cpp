#include "actions/runner/ActionRequests.h"
#include "actions/runner/ActionV2Component.h"
#include "battle/ActorFacts.h"
#include "battle/HUDUIChangableBtn.h"
#include "battle/combat/actor/StateComponent.h"
#include "engine/time/Time.h"
#include "protocol/messages/Enums.h"
#include "ui/battleinfo/modes/football/FootBallControllers.h"
#include "ui/hud/common/HudUtil.h"

namespace Quillory {

namespace {

int32_t AimingAction() {
    return HudUtil::ConfigInt("football_parabola");
}

bool CanKick(const GameEntity& player) {
    return HasState(player, State::FootBall) && player.actionV2Component();
}

}  // namespace

void FootBallShootController::Attach() {
    using Self = FootBallShootController;
    mWidgets.OnDown(m_View->FootBallShootBtn, Pressed<&Self::OnPress>(this));
    mWidgets.OnUp(m_View->FootBallShootBtn, Pressed<&Self::OnRelease>(this));
    mWidgets.OnClick(m_View->CancelShootBtn, Bind<&Self::OnCancel>(this));
    mEvents.Listen(Quillory_ECS_UI_UIChangeByAction, Told<&Self::OnButtonChange>(this));
    mEvents.Listen(Quillory_ECS_UI_Player_Recover, Told<&Self::OnRecover>(this));
    // The release of a press may have come while nobody listened.
    bholder = false;
    HudUtil::Show(m_View->CancelShootBtn, false);
}

void FootBallShootController::OnPress() {
    constexpr double kBetweenShots = 1;
    const GameEntity* player = GameCoreUtil::LocalPlayer();
    if (!player || bholder || (lastShootTime && Time::RealtimeSinceStartup() - *lastShootTime < kBetweenShots)) return;
    if (CanKick(*player)) player->actionV2Component()->Add(AimingAction()).isInterrupt = true;
    bholder = true;
    HudUtil::Show(m_View->CancelShootBtn, true);
}

GameEntity* FootBallShootController::LetGo() {
    GameEntity* player = GameCoreUtil::LocalPlayer();
    if (!player || !std::exchange(bholder, false)) return nullptr;
    HudUtil::Show(m_View->CancelShootBtn, false);
    return CanKick(*player) ? player : nullptr;
}

void FootBallShootController::OnRelease() {
    const GameEntity* kicker = LetGo();
    if (!kicker) return;
    kicker->actionV2Component()->Remove(AimingAction()).isInterrupt = true;
    lastShootTime = Time::RealtimeSinceStartup();
}

void FootBallShootController::OnCancel() {
    if (GameEntity* kicker = LetGo())
        GameCoreUtil::removeAction(*kicker, AimingAction(), PbProtocol::EInterruptType_Force);
}

void FootBallShootController::OnRecover(const EvtParam& told) {
    if (HudUtil::IsLocalPlayer(told.eParam)) bholder = false;
}

void FootBallShootController::OnButtonChange(const EvtParam& told) {
    if (told.iParam != static_cast<int32_t>(HUDUIChangableBtn::FootBall) || !m_View->FootBallShootBtn) return;
    HudUtil::Show(m_View->FootBallShootBtn, told.bParam);
    HudUtil::Show(m_View->CancelShootBtn, false);
}

}  // namespace Quillory
