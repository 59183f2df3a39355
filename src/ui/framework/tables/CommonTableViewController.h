#pragma once

#include "engine/ui/scroll/TableView.h"

namespace Quillory {

class CommonTableViewCell final : public TableViewCell {
public:
    std::string_view ReuseIdentifier() const override { return "CommonTableViewCell"; }
};

/// Table view data source for C++ code. All rows have the same size, and are copies of `m_CellObj`.
class CommonTableViewController final : public Component, public ITableViewDataSource {
public:
    /// Fills a cell. Receives the cell, its row (from 0), and whether the cell is new.
    using SetCell = OwnedDelegate<void(Transform&, int, bool)>;

    /// The table view. Defaults to the one on this object.
    Ref<TableView> m_tableView;
    Ref<CommonTableViewCell> m_CellObj;

    FIELDS(CommonTableViewController, m_tableView, m_CellObj)

    void Init(float widthOrHeight, int num, const SetCell& setCell);
    /// Sets the number of rows. Takes effect at the next `Refresh`.
    void SetCount(int count) { m_TotalRowCount = count; }
    void Refresh();

    int GetNumberOfRowsForTableView(TableView&) override { return std::max(m_TotalRowCount, 0); }
    float GetHeightForRowInTableView(TableView&, int) override { return m_heightOrWidth; }
    TableViewCell* GetCellForRowInTableView(TableView& table, int row, Transform& parent) override;

private:
    int m_TotalRowCount = 0;
    float m_heightOrWidth = 0;
    SetCell m_setViewCell;
};

}  // namespace Quillory
