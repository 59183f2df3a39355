#pragma once

#include "devtools/console/ConsoleWindow.h"
#include "engine/ui/scroll/TableView.h"

namespace Quillory {

enum class KeyCode;

/// The console's main window. Covers the whole screen, or is invisible while minimised.
class UIDebugConsole final : public ConsoleWindow, public ITableViewDataSource {
public:
    /// Schedules an update of the window for the end of the frame. Can be called for every message, even those that the
    /// window itself logs.
    void Refresh() { mNeedsRefresh = true; }
    void RefreshSetting();
    /// Opens the console, and disables the game's camera and the battle's HUD. Named after "minimize_com", the part of
    /// the template that represents the minimised console.
    void OckMinimizeCom();
    /// Minimises the console, and enables the game's camera and the battle's HUD again.
    void OckClose();
    /// Returns whether the developer has opened the console. False if it is only visible because the setting
    /// `defaultMinimize` is off.
    bool IsOpened() const { return _openConsole; }
    int32_t GetErrorCount() const { return manager->Count(DebugLogType::Error); }
    void ReleaseMemory() { gameHud = nullptr; }
    void ClearSelection() { selectedEntryData = nullptr; }

    int GetNumberOfRowsForTableView(TableView& table) override;
    float GetHeightForRowInTableView(TableView& table, int row) override;
    TableViewCell* GetCellForRowInTableView(TableView& table, int row, Transform& parent) override;

protected:
    void OnShown() override;
    void LateUpdate() override;

private:
    /// Returns whether the developer starts to touch the list or its scroll bar in this frame.
    bool IsListTouched();
    /// Updates the numbers of messages in both forms of the window.
    void ShowMessageCounts();
    /// Connects the buttons of the menu.
    void BindMenu();
    /// Connects the input fields for the filter and for commands.
    void BindInputs();
    void SetMaximized(bool open);
    /// Shows an entry of `mRows` in a row of the list.
    void ItemRenderer(int row, SceneObject& item);
    /// Returns whether a row shows the whole text and stack. This is the case for the selected one, unless clicked
    /// messages open in a separate window.
    bool IsExpanded(const LogEntry& entry) const;
    /// Called when the developer clicks a message.
    void OckClickItem(const std::shared_ptr<LogEntry>& entry);
    void OckSetting();
    void OnCmdChange(const std::string& line);
    void OnEnterCmdSend(KeyCode key);
    void OckCmdSend();

    Ref<TableView> m_list;
    /// Hidden row that is copied to create new rows, and used to calculate their height.
    Ref<SceneObject> mRowTemplate;
    /// The entries currently shown in the list.
    DebugConsole::Entries mRows;
    /// The entry that was clicked last.
    std::shared_ptr<LogEntry> selectedEntryData;
    Ref<UIDebugConsoleDetail> m_detailUI;
    Ref<UIDebugConsoleSetting> m_settingUI;
    /// The game's camera, which is disabled while the console is open.
    Ref<Camera> mainCamera;
    Ref<SceneObject> gameHud;
    /// Whether the list scrolls to new messages.
    bool m_listKeepDown = true;
    /// Whether the window is visible, as opposed to minimised.
    bool m_maximizeShow = false;
    bool _openConsole = false;
    bool mNeedsRefresh = false;
};

}  // namespace Quillory
