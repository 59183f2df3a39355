#include "engine/ui/RectTransform.h"

#include "engine/application/Screen.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/render/Camera.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/CanvasUpdate.h"
#include "engine/ui/testing/UITest.h"

namespace Quillory {

using RectTransformTest = UITest;

// Rectangles in an object template, and the pixels that they should cover. The screen has 1920 x 1080 pixels. By
// default, a rectangle is in the middle of it, with a size of 100 x 100. Margins are in the order left, top, right,
// bottom.
const std::pair<const char*, Rect> kShortForms[] = {
    {R"({})", {910, 490, 100, 100}},
    {R"("fill")", {0, 0, 1920, 1080}},
    {R"({"anchor": "top-left", "at": [20, -10], "size": [300, 60]})", {20, 1010, 300, 60}},
    {R"({"pivot": [0, 0], "anchor": "right", "at": [-50, 0]})", {1870, 540, 100, 100}},
    {R"({"margin": [10, 20, 30, 40], "anchor": "fill", "pivot": [0, 1]})", {10, 40, 1880, 1020}},
    {R"({"anchor": "fill-bottom", "size": [0, 80], "at": [0, 5], "margin": 100})", {100, 5, 1720, 80}},
    {R"({"anchorMin": [0.25, 0], "anchorMax": [0.5, 0.5], "size": [-80, 0]})", {520, 0, 400, 540}},
};

TEST_F(RectTransformTest, ShortFormsSetRectangle) {
    for (const auto& [rect, pixels] : kShortForms) {
        SceneObject& made = Make(std::string(R"({"name": "A", "rect": )") + rect + "}");
        EXPECT_TRUE(Covers("A", pixels)) << rect;
        made.DestroyImmediate();
    }
}

TEST_F(RectTransformTest, CopiesCoverSamePixels) {
    for (const auto& [rect, pixels] : kShortForms) {
        SceneObject& original = Make(std::string(R"({"name": "A", "rect": )") + rect + "}");
        SceneObject& copy = Instantiate(original, &canvas.GetTransform());
        copy.SetName("Copy");
        EXPECT_TRUE(Covers("Copy", pixels)) << rect;
        // Print the object's template, and read it again.
        const std::string printed = ObjectTemplate::Of(original)->Print();
        SceneObject& reread = ObjectTemplate::Parse(printed, "printed")->Instantiate(&canvas.GetTransform());
        reread.SetName("Reread");
        EXPECT_TRUE(Covers("Reread", pixels)) << rect;
        for (SceneObject* object : {&original, &copy, &reread}) object->DestroyImmediate();
    }
}

TEST_F(RectTransformTest, ReportsInvalidFields) {
    Make(R"({"rect": {"anchor": "nowhere", "margin": [1, 2, 3]}, "Image": {"color": "#12345g"}, "Nothing": {}})");
    EXPECT_EQ(TakeErrors().size(), 4u) << "the anchor, the margin, the colour and the component are invalid";
}

class NestedRectTest : public RectTransformTest {
protected:
    // "A" is in the middle of the screen. "B", with a size of 100 x 100, is in its top right corner: it has its anchor
    // in that of "A", and its pivot in its own.
    NestedRectTest() {
        Make(R"({"name": "A", "rect": {"size": [400, 200]}, "children": [{"name": "B", "rect": "top-right"}]})");
    }
};

TEST_F(NestedRectTest, PositionAndAnchoredPositionFollowEachOther) {
    RectTransform &outer = At<RectTransform>("A"), &inner = At<RectTransform>("A/B");
    EXPECT_EQ(inner.GetTransform().LocalPosition(), (Vector3{200, 100, 0}));
    inner.GetTransform().SetLocalPosition({190, 70, 3});
    EXPECT_EQ(inner.AnchoredPosition(), (Vector2{-10, -30}));
    outer.SetSize(Axis::Horizontal, 600);
    EXPECT_EQ(inner.GetTransform().LocalPosition(), (Vector3{290, 70, 3}));
}

TEST_F(NestedRectTest, StaysOnScreenOrKeepsAnchoredPositionWhenParentChanges) {
    RectTransform &outer = At<RectTransform>("A"), &inner = At<RectTransform>("A/B");
    const Rect cornerOfA{960 + 200 - 100, 540 + 100 - 100, 100, 100};
    inner.GetTransform().SetParent(&canvas.GetTransform());
    EXPECT_TRUE(Covers("B", cornerOfA)) << "by default, should stay where it is on the screen";
    inner.SetAnchoredPosition({});
    inner.GetTransform().SetParent(&outer.GetTransform(), /*keepWorld=*/false);
    EXPECT_TRUE(Covers("A/B", cornerOfA)) << "the anchored position is zero, so it should be in the corner again";
}

TEST_F(NestedRectTest, OffsetsAreMarginsOfFillingRectangle) {
    RectTransform& inner = At<RectTransform>("A/B");
    inner.SetAnchors({0, 0}, {1, 1});
    inner.SetOffsetMin({10, 20});
    inner.SetOffsetMax({-30, -40});
    // "A" covers the pixels from (760, 440) to (1160, 640).
    const Rect filled{760 + 10, 440 + 20, 400 - 10 - 30, 200 - 20 - 40};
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

class CameraCanvasTest : public RectTransformTest {
protected:
    CameraCanvasTest() {
        Make(R"({"name": "A", "rect": {"anchor": "bottom-left", "at": [100, 200], "size": [300, 50]}, "Image": {}})");
    }
    /// Shows the canvas with a new camera, and expects "A" to cover the same pixels as in an overlay.
    void ExpectSamePixels(Transform* parentOfCamera, bool isOrthographic) {
        auto& camera = SceneObject::Create("Eye", parentOfCamera).AddComponent<Camera>();
        camera.orthographic = isOrthographic;
        camera.GetTransform().SetPositionAndRotation({3, 4, 5}, Quaternion::Euler(20, 70, 0));
        canvas.SetRenderMode(RenderMode::Camera);
        canvas.SetWorldCamera(&camera);
        RunFrames(3);
        const Rect pixels = canvas.ToScreen(At<RectTransform>("A").RectIn(canvas.GetTransform()));
        EXPECT_LT(Distance(pixels.Min(), expected.Min()) + Distance(pixels.Size(), expected.Size()), 0.2f);
        const Vector2 inside{10, 20};
        EXPECT_LT(Distance(*At<RectTransform>("A").ScreenToLocalPoint(expected.Min() + inside, &camera), inside), 0.2f);
        EXPECT_TRUE(ui.Tap("A"));

        canvas.DrawList();
        const uint64_t revision = CanvasUpdate::Revision();
        RunFrames(3);
        EXPECT_EQ(CanvasUpdate::Revision(), revision) << "nothing has changed";
        camera.Object().DestroyImmediate();
        RunFrames(1);
        EXPECT_TRUE(Covers("A", expected)) << "without a camera, the canvas should be an overlay again";
    }

    const Rect expected{100, 200, 300, 50};
};

TEST_F(CameraCanvasTest, CoversSamePixelsAsOverlay) {
    ExpectSamePixels(/*parentOfCamera=*/nullptr, /*isOrthographic=*/false);
    ExpectSamePixels(/*parentOfCamera=*/nullptr, /*isOrthographic=*/true);
}

TEST_F(CameraCanvasTest, CameraMayBeChildOfCanvas) {
    ExpectSamePixels(/*parentOfCamera=*/&canvas.GetTransform(), /*isOrthographic=*/false);
    ExpectSamePixels(/*parentOfCamera=*/&canvas.GetTransform(), /*isOrthographic=*/true);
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
