#include "engine/application/Screen.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/CanvasUpdate.h"
#include "engine/ui/LayoutRebuilder.h"
#include "engine/ui/layout/GridLayout.h"
#include "engine/ui/layout/LineLayouts.h"
#include "engine/ui/testing/UITest.h"

namespace Quillory {

using LayoutTest = UITest;

TEST_F(LayoutTest, SpaceGoesToMinimumThenPreferredThenFlexibleSizes) {
    // The padding is in the order left, top, right, bottom.
    Make(R"({"name": "Row", "rect": "bottom-left",
        "RowLayout": {"controlWidth": true, "controlHeight": true, "spacing": 10, "padding": [5, 0, 15, 20], "align": "center"},
        "children": [
            {"name": "a", "LayoutElement": {"minWidth": 20, "width": 100, "height": 40, "flexibleWidth": 1}},
            {"name": "off", "active": false, "LayoutElement": {"minWidth": 500}},
            {"name": "apart", "rect": "fill", "LayoutElement": {"ignore": true}},
            {"name": "b", "LayoutElement": {"minWidth": 50, "width": 70, "flexibleWidth": 3, "flexibleHeight": 1}}]})");
    // Padding and spacing take up 30 units of the room.
    const struct {
        float room, a, b;
    } cases[] = {{60, 20, 50},                                 // Less than the minimum sizes need.
                 {150, 60, 60},                                // Halfway between the minimum and preferred sizes.
                 {200, 100, 70},                               // Enough for the preferred sizes.
                 {600, 100 + 400 * 1 / 4, 70 + 400 * 3 / 4}};  // The other 400 are shared in the ratio 1 to 3.
    for (const auto& [room, a, b] : cases) {
        At<RectTransform>("Row").SetSize(Axis::Horizontal, room);
        RunFrames(1);
        EXPECT_TRUE(Covers("Row/a", {5, 40, a, 40})) << room;
        EXPECT_TRUE(Covers("Row/b", {15 + a, 20, b, 80})) << room;
        EXPECT_TRUE(Covers("Row/apart", {0, 0, room, 100}));
    }
}

class ColumnTest : public LayoutTest {
protected:
    static constexpr float kSpacing = 10, kHeightOfA = 30;

    /// Makes a list, 200 units wide, at the top of the screen. It contains "a" and below it "b", which is 10 units
    /// larger than its child "c".
    ColumnTest() {
        Make(R"({"name": "List", "rect": {"anchor": "top-left", "size": [200, 0]},
            "ColumnLayout": {"spacing": 10, "align": "top-right"}, "ContentSizeFitter": {"height": "preferred"}, "children": [
                {"name": "a", "rect": {"size": [50, 30]}},
                {"name": "b", "ContentSizeFitter": {"width": "least", "height": "least"}, "RowLayout": {"padding": 5},
                 "children": [{"name": "c", "rect": {"size": [60, 40]}}]}]})");
    }
    /// Runs a frame, and expects "b" to be on the right, at this distance from the top of the list.
    void ExpectB(float distance, Vector2 size) {
        RunFrames(1);
        EXPECT_TRUE(Covers("List/b", {200 - size.x, 1080 - distance - size.y, size.x, size.y}));
        EXPECT_TRUE(CanvasUpdate::LayoutQueue().empty());
    }
};

TEST_F(ColumnTest, IsAsHighAsItsChildren) {
    LayoutRebuilder::RebuildNow(At<RectTransform>("List"));
    constexpr float kListHeight = kHeightOfA + kSpacing + (40 + 10);
    EXPECT_TRUE(Covers("List", {0, 1080 - kListHeight, 200, kListHeight}));
    EXPECT_TRUE(Covers("List/b/c", {200 - 5 - 60, 1080 - kListHeight + 5, 60, 40}));
}

TEST_F(ColumnTest, FollowsSizesOfItsChildren) {
    RunFrames(1);
    At<RectTransform>("List/b/c").SetSizeDelta({20, 100});
    ExpectB(kHeightOfA + kSpacing, {30, 110});
    At<RectTransform>("List/a").SetSizeDelta({50, 50});
    ExpectB(50 + kSpacing, {30, 110});
}

TEST_F(ColumnTest, FollowsOrderOfItsChildren) {
    RunFrames(1);
    At<RectTransform>("List/a").SetAsLastSibling();
    ExpectB(0, {70, 50});
    At<RectTransform>("List/a").SetAsFirstSibling();
    ExpectB(kHeightOfA + kSpacing, {70, 50});
}

TEST_F(ColumnTest, LeavesNoSpaceForInactiveOrRemovedChildren) {
    RunFrames(1);
    ObjectAt("List/a").SetActive(false);
    ExpectB(0, {70, 50});
    ObjectAt("List/a").SetActive(true);
    ExpectB(kHeightOfA + kSpacing, {70, 50});
    ObjectAt("List/b/c").GetTransform().SetParent(nullptr);
    ExpectB(kHeightOfA + kSpacing, {10, 10});
    ObjectAt("List/a").DestroyImmediate();
    ExpectB(0, {10, 10});
    ObjectAt("List/b").Destroy();
    LayoutRebuilder::RebuildMarked();
    EXPECT_TRUE(Covers("List", {0, 1080, 200, 0})) << "rows that will be destroyed should take up no space";
}

class WrappedLabelsTest : public LayoutTest {
protected:
    /// The panel is half as wide as the canvas, and in the middle of it. It contains a label with ten words, and below
    /// it a row with an icon and a label with twelve words.
    WrappedLabelsTest() {
        Make(
            R"({"name": "Panel", "rect": {"anchorMin": [0.25, 1], "anchorMax": [0.75, 1], "pivot": [0.5, 1], "size": [0, 0]},
            "ColumnLayout": {"padding": 20, "spacing": 10, "controlWidth": true, "controlHeight": true, "expandWidth": true},
            "ContentSizeFitter": {"height": "preferred"}, "children": [
                {"name": "Ten", "Text": {"fontSize": 64, "text": "0001 0002 0003 0004 0005 0006 0007 0008 0009 0010"}},
                {"name": "Row", "RowLayout": {"spacing": 20, "controlWidth": true, "controlHeight": true, "align": "left"}, "children": [
                    {"name": "Icon", "Image": {}, "LayoutElement": {"minWidth": 100, "height": 100}},
                    {"name": "Twelve", "RichText": {"fontSize": 64,
                        "text": "0001 0002 0003 0004 0005 0006 0007 0008 0009 0010 0011 0012"}}]}]})");
        auto& scaler = *canvas.GetComponent<CanvasScaler>();
        scaler.screenMatch = ScreenMatchMode::Match;
        scaler.match = 1;
    }
    struct LineCounts {
        int ten, twelve;
    };
    /// Expects the labels to need this number of lines on a screen, and everything to be placed accordingly.
    void ExpectLines(int screenWidth, int screenHeight, LineCounts lines) {
        Screen::SetSize(screenWidth, screenHeight);
        RunFrames(1);
        constexpr float kCanvasHeight = 1080, kPadding = 20, kSpacing = 10, kIcon = 100, kIconSpacing = 20;
        constexpr float kLineHeight = 75;
        const float pixelsPerUnit = screenHeight / kCanvasHeight;
        const auto covers = [&](const char* path, const Rect& units) {
            return Covers(path, Rect::MinMax(units.Min() * pixelsPerUnit, units.Max() * pixelsPerUnit));
        };

        const float ten = lines.ten * kLineHeight, twelve = lines.twelve * kLineHeight;
        const float width = screenWidth / pixelsPerUnit / 2, height = kPadding + ten + kSpacing + twelve + kPadding;
        const float left = width / 2, bottom = kCanvasHeight - height;
        EXPECT_TRUE(covers("Panel", {left, bottom, width, height}));

        const float innerLeft = left + kPadding, innerBottom = bottom + kPadding, innerWidth = width - 2 * kPadding;
        EXPECT_TRUE(covers("Panel/Ten", {innerLeft, innerBottom + twelve + kSpacing, innerWidth, ten}));
        EXPECT_TRUE(covers("Panel/Row/Icon", {innerLeft, innerBottom + (twelve - kIcon) / 2, kIcon, kIcon}));
        constexpr float kBesideIcon = kIcon + kIconSpacing;
        EXPECT_TRUE(
            covers("Panel/Row/Twelve", {innerLeft + kBesideIcon, innerBottom, innerWidth - kBesideIcon, twelve}));
    }
};

TEST_F(WrappedLabelsTest, NestedGroupsFitLabelsOnEveryScreen) {
    // At font size 64, a word is 144 wide, and a space 16. On the first screen, the panel has room for 920 units, which
    // is five words. Beside the icon, there is room for 800.
    ExpectLines(1920, 1080, {.ten = 2, .twelve = 3});
    ExpectLines(2400, 1080, {.ten = 2, .twelve = 2});
    ExpectLines(1024, 768, {.ten = 3, .twelve = 4});
}

class GridTest : public LayoutTest {
protected:
    /// Makes a grid with seven children, which are named "0" to "6". Three columns fit into its width.
    GridTest() {
        for (int i = 0; i < 7; ++i)
            SceneObject::Create(std::to_string(i), &grid.GetTransform()).AddComponent<RectTransform>();
    }
    /// Expects these rows of children. Each character is the name of a child.
    void ExpectRows(const std::vector<std::string>& rows) {
        RunFrames(1);
        for (size_t row = 0; row < rows.size(); ++row) {
            for (size_t column = 0; column < rows[row].size(); ++column) {
                const float left = 5 + column * (100.0f + 10), top = 1080 - row * (50.0f + 5);
                EXPECT_TRUE(Covers(std::string("Grid/") + rows[row][column], {left, top - 50, 100, 50}));
            }
        }
        EXPECT_EQ(LayoutRebuilder::PreferredHeight(grid.Rectangle()), rows.size() * 50 + (rows.size() - 1) * 5);
    }

    GridLayout& grid = *Make(R"({"name": "Grid", "rect": {"anchor": "top-left", "size": [330, 200]},
        "GridLayout": {"cell": [100, 50], "spacing": [10, 5], "padding": [5, 0]}})")
                            .GetComponent<GridLayout>();
};

TEST_F(GridTest, FlexibleGridFillsItsWidth) {
    grid.SetStartAxis(Axis::Horizontal);
    ExpectRows({"012", "345", "6"});
    grid.SetStartAxis(Axis::Vertical);
    ExpectRows({"036", "14", "25"});
}

TEST_F(GridTest, KeepsNumberOfColumns) {
    grid.SetConstraint(GridConstraint::Columns);
    grid.SetConstraintCount(2);
    grid.SetStartAxis(Axis::Horizontal);
    ExpectRows({"01", "23", "45", "6"});
    grid.SetStartAxis(Axis::Vertical);
    ExpectRows({"04", "15", "26", "3"});
}

TEST_F(GridTest, HasAtLeastOneColumn) {
    grid.SetConstraint(GridConstraint::Columns);
    grid.SetConstraintCount(0);
    ExpectRows({"0", "1", "2", "3", "4", "5", "6"});
}

TEST_F(GridTest, KeepsNumberOfRows) {
    grid.SetConstraint(GridConstraint::Rows);
    grid.SetConstraintCount(2);
    grid.SetStartAxis(Axis::Horizontal);
    ExpectRows({"0123", "456"});
    grid.SetStartAxis(Axis::Vertical);
    ExpectRows({"0246", "135"});
}

TEST_F(GridTest, SurvivesInvalidCellSize) {
    grid.SetCellSize({-10, 0});
    RunFrames(1);
}

TEST_F(LayoutTest, ChangeRebuildsOnlyItsOwnRoot) {
    for (const char* name : {"One", "Two"}) {
        Make(R"({"rect": {}, "ColumnLayout": {"controlWidth": true, "expandWidth": true}, "children": [
            {"name": "Plain", "rect": {}, "children": [
                {"name": "Row", "rect": "fill", "RowLayout": {"align": "right"}, "children": [{"name": "a", "Image": {}}]}]}]})")
            .SetName(name);
    }
    RunFrames(1);
    const uint64_t before = CanvasUpdate::RebuildCounts().layouts;
    RunFrames(1);
    At<RowLayout>("Two/Plain/Row").SetSpacing(3);
    RunFrames(1);
    EXPECT_EQ(CanvasUpdate::RebuildCounts().layouts, before + 1);
    // The width of the column also changes that of the row in it, which is a root of its own.
    At<RectTransform>("One").SetSize(Axis::Horizontal, 500);
    RunFrames(1);
    EXPECT_EQ(CanvasUpdate::RebuildCounts().layouts, before + 1 + 2);
    // The image, which is 100 wide, is at the right edge of the column.
    EXPECT_TRUE(Covers("One/Plain/Row/a", {1920 / 2 + 500 / 2 - 100, 1080 / 2 - 50, 100, 100}));
}

}  // namespace Quillory
