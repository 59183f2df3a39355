#include "engine/ui/scroll/TableView.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

namespace {

/// Maximum number of reloads per frame. Without this limit, a callback that requests a reload each time would cause an
/// endless loop.
constexpr int kTableRounds = 3;
/// Minimum distance of a drag beyond the last row to raise `onPullPastEnd`, in units.
constexpr float kPullDistance = 20;

}  // namespace

RectTransform* TableView::Content() const {
    const ScrollRect* scroll = GetScrollRect();
    return scroll ? scroll->Content() : nullptr;
}

Axis TableView::TableAxis() const {
    const ScrollRect* scroll = GetScrollRect();
    return scroll && scroll->horizontal && !scroll->vertical ? Axis::Horizontal : Axis::Vertical;
}

float TableView::ViewLength() const {
    const ScrollRect* scroll = GetScrollRect();
    return scroll ? Along(scroll->Viewport().Size(), TableAxis()) : 0;
}

float TableView::ScrollableHeight() const {
    return mRows.empty() ? 0 : std::max(mRows.back().end - ViewLength(), 0.0f);
}

float TableView::ScrollPosition() const {
    const RectTransform* content = Content();
    if (!content) return 0;
    return TableAxis() == Axis::Horizontal ? -content->AnchoredPosition().x : content->AnchoredPosition().y;
}

void TableView::MoveContent(float position) {
    RectTransform* content = Content();
    if (!content) return;
    Vector2 at = content->AnchoredPosition();
    Along(at, TableAxis()) = TableAxis() == Axis::Horizontal ? -position : position;
    content->SetAnchoredPosition(at);
    GetScrollRect()->StopMovement();
}

void TableView::SetScrollPosition(float position) {
    if (mWantsReload) UpdateRows();
    if (std::isnan(position) || !Alive()) return;
    MoveContent(std::clamp(position, 0.0f, ScrollableHeight()));
    UpdateRows();
}

TableViewCell* TableView::CellAtRow(int row) const {
    return row >= mFirst && row < VisibleRowRange().End() ? mCells[row - mFirst].Get() : nullptr;
}

TableViewCell* TableView::GetReusableCell(std::string_view identifier) {
    for (size_t i = mSpareCells.size(); i-- > 0;) {
        TableViewCell* cell = mSpareCells[i].Get();
        if (cell && cell->ReuseIdentifier() != identifier) continue;
        mSpareCells.erase(mSpareCells.begin() + i);
        if (!cell) continue;
        cell->Object().SetActive(true);
        return cell;
    }
    return nullptr;
}

void TableView::ReloadData() {
    mWantsReload = true;
    UpdateRows();
}

void TableView::LateUpdate() {
    if (mWantsReload) UpdateRows();
}

void TableView::OnEndDrag(PointerEventData&) {
    if (ScrollPosition() > ScrollableHeight() + kPullDistance) onPullPastEnd.Invoke();
}

void TableView::UpdateRows() {
    if (std::exchange(mUpdating, true)) return;
    for (int round = 0; round < kTableRounds && Alive() && Content(); ++round) {
        if (std::exchange(mWantsReload, false)) Reload();
        if (Alive()) ShowRows(RowsInView(), round == kTableRounds - 1);
        if (!mWantsReload && Alive() && RowsInView() == VisibleRowRange()) break;
    }
    // Deactivate unused cells only at the end, because most of them are reused first.
    for (size_t i = 0; i < mSpareCells.size(); ++i) {
        if (mSpareCells[i]) mSpareCells[i]->Object().SetActive(false);
    }
    mUpdating = false;
}

void TableView::Reload() {
    while (!mCells.empty()) ReleaseCell(false);
    std::vector<Row> rows;
    CallGuarded(typeid(*this), "ReloadData", [&] {
        const int count = mSourceLife.Alive() && Alive() ? mSource->GetNumberOfRowsForTableView(*this) : 0;
        if (count > kMaxRows) Debug::LogError("{0} shows only {1} of {2} rows", Object().Name(), kMaxRows, count);
        double start = 0;
        for (int row = 0; row < std::min(count, kMaxRows) && mSourceLife.Alive() && Alive(); ++row) {
            const float requested = mSource->GetHeightForRowInTableView(*this, row);
            const float height = requested > 0 ? std::min(requested, 1e6f) : 0;
            rows.push_back({float(start), float(start + height)});
            start += height + std::max(spacing, 0.0f);
        }
    });
    mRows = std::move(rows);
    RectTransform* content = Alive() ? Content() : nullptr;
    if (!content) return;
    const Axis axis = TableAxis();
    Vector2 min = content->AnchorMin(), max = content->AnchorMax(), pivot = content->Pivot();
    Along(min, axis) = Along(max, axis) = Along(pivot, axis) = axis == Axis::Horizontal ? 0 : 1;
    content->SetAnchors(min, max);
    content->SetPivot(pivot);
    const float before = Along(content->Size(), axis);
    content->SetSize(axis, mRows.empty() ? 0 : mRows.back().end);
    if (Along(content->Size(), axis) < before && ScrollPosition() > ScrollableHeight()) MoveContent(ScrollableHeight());
}

TableView::Range TableView::RowsInView() const {
    const float from = ScrollPosition(), to = from + ViewLength();
    const auto first = std::ranges::partition_point(mRows, [&](const Row& row) { return row.end <= from; });
    const auto end = std::partition_point(first, mRows.end(), [&](const Row& row) { return row.start < to; });
    return {int(first - mRows.begin()), int(end - first)};
}

void TableView::ShowRows(Range wanted, bool last) {
    while (!mCells.empty() && mFirst < wanted.first) ReleaseCell(true);
    while (!mCells.empty() && VisibleRowRange().End() > wanted.End()) ReleaseCell(false);
    if (mCells.empty()) mFirst = wanted.first;
    // Stop if a reload is requested, because the data source may have changed its rows.
    while (Alive() && VisibleRowRange() != wanted && (!mWantsReload || last)) {
        const bool front = mFirst > wanted.first;
        const int row = front ? mFirst - 1 : VisibleRowRange().End();
        const Ref<TableViewCell> cell = MakeCell(row);
        mCells.insert(front ? mCells.begin() : mCells.end(), cell);
        mFirst = std::min(mFirst, row);
        if (cell) onCellVisibilityChanged.Invoke(row, true);
    }
}

Ref<TableViewCell> TableView::MakeCell(int row) {
    const Ref<RectTransform> content = Content();
    if (!content || !mSourceLife.Alive()) return nullptr;
    Ref<TableViewCell> cell;
    CallGuarded(typeid(*this), "GetCellForRowInTableView",
                [&] { cell = mSource->GetCellForRowInTableView(*this, row, content->GetTransform()); });
    if (!cell || !content || !Alive()) return nullptr;
    cell->GetTransform().SetParent(&content->GetTransform(), false);
    cell->Rectangle().SetInsetAndSize(TableAxis(), mRows[row].start, mRows[row].end - mRows[row].start);
    return cell;
}

void TableView::ReleaseCell(bool front) {
    const int row = front ? mFirst++ : VisibleRowRange().End() - 1;
    const Ref<TableViewCell> cell = front ? mCells.front() : mCells.back();
    mCells.erase(front ? mCells.begin() : std::prev(mCells.end()));
    if (!cell) return;
    mSpareCells.push_back(cell);
    onCellVisibilityChanged.Invoke(row, false);
}

REGISTER_COMPONENT(TableViewCell)
REGISTER_COMPONENT(TableView)

}  // namespace Quillory
