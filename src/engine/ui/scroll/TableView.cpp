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

float TableView::MaxScrollPosition() const {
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
    MoveContent(std::clamp(position, 0.0f, MaxScrollPosition()));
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
    if (ScrollPosition() > MaxScrollPosition() + kPullDistance) onPullPastEnd.Invoke();
}

void TableView::UpdateRows() {
    if (mUpdating) return;
    mUpdating = true;

    // The data source and the listeners can do anything, even destroy the table. Another round is necessary if they
    // have requested a reload, or moved the content.
    for (int round = 0; round < kTableRounds && Alive() && Content(); ++round) {
        if (mWantsReload) {
            mWantsReload = false;
            Reload();
        }
        // In the last round, fill the view in any case. A reload that is still requested then waits for `LateUpdate`.
        const bool isLastRound = round == kTableRounds - 1;
        if (Alive()) ShowRows(RowsInView(), /*stopsForReload=*/!isLastRound);
        if (!mWantsReload && Alive() && RowsInView() == VisibleRowRange()) break;
    }
    // Deactivate unused cells only at the end, because most of them are reused first.
    for (size_t i = 0; i < mSpareCells.size(); ++i) {
        if (mSpareCells[i]) mSpareCells[i]->Object().SetActive(false);
    }
    mUpdating = false;
}

void TableView::Reload() {
    while (!mCells.empty()) ReleaseCell(Side::Back);
    mRows = ReadRows();
    // The data source may have destroyed the table.
    RectTransform* content = Alive() ? Content() : nullptr;
    if (content) FitToRows(*content);
}

std::vector<TableView::Row> TableView::ReadRows() {
    constexpr float kMaxHeight = 1e6f;
    std::vector<Row> rows;
    // Each call of the data source may destroy the source or the table. A destroyed table stays in memory until the end
    // of the frame.
    const auto canCallSource = [this] { return mSourceLife.Alive() && Alive(); };
    // If the source throws an exception, the table shows the rows that were read until then.
    CallGuarded(typeid(*this), "ReloadData", [&] {
        const int count = canCallSource() ? mSource->GetNumberOfRowsForTableView(*this) : 0;
        if (count > kMaxRows) Debug::LogError("{0} shows only {1} of {2} rows", Object().Name(), kMaxRows, count);
        // Add up the heights as double: with float, the rounding errors would add up, too.
        double start = 0;
        for (int row = 0; row < std::min(count, kMaxRows) && canCallSource(); ++row) {
            const float requested = mSource->GetHeightForRowInTableView(*this, row);
            // Negative heights and NaN count as 0.
            const float height = requested > 0 ? std::min(requested, kMaxHeight) : 0;
            rows.push_back({.start = float(start), .end = float(start + height)});
            start += height + std::max(spacing, 0.0f);
        }
    });
    return rows;
}

void TableView::FitToRows(RectTransform& content) {
    // Anchor the content at its start (the left or upper edge), so that it only grows and shrinks at its end.
    const Axis axis = TableAxis();
    const float startEdge = axis == Axis::Horizontal ? 0 : 1;
    Vector2 anchorMin = content.AnchorMin(), anchorMax = content.AnchorMax(), pivot = content.Pivot();
    Along(anchorMin, axis) = startEdge;
    Along(anchorMax, axis) = startEdge;
    Along(pivot, axis) = startEdge;
    content.SetAnchors(anchorMin, anchorMax);
    content.SetPivot(pivot);

    const float oldLength = Along(content.Size(), axis);
    content.SetSize(axis, mRows.empty() ? 0 : mRows.back().end);

    // If the content has become shorter, scroll back to its new end. Otherwise, keep the position: the player may be
    // pulling the content beyond its end.
    const bool hasShrunk = Along(content.Size(), axis) < oldLength;
    if (hasShrunk && ScrollPosition() > MaxScrollPosition()) MoveContent(MaxScrollPosition());
}

TableView::Range TableView::RowsInView() const {
    const float from = ScrollPosition(), to = from + ViewLength();
    const auto first = std::ranges::partition_point(mRows, [&](const Row& row) { return row.end <= from; });
    const auto end = std::partition_point(first, mRows.end(), [&](const Row& row) { return row.start < to; });
    return {int(first - mRows.begin()), int(end - first)};
}

void TableView::ShowRows(Range wanted, bool stopsForReload) {
    // Release cells that are no longer in the view, at both ends.
    while (!mCells.empty() && mFirst < wanted.first) ReleaseCell(Side::Front);
    while (!mCells.empty() && VisibleRowRange().End() > wanted.End()) ReleaseCell(Side::Back);
    if (mCells.empty()) mFirst = wanted.first;

    // Add the missing cells, first those before the existing ones. Stop if a reload is requested, because the data
    // source may have changed its rows.
    while (Alive() && VisibleRowRange() != wanted && !(mWantsReload && stopsForReload)) {
        const bool addsToFront = mFirst > wanted.first;
        const int row = addsToFront ? mFirst - 1 : VisibleRowRange().End();
        // Insert the cell even if it is null, because `mCells` needs an entry for each row.
        const Ref<TableViewCell> cell = MakeCell(row);
        mCells.insert(addsToFront ? mCells.begin() : mCells.end(), cell);
        if (addsToFront) mFirst = row;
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
    cell->GetTransform().SetParent(&content->GetTransform(), /*keepWorld=*/false);
    cell->Rectangle().SetInsetAndSize(TableAxis(), mRows[row].start, mRows[row].end - mRows[row].start);
    return cell;
}

void TableView::ReleaseCell(Side side) {
    const bool isFront = side == Side::Front;
    const int row = isFront ? mFirst : VisibleRowRange().End() - 1;
    const Ref<TableViewCell> cell = isFront ? mCells.front() : mCells.back();
    mCells.erase(isFront ? mCells.begin() : std::prev(mCells.end()));
    if (isFront) ++mFirst;
    if (!cell) return;
    mSpareCells.push_back(cell);
    onCellVisibilityChanged.Invoke(row, false);
}

REGISTER_COMPONENT(TableViewCell)
REGISTER_COMPONENT(TableView)

}  // namespace Quillory
