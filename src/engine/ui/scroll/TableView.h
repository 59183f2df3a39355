#pragma once

#include "engine/ui/scroll/ScrollRect.h"

namespace Quillory {

class TableView;

/// Shows one row of a table at a time. Across the table it keeps the anchors and size of its template.
class TableViewCell : public UIBehaviour {
public:
    /// Cells with the same one can take each other's rows.
    virtual std::string_view ReuseIdentifier() const { return "TableViewCell"; }
};

/// What a table asks. Rows count from 0.
class ITableViewDataSource {
public:
    virtual int GetNumberOfRowsForTableView(TableView& table) = 0;
    /// Along the table's axis.
    virtual float GetHeightForRowInTableView(TableView& table, int row) = 0;
    /// A filled cell: one from `GetReusableCell`, or a new one below the parent.
    virtual TableViewCell* GetCellForRowInTableView(TableView& table, int row, Transform& parent) = 0;

protected:
    ~ITableViewDataSource() = default;
};

/// A list of any length in the scroll view of its object, which has cells only for the rows in view. It runs downwards,
/// or to the right in a view that is only horizontal, and sets the size of the content.
class TableView final : public UIBehaviour, public IScrollFollower, public IEndDragHandler {
public:
    static constexpr int kMostRows = 1'000'000;

    struct Range {
        int first = 0, count = 0;

        int End() const { return first + count; }
        bool operator==(const Range&) const = default;
    };

    /// Between two rows.
    float spacing = 0;
    /// The row, and whether it has come into view.
    UIEvent<int, bool> onCellVisibilityChanged;
    /// A drag was let go beyond the last row.
    UIEvent<> onPullPastEnd;

    FIELDS(TableView, spacing, onCellVisibilityChanged, onPullPastEnd)

    /// The table reloads late in the frame, unless it is told to earlier. It forgets a source that is destroyed.
    template <class Source>
    void SetDataSource(Source* source) {
        mSource = source;
        mSourceLife = source ? source->GetLife() : Life();
        mWantsReload = true;
    }
    /// Asks for the rows and their heights, and has those in view filled again. From inside one of the table's
    /// callbacks it waits for the end of what the table is doing.
    void ReloadData();
    /// Gives cells to the rows that have come into view, and takes them from the others; scrolling does so by itself.
    void RefreshVisibleRows() { Work(); }
    /// An active one that shows no row, or none.
    TableViewCell* GetReusableCell(std::string_view identifier);

    int TotalRowCount() const { return static_cast<int>(mRows.size()); }
    Range VisibleRowRange() const { return {mFirst, static_cast<int>(mCells.size())}; }
    /// None for a row that is not in view.
    TableViewCell* CellAtRow(int row) const;

    /// From the start of the first row to the start of the view; beyond its range while the view gives way.
    float ScrollPosition() const;
    /// Clamped; the view stops.
    void SetScrollPosition(float position);
    /// The highest position.
    float ScrollableHeight() const;

    ScrollRect* GetScrollRect() const { return GetComponent<ScrollRect>(); }
    RectTransform* Content() const;

    void OnScrolled() override { Work(); }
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
    void Work();
    void Reload();
    /// In the last round it goes on although a reload was asked for.
    void ShowRows(Range wanted, bool last);
    Ref<TableViewCell> MakeCell(int row);
    void TakeCell(bool front);

    ITableViewDataSource* mSource = nullptr;
    Life mSourceLife;
    std::vector<Row> mRows;
    int mFirst = 0;
    std::vector<Ref<TableViewCell>> mCells;
    std::vector<Ref<TableViewCell>> mSpareCells;
    bool mWantsReload = false;
    bool mWorking = false;
};

}  // namespace Quillory
