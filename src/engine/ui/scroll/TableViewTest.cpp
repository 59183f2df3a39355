#include "engine/ui/scroll/TableView.h"

#include "engine/ui/testing/UITest.h"

namespace Quillory {

namespace {

class KindOfCell final : public TableViewCell {
public:
    std::string kind;
    int row = -1;

    std::string_view ReuseIdentifier() const override { return kind; }
};

/// A table that is 400 units high. Its rows are alternately 40 and 60 units high, so that 8 of them fit.
class TableViewTest : public UITest, public ITableViewDataSource {
protected:
    static constexpr int kAverageHeight = 50, kViewHeight = 400, kRowsInView = kViewHeight / kAverageHeight;

    TableViewTest() {
        table = Make(R"({"name": "Table", "rect": {"size": [300, 400]}, "Image": {}, "ScrollRect": {}, "TableView": {},
            "children": [{"name": "Content", "rect": "fill-top"}]})")
                    .GetComponent<TableView>();
        table->SetDataSource(this);
        table->onCellVisibilityChanged.AddListener(
            {this, [this](int row, bool visible) {
                 EXPECT_TRUE(visible ? shown.insert(row).second : shown.erase(row) == 1) << row;
             }});
    }

    int GetNumberOfRowsForTableView(TableView&) override { return rows; }
    float GetHeightForRowInTableView(TableView&, int row) override { return row % 2 ? 60 : 40; }
    TableViewCell* GetCellForRowInTableView(TableView& view, int row, Transform& parent) override {
        EXPECT_LT(row, rows);
        const std::string kind = std::to_string(row % kinds);
        auto* cell = static_cast<KindOfCell*>(view.GetReusableCell(kind));
        if (!cell) {
            cell = &SceneObject::Create("Cell", &parent).AddComponent<KindOfCell>();
            cell->kind = kind;
            ++made;
        }
        EXPECT_EQ(cell->kind, kind);
        cell->row = row;
        if (whenFilled) whenFilled(row);
        return cell;
    }

    /// Expects exactly the visible rows to have active cells, each in the right position.
    void ExpectCellForEachVisibleRow() {
        std::set<int> expected, active;
        const float from = table->ScrollPosition();
        const auto startOf = [](int row) { return float(row / 2 * 100 + row % 2 * 40); };
        for (int row = 0; row < rows; ++row) {
            if (startOf(row + 1) > from && startOf(row) < from + 400) expected.insert(row);
        }
        for (const KindOfCell* cell : table->Object().GetComponentsInChildren<KindOfCell>()) {
            EXPECT_TRUE(active.insert(cell->row).second);
            EXPECT_NEAR(cell->Rectangle().WorldCorners()[1].y, 740 + from - startOf(cell->row), 0.1f);
        }
        EXPECT_EQ(active, expected);
        EXPECT_EQ(shown, expected);
    }

    Ref<TableView> table;
    int rows = 10'000, kinds = 1, made = 0;
    std::set<int> shown;
    std::function<void(int)> whenFilled;
};

}  // namespace

TEST_F(TableViewTest, TenThousandRowsOnlyNeedCellsThatFit) {
    int pulls = 0, drags = 0;
    table->onPullPastEnd.AddListener({this, [&] { ++pulls; }});
    // Drag farther each time, until the end is reached.
    for (float distance = 70; pulls == 0 && ++drags < 200; distance *= 1.1f) {
        ASSERT_TRUE(ui.Drag("Table", {0, distance}, /*frames=*/3));
        if (drags % 8 == 0) ExpectCellForEachVisibleRow();
    }
    // Wait until the table has sprung back from beyond its end.
    RunFrames(4 * kFramesPerSecond);
    ExpectCellForEachVisibleRow();
    EXPECT_NEAR(table->ScrollPosition(), 10'000 * kAverageHeight - kViewHeight, 0.5f);
    EXPECT_EQ(table->VisibleRowRange().End(), 10'000);
    // While the table moves, both the first and the last row may be only partly visible.
    EXPECT_LE(made, kRowsInView + 1) << "should reuse the cells";
}

TEST_F(TableViewTest, ShorterListKeepsItsEndInView) {
    // The table has 10,000 rows. Every third row is of the same kind, and cells of different kinds can't replace each
    // other.
    kinds = 3;
    const int maxVisiblePerKind = (kRowsInView + kinds - 1) / kinds;  // Rounded up.
    table->SetScrollPosition(1e9f);
    EXPECT_EQ(table->VisibleRowRange(), (TableView::Range{10'000 - kRowsInView, kRowsInView}));
    const auto scrollPositionWith = [&](int count) {
        rows = count;
        table->ReloadData();
        ExpectCellForEachVisibleRow();
        return table->ScrollPosition();
    };
    EXPECT_EQ(scrollPositionWith(20), 20 * kAverageHeight - kViewHeight) << "should stay at the end";
    EXPECT_EQ(scrollPositionWith(3), 0) << "these rows fit into the view";
    EXPECT_EQ(scrollPositionWith(0), 0);
    EXPECT_EQ(scrollPositionWith(-5), 0) << "a negative number should count as 0";
    EXPECT_EQ(scrollPositionWith(50), 0) << "a longer list should not scroll";
    EXPECT_LE(made, kinds * maxVisiblePerKind) << "should reuse the cells";
}

TEST_F(TableViewTest, CallbacksMayReloadThrowOrDestroyTable) {
    // Reload a shorter list while the table fills its cells. The table only changes afterwards.
    whenFilled = [&](int row) {
        if (row != 4) return;
        rows = 3;
        table->ReloadData();
        EXPECT_EQ(table->TotalRowCount(), 10'000);
    };
    RunFrames(2);
    ExpectCellForEachVisibleRow();

    // Reload for each cell.
    rows = 100;
    whenFilled = [&](int) { table->ReloadData(); };
    table->ReloadData();
    RunFrames(2);
    ExpectCellForEachVisibleRow();

    // The last callback has requested another reload, which fills the cells again. Now, throw for one cell, and destroy
    // the table at the next.
    whenFilled = [&](int row) {
        if (row == 1) throw Error("no cell");
        if (row == 2) table->Object().DestroyImmediate();
    };
    RunFrames(2);
    EXPECT_FALSE(table);
    EXPECT_EQ(TakeErrors().size(), 1u);
}

}  // namespace Quillory
