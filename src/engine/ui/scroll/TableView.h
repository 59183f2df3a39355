#pragma once

#include "engine/ui/scroll/ScrollRect.h"

namespace Quillory {

class TableView;

/// Shows one row of a table at a time. The table only sets its position and size along the direction of scrolling.
class TableViewCell : public UIBehaviour {
public:
    /// Cells with the same identifier can be reused for each other's rows.
    virtual std::string_view ReuseIdentifier() const { return "TableViewCell"; }
};

/// Provides the rows of a table. They are numbered from 0.
class ITableViewDataSource {
public:
    virtual int GetNumberOfRowsForTableView(TableView& table) = 0;
    /// Returns the row's size along the direction of scrolling.
    virtual float GetHeightForRowInTableView(TableView& table, int row) = 0;
    /// Returns a filled cell: either one from `GetReusableCell`, or a new one below `parent`.
    virtual TableViewCell* GetCellForRowInTableView(TableView& table, int row, Transform& parent) = 0;

protected:
    ~ITableViewDataSource() = default;
};

/// A list of any length in the scroll view on its object. Only visible rows have cells. The list runs from top to
/// bottom or, if the view only scrolls horizontally, from left to right. The table sets the size of the content.
class TableView final : public UIBehaviour, public IScrollFollower, public IEndDragHandler {
public:
    static constexpr int kMaxRows = 1'000'000;

    struct Range {
        int first = 0, count = 0;

        int End() const { return first + count; }
        bool operator==(const Range&) const = default;
    };

    /// Space between rows.
    float spacing = 0;
    /// Raised with the number of a row, and whether the row has become visible.
    UIEvent<int, bool> onCellVisibilityChanged;
    /// Raised when a drag ends beyond the last row.
    UIEvent<> onPullPastEnd;

    FIELDS(TableView, spacing, onCellVisibilityChanged, onPullPastEnd)

    /// The table reloads late in the frame, or when `ReloadData` is called. The source may be destroyed at any time.
    template <class Source>
    void SetDataSource(Source* source) {
        mSource = source;
        mSourceLife = source ? source->GetLife() : Life();
        mWantsReload = true;
    }
    /// Asks for the rows and their heights again, and refills the visible cells. If called by one of the table's
    /// callbacks, this happens once the table has finished its current work.
    void ReloadData();
    /// Creates cells for rows that have become visible, and releases the others. Happens automatically on scrolling.
    void RefreshVisibleRows() { UpdateRows(); }
    /// Returns an unused cell with that identifier, and activates it. Null if there is none.
    TableViewCell* GetReusableCell(std::string_view identifier);

    int TotalRowCount() const { return static_cast<int>(mRows.size()); }
    Range VisibleRowRange() const { return {mFirst, static_cast<int>(mCells.size())}; }
    /// Null if the row isn't visible.
    TableViewCell* CellAtRow(int row) const;

    /// Distance from the start of the first row to the start of the view. Negative or too large while the content is
    /// pulled beyond its end.
    float ScrollPosition() const;
    /// Clamps the position, and stops the view's movement.
    void SetScrollPosition(float position);
    /// Returns the maximum scroll position.
    float ScrollableHeight() const;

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

    Axis TableAxis() const;
    float ViewLength() const;
    Range RowsInView() const;
    void MoveContent(float position);
    void UpdateRows();
    void Reload();
    /// Stops early if a reload is requested, except in the last round.
    void ShowRows(Range wanted, bool last);
    Ref<TableViewCell> MakeCell(int row);
    void ReleaseCell(bool front);

    ITableViewDataSource* mSource = nullptr;
    Life mSourceLife;
    std::vector<Row> mRows;
    int mFirst = 0;
    std::vector<Ref<TableViewCell>> mCells;
    std::vector<Ref<TableViewCell>> mSpareCells;
    bool mWantsReload = false;
    bool mUpdating = false;
};

}  // namespace Quillory
