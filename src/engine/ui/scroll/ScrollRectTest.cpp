#include "engine/ui/scroll/ScrollRect.h"

#include "engine/content/ObjectTemplate.h"
#include "engine/input/Mouse.h"
#include "engine/ui/scroll/PageSnap.h"
#include "engine/ui/testing/UITest.h"
#include "engine/ui/widgets/Button.h"

namespace Quillory {

namespace {

class ScrollRectTest : public UITest {
protected:
    static constexpr float kContentLength = 1000, kViewLength = 400, kMaxScrolled = kContentLength - kViewLength;

    /// Creates a list that is 1000 units long, of which 400 are visible, with a button and a scroll bar.
    ScrollRect& MakeList(const std::string& fields) {
        Make(R"({"name": "List", "rect": {"size": [300, 400]}, "Image": {}, "RectMask": {}, "ScrollRect": {)" + fields +
             R"(},
            "children": [
                {"name": "Content", "rect": {"anchor": "fill-top", "size": [0, 1000]}, "children": [
                    {"name": "Row", "rect": {"anchor": "top", "at": [0, -150]}, "Image": {}, "Button": {}}]},
                {"name": "Bar", "rect": {"anchor": "fill-right", "size": [20, 0]}, "Image": {},
                 "Scrollbar": {"direction": "up", "handle": "Bar/Grip"}, "children": [{"name": "Grip", "rect": "fill", "Image": {}}]}]})");
        At<Button>("List/Content/Row").onClick.AddListener({this, [this] { ++clicks; }});
        return At<ScrollRect>("List");
    }
    /// Creates a list of three pages, which are side by side. One of them is visible.
    void MakePages() {
        Make(R"({"name": "Pages", "rect": {"size": [400, 300]}, "Image": {}, "PageSnap": {},
            "ScrollRect": {"horizontal": true, "vertical": false}, "children": [
                {"name": "Content", "rect": "fill-left", "GridLayout": {"cell": [400, 300], "constraint": "rows", "count": 1},
                 "ContentSizeFitter": {"width": "preferred"}, "children": [{"rect": {}}, {"rect": {}}, {"rect": {}}]}]})");
    }
    static constexpr float kPageWidth = 400;
    float Scrolled() const { return At<RectTransform>("List/Content").AnchoredPosition().y; }

    int clicks = 0;
};

}  // namespace

TEST_F(ScrollRectTest, DragFromButtonScrollsWithoutClick) {
    ScrollRect& list = MakeList(R"("inertia": false)");
    EXPECT_TRUE(ui.Drag("Row", {0, 6}, /*frames=*/2));
    EXPECT_EQ(clicks, 1) << "should ignore such a short movement";

    // A longer movement scrolls the list instead.
    ASSERT_TRUE(ui.Press("Row"));
    ui.Move({40, 120}, /*frames=*/4);
    EXPECT_NE(At<Button>("List/Content/Row").CurrentState(), Selectable::State::Pressed);
    ui.Move({-40, 0});
    ui.Release();
    RunFrames(5);
    EXPECT_EQ(clicks, 1);
    // The list is in the middle of the screen, with its upper edge at y = 740. The content started there, and has moved
    // up by 120.
    EXPECT_TRUE(Covers("List/Content", {810, 740 + 120 - kContentLength, 300, kContentLength}));
    EXPECT_NEAR(list.NormalizedPosition().y, 1 - 120 / kMaxScrolled, 1e-5f);

    // Scroll the button out of view.
    list.SetNormalizedPosition(Axis::Vertical, 0.5f);
    EXPECT_FALSE(ui.Tap("Row"));
}

TEST_F(ScrollRectTest, OneFingerHoldsButtonWhileAnotherDragsList) {
    MakeList(R"("inertia": false)");
    Make(R"({"name": "Fire", "rect": "bottom-right", "Image": {}, "Button": {}})");
    // One finger holds the fire button, while another drags the list by one of its rows.
    int shots = 0;
    At<Button>("Fire").onClick.AddListener({this, [&] { ++shots; }});
    constexpr int kFiring = 0, kDragging = 1;
    ASSERT_TRUE(ui.Press("Fire", kFiring));
    ASSERT_TRUE(ui.Press("Row", kDragging));
    ui.Move({0, 100}, /*frames=*/2, kDragging);
    EXPECT_EQ(At<Button>("Fire").CurrentState(), Selectable::State::Pressed);
    ui.Release(kFiring);
    ui.Move({0, 100}, /*frames=*/2, kDragging);
    ui.Release(kDragging);
    EXPECT_EQ(shots, 1);
    EXPECT_EQ(clicks, 0) << "the row was dragged";
    EXPECT_FLOAT_EQ(Scrolled(), 100 + 100);
}

TEST_F(ScrollRectTest, ElasticContentFollowsFingerMoreSlowlyBeyondEnd) {
    MakeList(R"("movement": "elastic")");
    ASSERT_TRUE(ui.Press("Row"));
    // Pull the upper end down by 300. The content follows more slowly the farther it is pulled, and never by more than
    // the length of the view.
    constexpr float kPull = 300, kElasticity = 0.55f;
    ui.Move({0, -kPull}, /*frames=*/3);
    EXPECT_NEAR(Scrolled(), -kViewLength * (1 - 1 / (1 + kPull * kElasticity / kViewLength)), 0.1f);
    ui.Move({0, kPull + 50}, /*frames=*/3);
    EXPECT_NEAR(Scrolled(), 50, 0.01f) << "should be where the finger has moved it";
}

TEST_F(ScrollRectTest, ClampedContentStopsAtEnd) {
    MakeList(R"("movement": "clamped")");
    ASSERT_TRUE(ui.Press("Row"));
    ui.Move({0, -300}, /*frames=*/3);
    EXPECT_NEAR(Scrolled(), 0, 0.1f);
    ui.Move({0, 300 + 50}, /*frames=*/3);
    EXPECT_NEAR(Scrolled(), 50, 0.01f) << "should be where the finger has moved it";
}

TEST_F(ScrollRectTest, ThrownContentComesToRestAtEnd) {
    ScrollRect& list = MakeList("");
    int changes = 0;
    list.onValueChanged.AddListener({this, [&](Vector2) { ++changes; }});
    for (const ScrollMovement movement : {ScrollMovement::Elastic, ScrollMovement::Clamped}) {
        list.movement = movement;
        list.SetNormalizedPosition({0, 1});
        // Throw the content up, by 100 units per frame. It continues at about this speed, also in the frame in which
        // the finger is lifted.
        ASSERT_TRUE(ui.Drag("Row", {0, 400}, /*frames=*/4));
        RunFrames(1);
        EXPECT_GT(Scrolled(), 400 + 100);

        RunFrames(3 * kFramesPerSecond);
        EXPECT_NEAR(Scrolled(), kMaxScrolled, 0.01f);
        changes = 0;
        RunFrames(5);
        EXPECT_EQ(changes, 0) << "should no longer move";
    }
}

TEST_F(ScrollRectTest, ContentStaysWhereFingerRestedBeforeLifting) {
    MakeList("").SetNormalizedPosition({0, 0});
    ui.PressAt(kScreenCentre);
    ui.Move({0, -200}, /*frames=*/2);
    RunFrames(20);
    ui.Release();
    RunFrames(20);
    EXPECT_NEAR(Scrolled(), kMaxScrolled - 200, 0.01f);
}

TEST_F(ScrollRectTest, CatchesUpWithFingerOnceWhenLimitsEnd) {
    ScrollRect& list = MakeList(R"("movement": "clamped")");
    ASSERT_TRUE(ui.Press("Row"));
    ui.Move({0, -300}, /*frames=*/3);
    EXPECT_EQ(Scrolled(), 0) << "is already at its upper end";
    // Remove the limits while the content lags behind by 300.
    list.movement = ScrollMovement::Unrestricted;
    ui.Move({0, -10}, /*frames=*/2);
    EXPECT_NEAR(Scrolled(), -300 - 10, 0.01f);
}

TEST_F(ScrollRectTest, TouchThatStopsListDoesNotClick) {
    ScrollRect& list = MakeList("");
    ASSERT_TRUE(ui.Drag("Row", {0, 60}, /*frames=*/2));
    RunFrames(3);
    ASSERT_GT(list.Velocity().y, 200);
    EXPECT_TRUE(ui.Tap("Row"));
    EXPECT_EQ(clicks, 0);
    EXPECT_EQ(list.Velocity(), Vector2());
    EXPECT_TRUE(ui.Tap("Row"));
    EXPECT_EQ(clicks, 1);
}

TEST_F(ScrollRectTest, ScrollsByBar) {
    MakeList(R"("verticalBar": "Bar")");
    RunFrames(2);
    // The bar is at the right edge of the list, and covers y from 340 to 740. Its grip covers the same part of the bar
    // as the view does of the content: 160 of 400. The remaining 240 are the way from the upper to the lower end.
    EXPECT_TRUE(Covers("List/Bar/Grip", {1090, 740 - 160, 20, 160}));
    EXPECT_TRUE(ui.Drag("Grip", {0, -240 / 2}));
    EXPECT_NEAR(Scrolled(), kMaxScrolled / 2, 0.01f);
}

TEST_F(ScrollRectTest, ScrollsByWheel) {
    MakeList(R"("verticalBar": "Bar")").SetNormalizedPosition(Axis::Vertical, 0.5f);
    Mouse::MoveTo(kScreenCentre);
    Mouse::Scroll(1);
    RunFrames(1);
    EXPECT_NEAR(Scrolled(), kMaxScrolled / 2 - 80, 0.01f) << "one notch should scroll up by 80 units";

    Mouse::Scroll(-50);
    RunFrames(1);
    EXPECT_NEAR(Scrolled(), kMaxScrolled, 0.01f) << "should stop at the end";
    EXPECT_TRUE(Covers("List/Bar/Grip", {1090, 340, 20, 160}));
}

TEST_F(ScrollRectTest, HidesBarIfContentFits) {
    ScrollRect& list = MakeList(R"("verticalBar": "Bar")");
    list.SetNormalizedPosition(Axis::Vertical, 0);
    RunFrames(1);
    EXPECT_TRUE(ObjectAt("List/Bar").ActiveSelf());
    list.Content()->SetSize(Axis::Vertical, 100);
    RunFrames(40);
    EXPECT_NEAR(Scrolled(), 0, 0.01f);
    EXPECT_FALSE(ObjectAt("List/Bar").ActiveSelf());
}

TEST_F(ScrollRectTest, SnapsToNearestPageOrAfterFlickToNext) {
    MakePages();
    // If the finger rests before it is lifted, the nearest page is shown. Otherwise, the movement is a flick.
    const struct {
        float distance;
        int framesOfRest;
        /// Expected page, counted from 0.
        int page;
    } cases[] = {{-150, 20, 0}, {-250, 20, 1}, {-60, 0, 2}, {-300, 0, 2}, {60, 0, 1}};
    for (const auto& [distance, framesOfRest, page] : cases) {
        ASSERT_TRUE(ui.Press("Pages"));
        ui.Move({distance, 0}, /*frames=*/2);
        RunFrames(framesOfRest);
        ui.Release();
        RunFrames(15);
        EXPECT_EQ(At<PageSnap>("Pages").Page(), page) << distance;
        EXPECT_NEAR(At<RectTransform>("Pages/Content").AnchoredPosition().x, -kPageWidth * page, 0.01f);
    }
}

TEST_F(ScrollRectTest, ReplacedPagesDoNotCount) {
    MakePages();
    At<PageSnap>("Pages").GoToPage(2, /*glide=*/false);
    RunFrames(2);
    // The old pages exist until the end of the frame.
    const auto pages = ObjectAt("Pages/Content").GetTransform().Children();
    for (const Transform* page : pages) {
        Instantiate(page->Object(), page->Parent());
        page->Object().Destroy();
    }
    At<PageSnap>("Pages").GoToPage(2, /*glide=*/false);
    RunFrames(2);
    EXPECT_NEAR(At<RectTransform>("Pages/Content").AnchoredPosition().x, -kPageWidth * 2, 0.01f);
}

}  // namespace Quillory
