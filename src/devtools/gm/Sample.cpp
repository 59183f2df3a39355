#include "devtools/gm/Sample.h"

#include "battle/AISwitchComponent.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/FightGame.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/weapons/aiming/ScreenAimingComponent.h"
#include "core/events/RaiseEvent.h"
#include "devtools/console/UIDebugConsole.h"
#include "devtools/gm/GmCommands.h"
#include "devtools/testtools/Hud.h"
#include "engine/application/Screen.h"

namespace Quillory {

namespace {

constexpr Rect kMatchRect{0, 50, 400, 50};

/// Draws a button at the bottom of the screen. Its left edge is `offset` pixels to the left of the centre. Returns
/// whether it was clicked.
bool BottomButton(Gui& gui, int offset, std::string_view text) {
    return gui.Button(Rect(Screen::Width() / 2 - offset, Screen::Height() - 50, 100, 40), text);
}

std::string MatchInfo(const SceneInfoComponent& scene) {
    std::string own, others;
    for (const auto& [camp, names] : scene.AIInfo) {
        if (camp == scene.selfCamp) own = "友方：\n";
        for (const std::string& name : names) (camp == scene.selfCamp ? own : others) += name;
    }
    return scene.matchTagFlag + "\n " + own + "敌方：\n" + others;
}

}  // namespace

void Sample::Start() {
    static constexpr ConsoleCommands::Handler kHandlers[] = {
        {"Commond", false,
         [](Component* panel, const std::string& line) { static_cast<Sample*>(panel)->Commond(line); }}};
    DebugConsole::AddCommand("Commond", "Commond", "Commond", kHandlers, this);
}

void Sample::Commond(const std::string& line) {
    Gm::Interpret(line);
}

void Sample::OnOverlay(Gui& gui) {
    const DebugConsole* console = DebugConsole::instance();
    UIDebugConsole* window = console ? console->mainUI.Get() : nullptr;
    // The open console covers the screen.
    if (!window || window->IsOpened()) return;
    const GuiStyle style{.fontSize = 25,
                         .textColor = window->GetErrorCount() < 1 ? Color::White() : Color{1, 0, 0},
                         .alignment = Alignment::Center};
    if (gui.Button(Rect(Screen::Width() / 2, Screen::Height() - 50, 100, 50), "Open Console", style)) {
        window->OckMinimizeCom();  // Opens the console, despite its name.
    }
    const FightGame* battle = GetFightGame();
    if (!battle || !battle->isRuning()) return;
    DrawBattleButtons(gui);
    if (mShowMatchInfo) {
        gui.Label(kMatchRect, MatchInfo(*GetSceneInfo()), {.fontSize = Hud::FontSize(), .fontStyle = FontStyle::Bold});
    }
}

// The number in each call is the distance in pixels from the centre of the screen to the button's left edge. All
// buttons are to the left of the centre.
void Sample::DrawBattleButtons(Gui& gui) {
    // Turn the bots on or off.
    AISwitchComponent* bots = GetFightGame()->aIModule().GetSingleEntity().aiSwtichComponent();
    if (bots && BottomButton(gui, 260, bots->Switch ? "关闭AI" : "开启AI")) bots->Switch = !bots->Switch;

    // Let the computer control the player.
    const bool automatic = IsAutoBattle();
    if (BottomButton(gui, 60, automatic ? "关闭托管AI" : "托管AI")) SetAutoBattle(!automatic);

    // Preview the actual aiming area. The event has no parameters.
    if (BottomButton(gui, 760, "瞄准实际区域预览"))
        RaiseEvent(Quillory_ECS_GamePlay_PreviewScreenAimRegion, kDefaultParam);

    // Show the weapon's recoil curve.
    if (BottomButton(gui, 560, "后坐力曲线")) {
        const GameEntity* player = LocalPlayer();
        if (player && player->screenAimingComponent()) player->screenAimingComponent()->EditorDrawCurve();
    }

    // End the battle.
    if (BottomButton(gui, 360, "退出战斗")) Gm::SendBattleCommand("endmap");

    // Kill the player, by removing a large amount of health.
    constexpr int32_t kHealthChange = -5000;
    if (BottomButton(gui, 160, "自己死亡")) Gm::SendBattleCommand("hp", kHealthChange);

    // Show or hide the information about the match.
    if (BottomButton(gui, 470, "对局信息")) mShowMatchInfo = !mShowMatchInfo;
}

}  // namespace Quillory
