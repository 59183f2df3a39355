#pragma once

#include "engine/ui/scroll/TableView.h"

namespace Quillory {

class CommonTableViewCell final : public TableViewCell {
public:
    std::string_view ReuseIdentifier() const override { return "CommonTableViewCell"; }
};

/// Serves a table view with rows of one size and one template, which native code fills.
class CommonTableViewController final : public Component, public ITableViewDataSource {
public:
    /// Fills a cell: gets the cell, its row from 0, and whether it has just been made.
    using SetCell = OwnedDelegate<void(Transform&, int, bool)>;

    /// The table view. Unless one is named, it is that of the own object.
    Ref<TableView> m_tableView;
    Ref<CommonTableViewCell> m_CellObj;

    FIELDS(CommonTableViewController, m_tableView, m_CellObj)

    void Init(float widthOrHeight, int num, const SetCell& setCell);
    /// Sets the number of rows, which shows with the next `Refresh`.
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
