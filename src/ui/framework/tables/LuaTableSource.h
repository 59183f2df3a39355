#pragma once

#include "engine/ui/scroll/TableView.h"

namespace Quillory {

class LuaTableViewCell : public TableViewCell {
public:
    std::string_view ReuseIdentifier() const override { return "LuaTableViewCell"; }
};

/// What the two table controllers of the scripts share: it passes the questions of a table view on to their functions.
/// Rows count from 0.
class LuaTableSource : public Component, public ITableViewDataSource {
public:
    using HeightFunc = OwnedDelegate<float(int)>;
    using CountFunc = OwnedDelegate<double(TableView&)>;
    /// Fills a cell: gets the cell, its row, and whether it has just been made.
    using CellFunc = OwnedDelegate<void(Transform&, int, bool)>;

    /// The table view. Unless one is named, it is that of the own object.
    Ref<TableView> m_tableView;
    int64_t m_UpdateInternalMs = 1000;
    /// Asks for one `Refresh`, as soon as the last one is older than `m_UpdateInternalMs`.
    bool IsRepeatUpdate = false;

    FIELDS(LuaTableSource, m_tableView, m_UpdateInternalMs)

    virtual void Refresh();
    /// Makes the next reload ask for the number of rows again.
    void RefreshRows() { m_IsNeedGetRowCount = true; }
    virtual void ScrollToPos(float position);
    void ScrollToEnd();

    int GetNumberOfRowsForTableView(TableView& table) override;
    float GetHeightForRowInTableView(TableView& table, int row) override;
    TableViewCell* GetCellForRowInTableView(TableView& table, int row, Transform& parent) override;

protected:
    /// Serves the table view with these functions. Throws `Error` without one of them, or without a table view.
    void Serve(const HeightFunc& height, const CountFunc& count, const CellFunc& fill);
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
