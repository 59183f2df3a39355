#include "ui/framework/tables/LuaTableSource.h"

#include "core/lua/binding/ScriptExport.h"
#include "engine/scene/ComponentClass.h"
#include "ui/framework/UIServices.h"
#include "ui/framework/tables/RowCell.h"

namespace Quillory {

void LuaTableSource::Awake() {
    if (!m_tableView) m_tableView = GetComponent<TableView>();
}

void LuaTableSource::ConnectTable(const HeightFunc& height, const CountFunc& count, const CellFunc& fill) {
    if (!height || !count || !fill) throw Error("a table needs functions for height, count and cell");
    need(m_tableView.Get(), "table view").SetDataSource(this);
    m_SetWidthOrHeightFunc = height;
    m_GetNumberOfRowsForTableView = count;
    m_GetCellForRowInTableView = fill;
    m_IsNeedGetRowCount = true;
    m_LastUpdateTime = UIServices::ServerTime();
    IsRepeatUpdate = false;
}

void LuaTableSource::Refresh() {
    IsRepeatUpdate = false;
    if (m_tableView) m_tableView->ReloadData();
    m_LastUpdateTime = UIServices::ServerTime();
}

void LuaTableSource::Update() {
    if (IsRepeatUpdate && UIServices::ServerTime() - m_LastUpdateTime > m_UpdateInternalMs) Refresh();
}

void LuaTableSource::ScrollToPos(float position) {
    if (m_tableView) m_tableView->SetScrollPosition(position);
}

void LuaTableSource::ScrollToEnd() {
    if (!m_tableView || !m_tableView->Content()) return;
    m_tableView->SetScrollPosition(m_tableView->MaxScrollPosition());
    if (m_tableView) m_tableView->RefreshVisibleRows();
}

int LuaTableSource::GetNumberOfRowsForTableView(TableView& table) {
    if (std::exchange(m_IsNeedGetRowCount, false)) {
        m_TotalRowCount = std::max(ToInt(m_GetNumberOfRowsForTableView.CallOr(m_TotalRowCount, table)), 0);
    }
    return m_TotalRowCount;
}

float LuaTableSource::GetHeightForRowInTableView(TableView&, int row) {
    return m_SetWidthOrHeightFunc.CallOr(0, row);
}

TableViewCell* LuaTableSource::GetCellForRowInTableView(TableView& table, int row, Transform& parent) {
    const auto [cell, isNew] = RowCell::GetOrCreate(table, TemplateOf(row), parent);
    m_GetCellForRowInTableView(cell->GetTransform(), row, isNew);
    return cell.Get();
}

REGISTER_COMPONENT(LuaTableViewCell)

SCRIPT_CLASS(LuaTableSource) {
    exports.Function<&LuaTableSource::Refresh>();
    exports.Function<&LuaTableSource::RefreshRows>();
    exports.Function<&LuaTableSource::ScrollToPos>();
    exports.Function<&LuaTableSource::ScrollToEnd>();
    exports.Function<&LuaTableSource::GetNumberOfRowsForTableView>();
    exports.Function<&LuaTableSource::GetHeightForRowInTableView>();
    exports.Function<&LuaTableSource::GetCellForRowInTableView>();
    exports.Property<&LuaTableSource::IsRepeatUpdate>();
}

}  // namespace Quillory
