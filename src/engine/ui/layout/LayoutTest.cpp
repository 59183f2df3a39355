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

TEST_F(LayoutTest, ColumnFollowsItsChildren) {
    Make(R"({"name": "List", "rect": {"anchor": "top-left", "size": [200, 0]},
        "ColumnLayout": {"spacing": 10, "align": "top-right"}, "ContentSizeFitter": {"height": "preferred"}, "children": [
            {"name": "a", "rect": {"size": [50, 30]}},
            {"name": "b", "ContentSizeFitter": {"width": "least", "height": "least"}, "RowLayout": {"padding": 5},
             "children": [{"name": "c", "rect": {"size": [60, 40]}}]}]})");
    // The list contains `a`, which is 30 high, and `b`, which is 10 units larger than its child `c`.
    LayoutRebuilder::RebuildNow(At<RectTransform>("List"));
    constexpr float kSpacing = 10;
    constexpr float kListHeight = 30 + kSpacing + (40 + 10);
    EXPECT_TRUE(Covers("List", {0, 1080 - kListHeight, 200, kListHeight}));
    EXPECT_TRUE(Covers("List/b/c", {200 - 5 - 60, 1080 - kListHeight + 5, 60, 40}));
    RunFrames(1);

    // Runs a frame, and expects `b` to be on the right, at this distance from the top of the list.
    const auto expectB = [&](float distance, Vector2 size) {
        RunFrames(1);
        EXPECT_TRUE(Covers("List/b", {200 - size.x, 1080 - distance - size.y, size.x, size.y}));
        EXPECT_TRUE(CanvasUpdate::LayoutQueue().empty());
    };
    At<RectTransform>("List/b/c").SetSizeDelta({20, 100});
    expectB(30 + kSpacing, {30, 110});
    At<RectTransform>("List/a").SetSizeDelta({50, 50});
    expectB(50 + kSpacing, {30, 110});
    At<RectTransform>("List/a").SetAsLastSibling();
    expectB(0, {30, 110});
    At<RectTransform>("List/a").SetAsFirstSibling();
    expectB(50 + kSpacing, {30, 110});
    ObjectAt("List/a").SetActive(false);
    expectB(0, {30, 110});
    ObjectAt("List/a").SetActive(true);
    expectB(50 + kSpacing, {30, 110});
    ObjectAt("List/b/c").GetTransform().SetParent(nullptr);
    expectB(50 + kSpacing, {10, 10});
    ObjectAt("List/a").DestroyImmediate();
    expectB(0, {10, 10});

    ObjectAt("List/b").Destroy();
    LayoutRebuilder::RebuildMarked();
    EXPECT_TRUE(Covers("List", {0, 1080, 200, 0})) << "rows that will be destroyed should take up no space";
}

TEST_F(LayoutTest, NestedGroupsFitWrappedLabelsOnEveryScreen) {
    // At size 64 a word of four digits is 144 wide, a space 16, and a line 75 high.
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
    // The panel is half as wide as the canvas, and begins at a quarter of its width. `Ten` is 40 units narrower because
    // of the padding, and `Twelve` another 120 because of the icon and the spacing. The widths determine the number of
    // lines, for example 2 and 3 on the first screen. With the padding and spacing, the panel then has a height of
    // 20 + 2 * 75 + 10 + 3 * 75 + 20 = 425. The icon is in the middle of its row.
    const struct {
        int width, height;
        /// Expected rectangles, in units of a canvas that is 1080 units high.
        Rect panel, ten, icon, twelve;
    } screens[] = {
        {1920, 1080, {480, 655, 960, 425}, {500, 910, 920, 150}, {500, 737.5f, 100, 100}, {620, 675, 800, 225}},
        {2400, 1080, {600, 730, 1200, 350}, {620, 910, 1160, 150}, {620, 775, 100, 100}, {740, 750, 1040, 150}},
        {1024, 768, {360, 505, 720, 575}, {380, 835, 680, 225}, {380, 625, 100, 100}, {500, 525, 560, 300}},
    };
    for (const auto& screen : screens) {
        Screen::SetSize(screen.width, screen.height);
        RunFrames(1);
        const auto pixels = [&](const Rect& rect) {
            return Rect::MinMax(rect.Min() * (screen.height / 1080.0f), rect.Max() * (screen.height / 1080.0f));
        };
        EXPECT_TRUE(Covers("Panel", pixels(screen.panel))) << screen.width;
        EXPECT_TRUE(Covers("Panel/Ten", pixels(screen.ten))) << screen.width;
        EXPECT_TRUE(Covers("Panel/Row/Icon", pixels(screen.icon))) << screen.width;
        EXPECT_TRUE(Covers("Panel/Row/Twelve", pixels(screen.twelve))) << screen.width;
    }
}

TEST_F(LayoutTest, GridKeepsItsConstraint) {
    SceneObject& object = Make(R"({"name": "Grid", "rect": {"anchor": "top-left", "size": [330, 200]},
        "GridLayout": {"cell": [100, 50], "spacing": [10, 5], "padding": [5, 0]}})");
    for (int i = 0; i < 7; ++i)
        SceneObject::Create(std::to_string(i), &object.GetTransform()).AddComponent<RectTransform>();
    // The grid has seven children, which are named "0" to "6". Three columns fit into its width.
    const struct {
        GridConstraint constraint;
        Axis start;
        int count;
        /// Expected column and row of the child named "5".
        float column, row;
        /// Expected number of rows.
        int rows;
    } cases[] = {{GridConstraint::Flexible, Axis::Horizontal, 0, 2, 1, 3},
                 {GridConstraint::Flexible, Axis::Vertical, 0, 1, 2, 3},
                 {GridConstraint::Columns, Axis::Horizontal, 2, 1, 2, 4},
                 {GridConstraint::Columns, Axis::Vertical, 2, 1, 1, 4},
                 {GridConstraint::Rows, Axis::Horizontal, 2, 1, 1, 2},
                 {GridConstraint::Rows, Axis::Vertical, 2, 2, 1, 2},
                 {GridConstraint::Columns, Axis::Horizontal, 0, 0, 5, 7}};
    GridLayout& grid = At<GridLayout>("Grid");
    for (const auto& [constraint, start, count, column, row, rows] : cases) {
        grid.SetConstraint(constraint);
        grid.SetStartAxis(start);
        grid.SetConstraintCount(count);
        RunFrames(1);
        // A cell is 100 x 50 units large, and the spacing 10 x 5. The padding on the left is 5.
        EXPECT_TRUE(Covers("Grid/5", {5 + column * (100 + 10), 1080 - 50 - row * (50 + 5), 100, 50}));
        EXPECT_EQ(LayoutRebuilder::PreferredHeight(grid.Rectangle()), rows * 50 + (rows - 1) * 5);
    }

    // Invalid cell sizes must do no harm.
    grid.SetConstraint(GridConstraint::Flexible);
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
