#pragma once

#include "engine/ui/scroll/ScrollRect.h"

namespace Quillory {

class TableView;

/// Displays one row of a table, and is reused for other rows. The table only sets its position and size along the
/// scroll direction.
class TableViewCell : public UIBehaviour {
public:
    /// Name for a kind of cell. A data source uses it with `TableView::GetReusableCell` to find an unused cell of the
    /// right kind.
    virtual std::string_view ReuseIdentifier() const { return "TableViewCell"; }
};

/// Provides the rows of a table. Rows are numbered from 0.
class ITableViewDataSource {
public:
    virtual int GetNumberOfRowsForTableView(TableView& table) = 0;
    /// Returns the row's size along the scroll direction.
    virtual float GetHeightForRowInTableView(TableView& table, int row) = 0;
    /// Returns a cell with the row's content: either a cell from `GetReusableCell`, or a new child of `parent`.
    virtual TableViewCell* GetCellForRowInTableView(TableView& table, int row, Transform& parent) = 0;

protected:
    ~ITableViewDataSource() = default;
};

/// Add this component to a scroll view to show a long list in it. Only visible rows have cells. The list runs from top
/// to bottom or, if the view only scrolls horizontally, from left to right. The table sets the size of the content.
class TableView final : public UIBehaviour, public IScrollListener, public IEndDragHandler {
public:
    static constexpr int kMaxRows = 1'000'000;

    struct Range {
        int first = 0, count = 0;

        int End() const { return first + count; }
        bool operator==(const Range&) const = default;
    };

    /// Space between rows.
    float spacing = 0;
    /// Raised when a row becomes visible or invisible. The arguments are the row's number, and whether it is visible
    /// now.
    UIEvent<int, bool> onCellVisibilityChanged;
    /// Raised when a drag ends beyond the last row.
    UIEvent<> onPullPastEnd;

    FIELDS(TableView, spacing, onCellVisibilityChanged, onPullPastEnd)

    /// Sets the source of the rows. The table reloads late in the frame, or when `ReloadData` is called. The source may
    /// be destroyed at any time.
    template <class Source>
    void SetDataSource(Source* source) {
        mSource = source;
        mSourceLife = source ? source->GetLifeHandle() : LifeHandle();
        mWantsReload = true;
    }
    /// Reads the rows and their heights again, and refills the visible cells. If a callback of the table calls this,
    /// the reload happens when the table has finished its current update.
    void ReloadData();
    /// Creates cells for rows that have become visible, and releases the others. Called automatically when the view
    /// scrolls.
    void RefreshVisibleRows() { UpdateRows(); }
    /// Activates and returns an unused cell with the given identifier; null if there is none.
    TableViewCell* GetReusableCell(std::string_view identifier);

    int TotalRowCount() const { return static_cast<int>(mRows.size()); }
    Range VisibleRowRange() const { return {mFirst, static_cast<int>(mCells.size())}; }
    /// Returns the cell that shows this row; null if the row isn't visible.
    TableViewCell* CellAtRow(int row) const;

    /// Distance from the start of the first row to the start of the view. Negative, or greater than
    /// `MaxScrollPosition`, while the content is pulled beyond its end.
    float ScrollPosition() const;
    /// Sets the scroll position, clamped to the valid range, and stops any scroll movement.
    void SetScrollPosition(float position);
    /// Returns the maximum scroll position.
    float MaxScrollPosition() const;

    ScrollRect* GetScrollRect() const { return GetComponent<ScrollRect>(); }
    RectTransform* Content() const;

    void OnScrolled() override { UpdateRows(); }
    void OnEndDrag(PointerEventData& data) override;

protected:
    void LateUpdate() override;

private:
    struct Row {
        float start, end;
    };

    enum class Side { Front, Back };

    Axis TableAxis() const;
    float ViewLength() const;
    /// Returns the rows that should have cells, because they are inside the view.
    Range RowsInView() const;
    void MoveContent(float position);
    /// Reloads the rows if `mWantsReload` is set, and updates the cells. Does nothing if called by a callback during an
    /// update.
    void UpdateRows();
    /// Removes all cells and reads the rows again. The caller then creates cells for the visible rows.
    void Reload();
    /// Asks the data source for the number and heights of the rows.
    std::vector<Row> ReadRows();
    /// Makes the content as long as all rows together.
    void FitToRows(RectTransform& content);
    /// Creates and releases cells to match the wanted rows. If `stopsForReload` is true, stops when a callback requests
    /// a reload.
    void ShowRows(Range wanted, bool stopsForReload);
    Ref<TableViewCell> MakeCell(int row);
    /// Removes the first or last cell, and keeps it for reuse.
    void ReleaseCell(Side side);

    ITableViewDataSource* mSource = nullptr;
    LifeHandle mSourceLife;
    std::vector<Row> mRows;
    /// The cells of consecutive rows, starting with the row `mFirst`.
    std::vector<Ref<TableViewCell>> mCells;
    int mFirst = 0;
    /// Cells that can be reused.
    std::vector<Ref<TableViewCell>> mSpareCells;
    bool mWantsReload = false;
    bool mUpdating = false;
};

}  // namespace Quillory
