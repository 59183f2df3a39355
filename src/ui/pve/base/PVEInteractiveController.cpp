/*
 * Starts the level and keeps the clock, boss display and kill count running. `SetUp` passes the
 * level's times and waves to the scene's components, then creates `mBoss` and `mKills`, which get
 * their show, hide and update calls from this class. While the battle runs, each tick updates the
 * clock, then the boss, then the kills. Score and crosshair are updated by events instead.
 */
#include "ui/pve/base/PVEInteractiveController.h"

#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/events/WeaponEvents.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/match/rounds/SceneTimeComponent.h"
#include "battle/pve/PVE2GamePlayUtils.h"
#include "battle/pve/PVE2MonsterDataComponent.h"
#include "protocol/messages/TablesGToP.h"
#include "ui/hud/buttons/Controls.h"
#include "ui/hud/common/FPS.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Widgets.h"
#include "ui/pve/PVEUtil.h"

namespace Quillory::IngamePVEBaseWindowController {

void InteractiveController::SetUp() {
    GameEntity* scene = SceneEntity();
    if (!scene || !scene->sceneInfo()) return Debug::LogError("InteractiveController：scene为空！");
    scene->sceneInfo()->SceneUIFxRoot = m_View->UIFxRoot;
    StartLevel(*scene);
    mBoss.CreateView(*m_View);
    mKills.CreateView(*m_View);
}

void InteractiveController::StartLevel(GameEntity& scene) {
    const auto* level = PVEUtil::LevelRow();
    // Set before the waves are checked, so a level without valid waves still has a time for the
    // clock.
    if (level) scene.sceneInfo()->pveTotalTime = level->battleTime;
    // `waves` is only set if `level` exists, so `level` can be used without another check further
    // down.
    const auto waves = level ? PVE2MonsterDataComponent::WaveRangeOf(*level) : std::nullopt;
    if (!waves) return Debug::LogError("Monster ID count is Error");
    if (auto* monsters = scene.GetComponent<PVE2MonsterDataComponent>()) monsters->InitFromCurrentLevel();
    // The elapsed time is passed undivided, in milliseconds, whereas the clock works in seconds.
    scene.sceneTimeComponent()->InitMonsterGroupList(
        waves->first, waves->second, PVE2GamePlayUtils::GetServerLogicTimeSinceStart(scene), level->BossBattleTime);
}

void InteractiveController::Attach() {
    using Self = InteractiveController;
    mWidgets.OnClick(m_View->SettingBtn, Bind<&Self::_onSettings>(this));
    mWidgets.OnClick(m_View->JumpBtn, Bind<&Self::_onJump>(this));
    mWidgets.OnClick(m_View->ReloadBtn, Bind<&Self::_onReload>(this));
    mEvents.Listen(Quillory_ECS_UI_PersonScoreInfo, Bind<&Self::OnScore>(this));
    mEvents.Listen(Quillory_ECS_UI_PVE2CrossHair, Bind<&Self::OnCrossHair>(this));
    mBoss.OnShow();
    mKills.OnShow();
    // Draws the clock at once, even if the battle isn't running and `Tick` would skip it. This
    // also updates `mBoss`, so `mBoss.OnShow` has to come earlier.
    ShowClockTime(GetServerTimeSinceStart());
}

void InteractiveController::OnHide() {
    // The window doesn't have these two in its own list of controllers, so hiding has to be passed
    // on here.
    mBoss.OnHide();
    mKills.OnHide();
    UIController::OnHide();
}

void InteractiveController::Tick() {
    // Comes before the check below, so the frame rate is still updated after the battle.
    RefreshFPS();
    // Stop updating once the battle is over. Otherwise, the number of kills would drop to 0, because it is stored in
    // the player's `InitialWeaponComponent`, which is reset at the end.
    if (!IsGameProcessing()) return;
    ShowClockTime(GetServerTimeSinceStart());
    mKills.Update();
}

int64_t InteractiveController::GetServerTimeSinceStart() {
    // The division drops the fraction: 1999 ms is 1 second. Without a scene, the result is 0.
    const GameEntity* scene = SceneEntity();
    return scene ? PVE2GamePlayUtils::GetServerLogicTimeSinceStart(*scene) / 1000 : 0;
}

void InteractiveController::ShowClockTime(int64_t sinceStart) {
    SceneInfoComponent* scene = GetSceneInfo();
    // The clock is hidden during warnings and boss fights. In the meantime, `pveSurviveTime` doesn't change.
    if (scene && m_View->TimeTxt && m_View->TimeTxt->Object().ActiveSelf()) {
        // With a total of 300 seconds, 75 seconds after the start gives 225.
        const int64_t secondsLeft = scene->pveTotalTime - sinceStart;
        // `ToInt` clamps values that don't fit into 32 bits.
        scene->pveSurviveTime = ToInt(static_cast<double>(sinceStart));
        m_View->TimeTxt->SetText(HudUtil::ClockText(ToInt(static_cast<double>(secondsLeft))));
    }
    // Outside the condition because the boss's countdown has to run while the clock is hidden.
    mBoss.Update();
}

void InteractiveController::RefreshFPS() {
    if (HudUtil::ResetIfElapsed(_kLastFPSRecordTime, 1)) HudUtil::WriteFormat(m_View->FPSText, "FPS:{0}", FPS::Value());
}

void InteractiveController::OnScore() {
    // The score is read from the player's component; the event only says when to look.
    if (const auto* player = GetPlayerComponent<ActorDataComponent>())
        HudUtil::WriteFormat(m_View->Score, "{0}", player->score);
}

void InteractiveController::OnCrossHair(const PVE2CrossHairEvent& event) {
    // The event says whether the target is in range, but the view expects the opposite.
    if (event.isShown) m_View->ShowCrossHair(event.position.x, event.position.y, !event.isInRange);
    else m_View->HideCrossHair();
}

void InteractiveController::_onSettings() {
    HudUtil::PressSettings();
}

void InteractiveController::_onJump() {
    HudUtil::PressJump();
}

void InteractiveController::_onReload() {
    // The mask is only filled if the press is reported as successful; otherwise it keeps its
    // current state.
    if (HudUtil::PressReload()) HudUtil::Fill(m_View->RemainCountMask, 1);
}

}  // namespace Quillory::IngamePVEBaseWindowController
