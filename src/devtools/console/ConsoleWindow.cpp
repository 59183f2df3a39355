/*
 * Creates the console's windows from templates and implements the ones for details and settings.
 * `Make` builds the root object, adds the window and sets `manager`; `Show` must come after that,
 * because the settings window reads `manager` in `OnShown`. `OnShown` runs each time a window is
 * shown, so listeners are replaced and not added. Parts are looked up by their path, and a missing
 * one throws `Error`, so the paths here must match the templates.
 */
#include "devtools/console/ConsoleWindow.h"

#include "devtools/console/UIDebugConsole.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/content/Resources.h"
#include "engine/text/Label.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/scroll/ScrollRect.h"
#include "engine/ui/widgets/Button.h"
#include "engine/ui/widgets/PageController.h"
#include "engine/ui/widgets/Toggle.h"

namespace Quillory {

SceneObject& ConsoleWindow::Instantiate(const std::string& layout, Transform* parent) {
    const auto source = Resources::LoadTemplate(std::string(LogConst::UI_PACKAGE_PATH) + "/" + layout);
    return need(source.get(), "template of the console").Instantiate(parent);
}

SceneObject& ConsoleWindow::MakeRoot(const std::string& layout, const std::string& name) {
    SceneObject& root = Instantiate(layout, nullptr);
    root.SetName(name);
    // Without this, loading another scene would destroy the window while the console still refers
    // to it.
    root.DontDestroyOnLoad();
    Canvas& canvas = need(root.GetComponent<Canvas>(), "canvas of the console");
    canvas.SetSortingOrder(std::numeric_limits<int32_t>::max());
    canvas.Fit();
    return root;
}

void ConsoleWindow::Show() {
    Object().SetActive(true);
    OnShown();
}

SceneObject& ConsoleWindow::ObjectAt(const SceneObject& from, std::string_view path) {
    const Transform* part = from.GetTransform().Find(path);
    if (!part) throw Error(Format("{0} has no {1}", from.Name(), path));
    return part->Object();
}

void ConsoleWindow::SetLook(const SceneObject& object, std::string_view controller, int page) {
    need(PageController::Find(object, controller), "controller in a template of the console").SetPage(page);
}

void ConsoleWindow::OnClick(std::string_view path, const OwnedDelegate<void()>& action) const {
    ComponentAt<Button>(path).onClick.SetListener(action);
}

void ConsoleWindow::OnSwitch(std::string_view path, bool on, const OwnedDelegate<void(bool)>& action) const {
    Toggle& toggle = ComponentAt<Toggle>(path);
    // The listener from an earlier `Show` may still be set, and a notification would call it as if
    // the user had clicked.
    toggle.SetIsOnWithoutNotify(on);
    toggle.onValueChanged.SetListener(action);
}

void UIDebugConsoleDetail::OnShown() {
    OnClick("close_btn", {this, [this] { Hide(); }});
}

void UIDebugConsoleDetail::Refresh(const LogEntry& entry) {
    SetLook(Object(), "type", static_cast<int>(entry.logType));  // Show the icon for this type of message.
    Label& text = ComponentAt<Label>("list/item/content_text");
    text.SetText(entry.ToString());
    // The height can only be measured after the text has been set.
    const float needed = text.PreferredHeight(), room = ComponentAt<RectTransform>("list").Size().y;
    // The item is at least as high as the list. In a list of height 400, a text of 900 gives 900
    // and can be scrolled, while one of 100 gives 400.
    ComponentAt<RectTransform>("list/item").SetSize(Axis::Vertical, std::max(needed, room));
    // The list only catches touches if there is something to scroll.
    ComponentAt<CanvasGroup>("list").SetBlocksRaycasts(needed > room);
    // The window is reused, so the position left by the previous entry must be reset. It is
    // relative to the item's size and is therefore set last.
    ComponentAt<ScrollRect>("list").SetNormalizedPosition(Axis::Vertical, 1);
}

void UIDebugConsoleSetting::OnShown() {
    using Setting = DebugConsoleSetting;
    // Each switch changes a field of the settings.
    constexpr std::pair<const char*, bool Setting::*> kSwitches[] = {
        {"minimize_btn", &Setting::defaultMinimize},
        {"transparent_btn", &Setting::transparent},
        {"touch_btn", &Setting::touch},    // Touches pass through the list of messages.
        {"single_btn", &Setting::single},  // A clicked message opens in a separate window.
    };
    for (const auto& [button, setting] : kSwitches) {
        // The callback outlives the local array, so it keeps its own copy of the pointer to the
        // field.
        OnSwitch(button, manager->settingConfig.*setting,
                 {this, [this, member = setting](bool on) { manager->settingConfig.*member = on; }});
    }
    OnClick("title/close_btn", Bind<&UIDebugConsoleSetting::OckClose>(this));
    // Choose the colour of the messages. A click always selects a colour, even if it was already selected.
    for (int32_t i = 0; i < std::ssize(Setting::LIST_FONT_COLOR); ++i) {
        // The template counts colours from 1 and the array from 0: index 0 belongs to "color_1"
        // and "color_btn_1".
        ComponentAt<Graphic>(Format("color_list/item/color_{0}", i + 1))
            .SetColor(Setting::LIST_FONT_COLOR[i].ToColor());
        OnSwitch(Format("color_list/item/color_btn_{0}", i + 1), i == manager->settingConfig.listFontColorIndex,
                 {this, [this, i](bool) { OckColor(i); }});
    }
}

// Sets each switch again, so that exactly the chosen one is on. A click on the selected colour has
// just turned its switch off, and this turns it back on. Notifying the switches would call this
// method again from within itself.
void UIDebugConsoleSetting::OckColor(int32_t index) {
    manager->settingConfig.listFontColorIndex = index;
    for (int32_t i = 0; i < std::ssize(DebugConsoleSetting::LIST_FONT_COLOR); ++i) {
        ComponentAt<Toggle>(Format("color_list/item/color_btn_{0}", i + 1)).SetIsOnWithoutNotify(i == index);
    }
}

// The switches only write to `settingConfig`. The main window is told about the changes here, on
// closing.
void UIDebugConsoleSetting::OckClose() {
    manager->mainUI->RefreshSetting();
    Hide();
}

}  // namespace Quillory
