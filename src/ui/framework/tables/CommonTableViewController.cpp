#include "ui/framework/tables/CommonTableViewController.h"

#include "engine/scene/ComponentClass.h"
#include "ui/framework/tables/RowCell.h"

namespace Quillory {

void CommonTableViewController::Init(float widthOrHeight, int num, const SetCell& setCell) {
    m_setViewCell = setCell;
    m_TotalRowCount = num;
    m_heightOrWidth = widthOrHeight;
    if (!m_tableView) m_tableView = GetComponent<TableView>();
    need(m_tableView.Get(), "table view").SetDataSource(this);
    need(m_CellObj.Get(), "cell template").Object().SetActive(false);
}

void CommonTableViewController::Refresh() {
    if (m_tableView) m_tableView->ReloadData();
}

TableViewCell* CommonTableViewController::GetCellForRowInTableView(TableView& table, int row, Transform& parent) {
    const auto [cell, isNew] = RowCell::GetOrCreate(table, *m_CellObj, parent);
    CallGuarded(typeid(*this), "SetCell", [&] { m_setViewCell(cell->GetTransform(), row, isNew); });
    return cell.Get();
}

REGISTER_COMPONENT(CommonTableViewCell)
REGISTER_COMPONENT(CommonTableViewController)

}  // namespace Quillory
