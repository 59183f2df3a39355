#include "devtools/testtools/Hud.h"

#include "battle/TimeManager.h"
#include "battle/UtilState.h"
#include "battle/weapons/OperatorControllerNew.h"
#include "core/strings/StringUtility.h"
#include "devtools/console/UIDebugConsole.h"
#include "engine/application/Screen.h"
#include "engine/base/Format.h"
#include "script/LobbyState.h"
#include "ui/hud/common/FPS.h"

namespace Quillory {

int Hud::FontSize() {
    return ToInt(Screen::Height() * 0.0277777f);
}

Routine Hud::ChangeScreenResolution(int width, float ratio) {
    Screen::SetResolution(width, ToInt(width * ratio));
    co_await EndOfFrame{};
}

void Hud::Start() {
    m_BackRect = Rect(0, 0, Screen::Width(), Screen::Height());
}

void Hud::OnOverlay(Gui& gui) {
    // Don't draw over the open console.
    const DebugConsole* console = DebugConsole::instance();
    if (console && console->mainUI && console->mainUI->IsOpened()) return;
    if (m_IsShowPanel) DrawPanel(gui);
    const GuiStyle style{.fontSize = FontSize(), .textColor = {1, 0, 0}};
    gui.Label({0, 48, 400, 50}, Format("FPS:{0}({1}X{2})", FPS::Value(), Screen::Width(), Screen::Height()), style);
    gui.Label({0, 96, 400, 200}, Format("LobbyId:{0}", SharedWithScripts().lobbyId), style);
    gui.Label({200, 96, 400, 200}, "IP:" + Runtime::State<LobbyState>().port.value_or(""), style);
    gui.Label({0, 144, 400, 200}, "Time:" + StringUtility::GetFormatDateUTC(TimeManager::GetServerTimeSec()), style);
}

void Hud::DrawPanel(Gui& gui) {
    constexpr float kMargin = 10;
    const GuiStyle labels{.fontSize = 48}, switches{.fontSize = 36};
    const float rowWidth = m_BackRect.width - 2 * kMargin;
    const float rowHeight = (m_BackRect.height - 2 * kMargin) * 0.08f;
    float nextTop = kMargin;
    const auto nextRow = [&] {
        const Rect row{kMargin, nextTop, rowWidth, rowHeight};
        nextTop += rowHeight;
        return row;
    };
    const auto slider = [&](const char* name, float& value, float maximum) {
        gui.Label(nextRow(), Format("{0}{1}", name, value), labels);
        value = gui.Slider(nextRow(), value, 0, maximum);
    };

    OperatorControllerNew& aim = OperatorControllerNew::Instance();
    gui.Box(m_BackRect);
    // Factors for acceleration and damping. At present, they have no effect.
    aim.moveAccelerateEnabled = gui.Toggle(nextRow(), aim.moveAccelerateEnabled, "加速", switches);
    slider("加速因子：", aim.moveAccelerate, 1);
    slider("削减倍率：", aim.sensitiveOffset, 1);
    // Enemies within this number of pixels from the screen's centre attract the aim, with this speed in degrees per
    // second.
    slider("吸引阈值：", aim.maxDistanceAttraction, 1000);
    slider("吸引速率：", aim.attractionSpeed, 10);
    if (gui.Button(nextRow(), "Hide", switches)) m_IsShowPanel = false;
}

}  // namespace Quillory
