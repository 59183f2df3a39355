#include "devtools/console/UIDebugConsole.h"

#include "battle/BattleHelpers.h"
#include "battle/FightGame.h"
#include "core/managers/Manager.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/input/Mouse.h"
#include "engine/input/Touches.h"
#include "engine/render/Camera.h"
#include "engine/scene/Layers.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/widgets/Button.h"
#include "engine/ui/widgets/InputField.h"
#include "ui/framework/windows/StageLayers.h"
#include "ui/framework/windows/UIManager.h"
#include "ui/framework/windows/Window.h"

namespace Quillory {

namespace {

/// Name of `DebugPanelUI`, an empty window that the game's window manager shows while the console is open.
constexpr const char* kFrameworkWindow = "DebugPanelUI";
/// Pages of the menu. If it is folded, there is only a button to unfold it.
constexpr int kUnfoldedMenu = 0, kFoldedMenu = 1;
/// Names of the message types in the console's template, such as "info" in "info_text". Indexed by `DebugLogType`.
constexpr const char* kTypeNames[] = {"info", "warn", "error"};

bool IsBattleRunning() {
    const FightGame* battle = GetFightGame();
    return battle && battle->isRuning();
}

bool IsBattleUnpaused() {
    return IsBattleRunning() && !GetFightGame()->Pause();
}

}  // namespace

class DebugPanelUI final : public Window {};

/// Called when the console starts. Sets up the window's objects, which were created from a template. Texts such as
/// "open/list" are the paths of these objects.
void UIDebugConsole::OnShown() {
    SetMaximized(!manager->settingConfig.defaultMinimize);
    SetLook(Object(), "menu", kUnfoldedMenu);  // Show the menu's buttons, not only the one that unfolds it.

    m_list = &ComponentAt<TableView>("open/list");
    m_list->SetDataSource(this);
    // The list stops scrolling to new messages when the developer touches it. Pulling it past its end resumes this.
    m_list->onPullPastEnd.SetListener({this, [this] { m_listKeepDown = true; }});
    // The visible rows are copies of this one.
    if (!mRowTemplate) mRowTemplate = &Instantiate("row", &m_list->GetTransform());
    mRowTemplate->SetActive(false);

    BindMenu();
    BindInputs();

    // Hide the message counters of the minimised console, so that it is invisible.
    for (const Transform* counter : ObjectAt(Object(), "minimize_com").GetTransform().Children()) {
        counter->Object().SetActive(false);
    }
    RefreshSetting();
}

void UIDebugConsole::BindMenu() {
    // Returns a listener that passes the state of a switch to `set`. This changes the list, so nothing stays selected.
    const auto setsFilter = [this](void (DebugConsole::*set)(bool)) -> OwnedDelegate<void(bool)> {
        return {this, [this, set](bool on) {
                    ClearSelection();
                    (*manager.*set)(on);
                }};
    };
    OnClick("open/menu/clear_btn", {this, [this] {
                                        ClearSelection();
                                        manager->ClearLog();
                                    }});
    // A new console shows all messages, each in its own row.
    OnSwitch("open/menu/collapse_btn", /*on=*/false, setsFilter(&DebugConsole::SetCollapsed));
    OnSwitch("open/menu/info_btn", /*on=*/true, setsFilter(&DebugConsole::SetInfo));
    OnSwitch("open/menu/warn_btn", /*on=*/true, setsFilter(&DebugConsole::SetWarn));
    OnSwitch("open/menu/error_btn", /*on=*/true, setsFilter(&DebugConsole::SetError));
    OnClick("open/menu/setting_btn", Bind<&UIDebugConsole::OckSetting>(this));
    OnClick("open/menu/hide_btn", Bind<&UIDebugConsole::OckClose>(this));
    OnClick("open/menu_show_btn", {this, [this] { SetLook(Object(), "menu", kUnfoldedMenu); }});
    OnClick("open/menu_hide_btn", {this, [this] { SetLook(Object(), "menu", kFoldedMenu); }});
}

void UIDebugConsole::BindInputs() {
    const auto OnFilterChange = [this](const std::string& filter) {
        ClearSelection();
        manager->SetFilter(filter);
    };
    ComponentAt<InputField>("open/fliter_com/input_text").onValueChanged.SetListener({this, OnFilterChange});
    InputField& line = ComponentAt<InputField>("open/cmd_com/input_text");
    line.onValueChanged.SetListener(Bind<&UIDebugConsole::OnCmdChange>(this));
    line.onKeyDown.SetListener(Bind<&UIDebugConsole::OnEnterCmdSend>(this));
    OnClick("open/cmd_com/send_btn", Bind<&UIDebugConsole::OckCmdSend>(this));
    OnCmdChange("");  // Hides the button for sending until the developer types a command.
}

void UIDebugConsole::RefreshSetting() {
    const DebugConsoleSetting& setting = manager->settingConfig;
    SetLook(Object(), "transparent", setting.transparent);
    for (const char* part : {"open/fliter_com", "open/cmd_com", "open/scroll_bar", "minimize_com"}) {
        SetLook(ObjectAt(Object(), part), "transparent", setting.transparent);
    }
    ComponentAt<CanvasGroup>("open/list").SetBlocksRaycasts(!setting.touch);
    Refresh();
}

bool UIDebugConsole::IsListTouched() {
    return std::ranges::any_of(Touches::All(), [this](const Touch& touch) {
        return touch.phase == TouchPhase::Began &&
               (m_list->Rectangle().ContainsScreenPoint(touch.position, nullptr) ||
                ComponentAt<RectTransform>("open/scroll_bar").ContainsScreenPoint(touch.position, nullptr));
    });
}

void UIDebugConsole::ShowMessageCounts() {
    for (size_t type = 0; type < std::size(kTypeNames); ++type) {
        const std::string count = std::to_string(manager->Count(static_cast<DebugLogType>(type)));
        ComponentAt<Label>(Format("minimize_com/{0}_text", kTypeNames[type])).SetText(count);
        ComponentAt<Label>(Format("open/menu/{0}_btn/title", kTypeNames[type])).SetText(count);
    }
}

void UIDebugConsole::LateUpdate() {
    // Stop scrolling to new messages once the developer touches or scrolls the list.
    const bool listIgnoresInput = manager->settingConfig.touch;
    if (m_maximizeShow && !listIgnoresInput) {
        if (Mouse::Wheel() > 0 || IsListTouched()) m_listKeepDown = false;
    }

    if (!mNeedsRefresh) return;
    mNeedsRefresh = false;
    ShowMessageCounts();
    if (!m_maximizeShow) return;
    mRows = manager->Rows();
    m_list->ReloadData();
    if (m_listKeepDown) m_list->SetScrollPosition(m_list->MaxScrollPosition());
}

int UIDebugConsole::GetNumberOfRowsForTableView(TableView&) {
    return static_cast<int>(mRows.size());
}

bool UIDebugConsole::IsExpanded(const LogEntry& entry) const {
    return entry.selected && !manager->settingConfig.single;
}

float UIDebugConsole::GetHeightForRowInTableView(TableView&, int row) {
    const Vector2 size = mRowTemplate->GetComponent<RectTransform>()->Size();
    if (!IsExpanded(*mRows[row])) return size.y;
    const Label& text = ComponentAt<Label>(*mRowTemplate, "content_text");
    const Vector2 textSize = text.Rectangle().Size();
    return size.y - textSize.y + text.PreferredSize(mRows[row]->ToString(), textSize.x).y;
}

TableViewCell* UIDebugConsole::GetCellForRowInTableView(TableView& table, int row, Transform& parent) {
    TableViewCell* cell = table.GetReusableCell("TableViewCell");
    if (!cell) cell = ::Quillory::Instantiate(*mRowTemplate, &parent).GetComponent<TableViewCell>();
    SceneObject& item = need(cell, "cell of the console's row").Object();
    item.SetActive(true);
    item.GetComponent<RectTransform>()->SetSize(Axis::Vertical, GetHeightForRowInTableView(table, row));
    ItemRenderer(row, item);
    return cell;
}

void UIDebugConsole::ItemRenderer(int row, SceneObject& item) {
    const std::shared_ptr<LogEntry>& entry = mRows[row];
    item.SetName(Format("row {0}", row));
    SetLook(item, "type", static_cast<int>(entry->logType));
    SetLook(item, "color", row % 2);  // The rows alternate between two colours.
    // If the row stands for several equal messages, show how many.
    constexpr int kWithCount = 0, kWithoutCount = 1;
    SetLook(item, "group", entry->logCount > 1 ? kWithCount : kWithoutCount);
    SetLook(item, "selected", entry->selected);
    SetLook(item, "transparent", manager->settingConfig.transparent);
    ComponentAt<Label>(item, "count_text").SetText(entry->logCount < 1000 ? std::to_string(entry->logCount) : "999+");
    Label& text = ComponentAt<Label>(item, "content_text");
    text.SetOverflow(IsExpanded(*entry) ? TextOverflow::Overflow : TextOverflow::Ellipsis);
    text.SetText(IsExpanded(*entry) ? entry->ToString() : entry->logContent);
    text.SetColor(manager->settingConfig.listFontColor());
    item.GetComponent<Button>()->onClick.SetListener({this, [this, entry] { OckClickItem(entry); }});
}

void UIDebugConsole::OckClickItem(const std::shared_ptr<LogEntry>& entry) {
    const bool opensInSeparateWindow = manager->settingConfig.single;
    if (opensInSeparateWindow) {
        if (!m_detailUI)
            m_detailUI = &Make<UIDebugConsoleDetail>(*manager, "detail_panel", "Window - DebugConsoleDetail");
        m_detailUI->Show();
        m_detailUI->Refresh(*entry);
    }

    // Select the entry, or deselect it if it was selected. At most one entry is selected.
    if (selectedEntryData && selectedEntryData != entry) selectedEntryData->selected = false;
    entry->selected = !entry->selected;
    selectedEntryData = entry;
    m_listKeepDown = false;
    Refresh();
}

void UIDebugConsole::OckSetting() {
    if (!m_settingUI)
        m_settingUI = &Make<UIDebugConsoleSetting>(*manager, "setting_panel", "Window - DebugConsoleSetting");
    m_settingUI->Show();
}

void UIDebugConsole::OnCmdChange(const std::string& line) {
    ObjectAt(Object(), "open/cmd_com/send_btn").SetActive(!line.empty());
}

void UIDebugConsole::OnEnterCmdSend(KeyCode key) {
    if (key == KeyCode::Return || key == KeyCode::KeypadEnter) OckCmdSend();
}

void UIDebugConsole::OckCmdSend() {
    InputField& input = ComponentAt<InputField>("open/cmd_com/input_text");
    const std::string line = input.GetText();
    input.SetText("");
    DebugConsole::ExecuteCommand(line);
}

void UIDebugConsole::SetMaximized(bool open) {
    m_maximizeShow = open;
    SetLook(Object(), "window", open ? 0 : 1);
    Refresh();
}

void UIDebugConsole::OckMinimizeCom() {
    SetMaximized(true);
    _openConsole = true;  // The other developer tools hide while this is set.

    // Hide the game: the UI camera only renders the layer "PackageUI", and the game's camera is disabled. For the
    // game's window manager, the open console is the empty window `kFrameworkWindow`.
    if (Camera* stage = UIManager::UICamera()) stage->cullingMask = Layers::Mask({"PackageUI"});
    Camera* const main = Camera::Main();
    if (Camera* camera = main ? main : UIManager::LobbyCamera()) {
        mainCamera = camera;
        camera->SetEnabled(false);
    }
    if (auto* windows = Manager::Get<UIManager>()) windows->ShowWindow(kFrameworkWindow, /*auto_animation=*/true);

    // Also hide the controls of a battle, unless it is paused.
    if (!IsBattleUnpaused()) return;
    if (!gameHud) gameHud = SceneObject::Find("GameHud(Clone)");
    if (gameHud) gameHud->SetActive(false);
}

void UIDebugConsole::OckClose() {
    if (!m_maximizeShow) return;
    SetMaximized(false);

    // Undo what `OckMinimizeCom` has done. The UI camera renders the layers of the battle or of the lobby again.
    SetStageCameraMask(IsBattleRunning());
    if (Camera* camera = mainCamera ? mainCamera.Get() : Camera::Main()) camera->SetEnabled(true);
    mainCamera = nullptr;
    if (auto* windows = Manager::Get<UIManager>()) windows->DestroyWindow(kFrameworkWindow, /*auto_animation=*/true);
    _openConsole = false;  // The other developer tools appear again.
    if (IsBattleUnpaused() && gameHud) gameHud->SetActive(true);
}

REGISTER_WINDOW(DebugPanelUI)

}  // namespace Quillory
