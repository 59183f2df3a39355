#include "engine/ui/RectTransform.h"

#include "engine/application/Screen.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/render/Camera.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/CanvasUpdate.h"
#include "engine/ui/testing/UITest.h"

namespace Quillory {

using RectTransformTest = UITest;

TEST_F(RectTransformTest, ShortFormsSetRectangle) {
    // Rectangles in an object template, and the pixels that they should cover. The screen has 1920 x 1080 pixels. By
    // default, a rectangle is in the middle of it, with a size of 100 x 100. Margins are in the order left, top, right,
    // bottom.
    const std::pair<const char*, Rect> cases[] = {
        {R"({})", {910, 490, 100, 100}},
        {R"("fill")", {0, 0, 1920, 1080}},
        {R"({"anchor": "top-left", "at": [20, -10], "size": [300, 60]})", {20, 1010, 300, 60}},
        {R"({"pivot": [0, 0], "anchor": "right", "at": [-50, 0]})", {1870, 540, 100, 100}},
        {R"({"margin": [10, 20, 30, 40], "anchor": "fill", "pivot": [0, 1]})", {10, 40, 1880, 1020}},
        {R"({"anchor": "fill-bottom", "size": [0, 80], "at": [0, 5], "margin": 100})", {100, 5, 1720, 80}},
        {R"({"anchorMin": [0.25, 0], "anchorMax": [0.5, 0.5], "size": [-80, 0]})", {520, 0, 400, 540}},
    };
    for (const auto& [rect, pixels] : cases) {
        SceneObject& made = Make(std::string(R"({"name": "A", "rect": )") + rect + "}");
        EXPECT_TRUE(Covers("A", pixels)) << rect;
        // A copy must cover the same pixels, and so must an object whose template was printed and read again.
        Instantiate(made, &canvas.GetTransform()).SetName("Copy");
        ObjectTemplate::Parse(ObjectTemplate::Of(made)->Print(), "printed")->Instantiate(&canvas.GetTransform());
        for (const char* name : {"Copy", "A(Clone)", "A"}) {
            EXPECT_TRUE(Covers(name, pixels)) << rect;
            ObjectAt(name).DestroyImmediate();
        }
    }
    Make(R"({"rect": {"anchor": "nowhere", "margin": [1, 2, 3]}, "Image": {"color": "#12345g"}, "Nothing": {}})");
    EXPECT_EQ(TakeErrors().size(), 4u) << "the anchor, the margin, the colour and the component are invalid";
}

TEST_F(RectTransformTest, PositionAndAnchoredPositionFollowEachOther) {
    Make(R"({"name": "A", "rect": {"size": [400, 200]}, "children": [{"name": "B", "rect": "top-right"}]})");
    RectTransform &outer = At<RectTransform>("A"), &inner = At<RectTransform>("A/B");
    // "B" has its anchor in the top right corner of "A", and its pivot in its own.
    EXPECT_EQ(inner.GetTransform().LocalPosition(), (Vector3{200, 100, 0}));
    inner.GetTransform().SetLocalPosition({190, 70, 3});
    EXPECT_EQ(inner.AnchoredPosition(), (Vector2{-10, -30}));
    outer.SetSize(Axis::Horizontal, 600);
    EXPECT_EQ(inner.GetTransform().LocalPosition(), (Vector3{290, 70, 3}));

    // By default, an object stays where it is on the screen when its parent changes. Otherwise, it keeps its anchored
    // position, so that it is in the top right corner of "A" again.
    inner.GetTransform().SetParent(&canvas.GetTransform());
    EXPECT_TRUE(Covers("B", {1150, 510, 100, 100}));
    inner.SetAnchoredPosition({});
    inner.GetTransform().SetParent(&outer.GetTransform(), /*keepWorld=*/false);
    EXPECT_TRUE(Covers("A/B", {1160, 540, 100, 100}));

    // Now "B" fills "A", which covers the pixels from (660, 440) to (1260, 640), except for these margins.
    inner.SetAnchors({0, 0}, {1, 1});
    inner.SetOffsetMin({10, 20});
    inner.SetOffsetMax({-30, -40});
    const Rect filled{660 + 10, 440 + 20, 600 - 10 - 30, 200 - 20 - 40};
    EXPECT_TRUE(Covers("A/B", filled));
    inner.SetSizeDelta({NAN, 1});
    EXPECT_EQ(TakeErrors().size(), 1u);
    EXPECT_TRUE(Covers("A/B", filled)) << "should reject an invalid size";
}

TEST_F(RectTransformTest, RootFollowsScreenImmediately) {
    // The reference resolution of the canvas is 1920 x 1080. On a square screen, the canvas takes over its width, its
    // height, or a mean of both.
    const std::tuple<ScreenMatchMode, float, Vector2> cases[] = {{ScreenMatchMode::Expand, 0, {1920, 1920}},
                                                                 {ScreenMatchMode::Shrink, 0, {1080, 1080}},
                                                                 {ScreenMatchMode::Match, 0, {1920, 1920}},
                                                                 {ScreenMatchMode::Match, 0.5f, {1440, 1440}}};
    Make(R"({"name": "All", "rect": "fill"})");
    for (const auto& [mode, match, size] : cases) {
        Screen::SetSize(100, 50);
        canvas.GetComponent<CanvasScaler>()->screenMatch = mode;
        canvas.GetComponent<CanvasScaler>()->match = match;
        Screen::SetSize(960, 960);
        EXPECT_LT(Distance(At<RectTransform>("All").Size(), size), 0.01f);
        EXPECT_TRUE(Covers("All", {0, 0, 960, 960}));
    }
}

TEST_F(RectTransformTest, CameraCanvasCoversSamePixels) {
    const Rect expected{100, 200, 300, 50};
    Make(R"({"name": "A", "rect": {"anchor": "bottom-left", "at": [100, 200], "size": [300, 50]}, "Image": {}})");
    // The camera may be a child of the canvas, which is then placed differently.
    for (const bool isChild : {false, true}) {
        for (const bool orthographic : {false, true}) {
            Transform* parent = isChild ? &canvas.GetTransform() : nullptr;
            auto& camera = SceneObject::Create("Eye", parent).AddComponent<Camera>();
            camera.orthographic = orthographic;
            camera.GetTransform().SetPositionAndRotation({3, 4, 5}, Quaternion::Euler(20, 70, 0));
            canvas.SetRenderMode(RenderMode::Camera);
            canvas.SetWorldCamera(&camera);
            RunFrames(3);
            const uint64_t revision = (canvas.DrawList(), CanvasUpdate::Revision());
            RunFrames(3);
            EXPECT_EQ(CanvasUpdate::Revision(), revision) << "nothing has changed";
            const Rect pixels = canvas.ToScreen(At<RectTransform>("A").RectIn(canvas.GetTransform()));
            EXPECT_LT(Distance(pixels.Min(), expected.Min()) + Distance(pixels.Size(), expected.Size()), 0.2f);
            const Vector2 inside{10, 20};
            EXPECT_LT(Distance(*At<RectTransform>("A").ScreenToLocalPoint(expected.Min() + inside, &camera), inside),
                      0.2f);
            EXPECT_TRUE(ui.Tap("A"));

            // Without a camera, the canvas is an overlay again.
            camera.Object().DestroyImmediate();
            RunFrames(1);
            EXPECT_TRUE(Covers("A", expected));
        }
    }
}

TEST_F(RectTransformTest, NestedCanvasGetsItsRectangleBack) {
    // While a canvas has no parent, it fills the screen, regardless of the rectangle in its template.
    SceneObject& item = ObjectTemplate::Parse(R"({"name": "A", "rect": "top-left", "Canvas": {}})", "")->Instantiate();
    EXPECT_EQ(item.GetComponent<RectTransform>()->Size(), (Vector2{1920, 1080}));

    // As part of another canvas, it is in the corner, and has the default size of 100 x 100.
    item.GetTransform().SetParent(&canvas.GetTransform(), /*keepWorld=*/false);
    RunFrames(1);
    EXPECT_TRUE(Covers("A(Clone)", {0, 1080 - 100, 100, 100}));

    // The same applies to a canvas whose parent is moved. By default, rectangles are in the middle of their parent.
    ObjectTemplate::Parse(R"({"name": "B", "children": [{"name": "C", "Canvas": {}}]})", "")
        ->Instantiate()
        .GetTransform()
        .SetParent(&canvas.GetTransform(), /*keepWorld=*/false);
    RunFrames(1);
    EXPECT_TRUE(Covers("B(Clone)/C", {1920 / 2 - 50, 1080 / 2 - 50, 100, 100}));
}

}  // namespace Quillory
