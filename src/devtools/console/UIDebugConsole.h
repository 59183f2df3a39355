#pragma once

#include "devtools/console/ConsoleWindow.h"
#include "engine/ui/scroll/TableView.h"

namespace Quillory {

enum class KeyCode;

/// The console's main window: open over the whole screen, or minimised to nothing.
class UIDebugConsole final : public ConsoleWindow, public ITableViewDataSource {
public:
    /// Late in this frame, so that it may be asked for by any message, also one that the window itself logs.
    void Refresh() { mStale = true; }
    void RefreshSetting();
    /// Opens it, and switches the game's camera and the battle's HUD off.
    void OckMinimizeCom();
    void OckClose();
    /// Whether the developer has opened it.
    bool IsOpened() const { return _openConsole; }
    int32_t GetErrorCount() const { return manager->Count(DebugLogType::Error); }
    /// Forgets the battle's HUD.
    void ReleaseMemory() { gameHud = nullptr; }
    /// Forgets the selection.
    void Reset() { selectedEntryData = nullptr; }

    int GetNumberOfRowsForTableView(TableView& table) override;
    float GetHeightForRowInTableView(TableView& table, int row) override;
    TableViewCell* GetCellForRowInTableView(TableView& table, int row, Transform& parent) override;

protected:
    void OnShown() override;
    void LateUpdate() override;

private:
    void BindMenu();
    void BindInputs();
    void SetMaximized(bool open);
    void ItemRenderer(int row, SceneObject& item);
    bool IsExpanded(const LogEntry& entry) const;
    void OckClickItem(const std::shared_ptr<LogEntry>& entry);
    void OckSetting();
    void OnCmdChange(const std::string& line);
    void OnEnterCmdSend(KeyCode key);
    void OckCmdSend();

    Ref<TableView> m_list;
    /// Never shown: rows are copies of it, and it measures them.
    Ref<SceneObject> mRowModel;
    /// The console's rows as the list last took them.
    DebugConsole::Entries mRows;
    std::shared_ptr<LogEntry> selectedEntryData;
    Ref<UIDebugConsoleDetail> m_detailUI;
    Ref<UIDebugConsoleSetting> m_settingUI;
    Ref<Camera> mainCamera;
    Ref<SceneObject> gameHud;
    bool m_listKeepDown = true;
    bool m_maximizeShow = false;
    bool _openConsole = false;
    bool mStale = false;
};

}  // namespace Quillory
