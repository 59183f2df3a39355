#pragma once

#include "engine/ui/scroll/TableView.h"

namespace Quillory {

class LuaTableViewCell : public TableViewCell {
public:
    std::string_view ReuseIdentifier() const override { return "LuaTableViewCell"; }
};

/// Base class of table controllers for scripts. Calls script functions to provide a table view with its data. Rows are
/// numbered from 0.
class LuaTableSource : public Component, public ITableViewDataSource {
public:
    using HeightFunc = OwnedDelegate<float(int)>;
    using CountFunc = OwnedDelegate<double(TableView&)>;
    /// Fills a cell. Receives the cell, its row, and whether the cell is new.
    using CellFunc = OwnedDelegate<void(Transform&, int, bool)>;

    /// The table view. Defaults to the one on this object.
    Ref<TableView> m_tableView;
    int64_t m_UpdateInternalMs = 1000;
    /// Set this to true to request a `Refresh`. The table waits until `m_UpdateInternalMs` milliseconds have passed
    /// since the previous `Refresh`.
    bool IsRepeatUpdate = false;

    FIELDS(LuaTableSource, m_tableView, m_UpdateInternalMs)

    virtual void Refresh();
    /// Makes the table ask for the number of rows again when it is next reloaded.
    void RefreshRows() { m_IsNeedGetRowCount = true; }
    virtual void ScrollToPos(float position);
    void ScrollToEnd();

    int GetNumberOfRowsForTableView(TableView& table) override;
    float GetHeightForRowInTableView(TableView& table, int row) override;
    TableViewCell* GetCellForRowInTableView(TableView& table, int row, Transform& parent) override;

protected:
    /// Connects the table view to these functions. Throws `Error` if one of them or the table view is missing.
    void ConnectTable(const HeightFunc& height, const CountFunc& count, const CellFunc& fill);
    virtual LuaTableViewCell& TemplateOf(int row) = 0;
    void Awake() override;
    void Update() override;

private:
    int64_t m_LastUpdateTime = 0;
    HeightFunc m_SetWidthOrHeightFunc;
    CountFunc m_GetNumberOfRowsForTableView;
    CellFunc m_GetCellForRowInTableView;
    int m_TotalRowCount = 0;
    bool m_IsNeedGetRowCount = false;
};

}  // namespace Quillory
