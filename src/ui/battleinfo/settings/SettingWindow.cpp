#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/FightGame.h"
#include "battle/weapons/OperatorController.h"
#include "battle/weapons/OperatorControllerNew.h"
#include "battle/weapons/aiming/ICrossHairHud.h"
#include "core/events/RaiseEvent.h"
#include "core/managers/GlobalConst.h"
#include "net/Requests.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/Lobby.h"
#include "render/audio/AudioManager.h"
#include "ui/battleinfo/settings/ControlsPage.h"
#include "ui/battleinfo/settings/GraphicsPage.h"
#include "ui/battleinfo/settings/IngameSettingsView.h"
#include "ui/battleinfo/settings/SettingControllers.h"
#include "ui/framework/stages/StageManager.h"
#include "ui/framework/visibility/Visibility.h"
#include "ui/framework/windows/UIManager.h"
#include "ui/hud/buttons/Controls.h"
#include "ui/hud/common/HostWindow.h"
#include "ui/hud/common/Playback.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

namespace {

/// Returns the settings in JSON, as the server expects them. `language` is always 0.
std::string SettingsReport(const AudioManager& audio) {
    const int32_t quality = std::max(GlobalConst::GetQualityLvFromEnum(Runtime::State<GlobalConst>().CurQuality), 0);
    // Send the sensitivity of the older `OperatorController`, as the server expects, even if `OperatorControllerNew` is
    // used. It is sent in percent, rounded to two decimals.
    const double percent = OperatorController::Instance().horizontalValue * 100;
    const double sensitivity = RoundHalfEven(percent * 100) / 100;
    // The outer braces are added separately, because `Format` uses braces for its placeholders.
    return "{" +
           Format(R"("automatic":{0},"quality":{1},"language":0,"sensitivity":{2},"music":{3},"sound":{4})",
                  OperatorControllerNew::Instance().autoFire, quality, sensitivity,
                  RoundToInt(audio.MusicVolume() * 100), RoundToInt(audio.SoundVolume() * 100)) +
           "}";
}

/// Sends the settings to a server: in a battle to the battle server, otherwise to the lobby server.
void ReportSettingToServer() {
    constexpr int32_t kSettingsEvent = 1021;
    const FightGame* game = GetFightGame();
    const auto* audio = Manager::Get<AudioManager>();
    if (!game || !audio) return;
    auto report = ProtoFactory::Get<PbProtocol::C2LobbyAliyunLogReportReq>();
    report->playerId = game->localPlayerId;
    report->eventId = kSettingsEvent;
    report->eventStr = SettingsReport(*audio);
    const auto* stages = Manager::Get<StageManager>();
    if (stages && stages->GetCurrentStageName() == Runtime::State<GlobalConst>().BattleStage.StageName)
        Send(std::move(report), PbProtocol::MSGID_C2BATTLE_ALIYUNLOG_REPORT);
    else Send(std::move(report), PbProtocol::MSGID_C2LOBBY_ALIYUNLOG_REPORT);
}

}  // namespace

/// The settings window, used both in the lobby and in battles. Volume changes take effect immediately, other changes
/// when the player confirms them.
class SettingWindow final : public HostWindow<IngameSettingsView> {
    void SetUp(const ScriptValues&) override {
        mGraphics = &AddController<GraphicsPage>();
        mControls = &AddController<ControlsPage>();
        AddController<SettingController>();
        AddController<PVESettingController>();
        mPersistentWidgets.OnClick(m_View->m_Sure, Bind<&SettingWindow::OnClickExit>(this));
        mPersistentWidgets.OnClick(m_View->m_bindAccount, Bind<&SettingWindow::_onShowBindAccount>(this));
    }

    void OnShow(const ScriptValues& args) override {
        // In the monster mode, a page about the battle replaces the account page. It is opened first, in other modes
        // the normal page.
        const bool isPVE = IsPveBattle();
        HudUtil::Show(m_View->battleToggle, isPVE);
        HudUtil::Show(m_View->accountToggle, !isPVE);
        (isPVE ? m_View->battleToggle : m_View->normalToggle)->SetIsOn(true);
        HostWindow::OnShow(args);
        HudUtil::EnableSteering(false);
        HudUtil::HideCrossHair(true, HideCorssType::SettingWindow);
    }

    void OnHide() override {
        if (!IsAttached()) return;
        HudUtil::EnableSteering(true);
        SetShowTeamTips(true, true);
        HostWindow::OnHide();
        HudUtil::HideCrossHair(false, HideCorssType::SettingWindow);
    }

    Routine OnShowAnimation() override { return HudUtil::PlayAndWait(m_View->animation, true); }
    Routine OnHideAnimation() override { return HudUtil::PlayAndWait(m_View->animation, false); }

    /// Called when the player confirms the settings. Applies, saves and reports them, and closes the window.
    void OnClickExit() {
        // Ignore further taps while the window is closing.
        if (!IsAttached()) return;
        mGraphics->SetGraphicSetting();
        mControls->Save();
        ReportSettingToServer();

        UIManager& windows = need(Manager::Get<UIManager>(), "window manager");
        Hide(/*bAnim=*/true);
        const FightGame* game = GetFightGame();
        const bool isInBattle = game && game->isRuning();
        // Despite its name, this function shows the window of the lobby.
        if (!isInBattle) windows.HideWindowToLobby();
    }

    void _onShowBindAccount() {
        UIManager& windows = need(Manager::Get<UIManager>(), "window manager");
        windows.HideWindow(GetName(), true);
        windows.ShowWindow("AccountManagementWindow", /*auto_animation=*/true);
    }

    GraphicsPage* mGraphics = nullptr;
    ControlsPage* mControls = nullptr;
};

REGISTER_WINDOW(SettingWindow)

}  // namespace Quillory
