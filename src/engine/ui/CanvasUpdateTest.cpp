#include "engine/ui/CanvasUpdate.h"

#include <random>

#include "engine/content/ObjectTemplate.h"
#include "engine/input/Mouse.h"
#include "engine/input/Touches.h"
#include "engine/testing/Allocations.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/LayoutRebuilder.h"
#include "engine/ui/testing/UITest.h"

namespace Quillory {

namespace {

class CanvasUpdateTest : public UITest {
protected:
    /// Returns everything that the renderer would draw, as text.
    static std::string DrawListText(Canvas& root) {
        std::string text;
        for (const DrawItem& item : root.DrawList()) {
            const Vector3 low = item.matrix.MultiplyPoint(item.mesh->vertices[0].position);
            const Vector3 high = item.matrix.MultiplyPoint(item.mesh->vertices[2].position);
            const Rect clip = item.clip.value_or(Rect{});
            for (const float value : {low.x, low.y, high.x, high.y, clip.x, clip.YMax(), item.color.a * 64}) {
                text += std::to_string(RoundToInt(value + 0.013f)) + " ";
            }
            text += item.graphic->Object().Name() + " " + std::to_string(item.material->GetInt("_Stencil")) + "\n";
        }
        return text;
    }

    /// Adds, changes, moves or removes an object below `root`. New objects have the given number as their name.
    void ChangeAtRandom(SceneObject& root, int number) {
        const auto all = root.GetComponentsInChildren<RectTransform>(true);
        RectTransform& changed = *all[RandomIndex(all.size())];
        Transform& other = all[RandomIndex(all.size())]->GetTransform();
        const auto& components = changed.Object().Components();
        const bool mustAdd = &changed == all[0] || all.size() < 12;
        switch (mustAdd ? 0 : RandomIndex(9)) {
            case 0: AddRandomObject(other, number); break;
            case 1: changed.SetSizeDelta({16.0f * RandomIndex(20), 16.0f * RandomIndex(20)}); break;
            case 2: changed.Object().SetActive(!changed.Object().ActiveSelf()); break;
            case 3: changed.GetTransform().SetSiblingIndex(RandomIndex(4)); break;
            case 4:
                if (!other.IsChildOf(changed.GetTransform())) changed.GetTransform().SetParent(&other, false);
                break;
            case 5: changed.Object().DestroyImmediate(); break;
            case 6: components.back()->SetEnabled(!components.back()->Enabled()); break;
            case 7: changed.SetPivot({0.5f * RandomIndex(3), 0.5f * RandomIndex(3)}); break;
            case 8:
                if (components.size() > 1) SceneObject::DestroyImmediate(*components.back());
        }
    }

private:
    void AddRandomObject(Transform& parent, int number) {
        constexpr const char* kKinds[] = {
            R"("Image": {})",
            R"("Image": {}, "LayoutElement": {"width": 64, "minHeight": 16, "flexibleWidth": 1})",
            R"("Image": {}, "RowLayout": {"spacing": 4, "controlWidth": true}, "ContentSizeFitter": {"height": "preferred"})",
            R"("Image": {}, "ColumnLayout": {"padding": 8, "align": "center"}, "ContentSizeFitter": {"width": "least", "height": "least"})",
            R"("Image": {}, "GridLayout": {"cell": [32, 16]}, "StencilMask": {})",
            R"("RectMask": {}, "CanvasGroup": {"alpha": 0.5})",
            R"("Image": {}, "Canvas": {"overrideSorting": true, "sortingOrder": 1})",
        };
        const char* kind = kKinds[RandomIndex(std::size(kKinds))];
        Make(Format(R"({{"name": "{0}", "rect": {{}}, {1}}})", number, kind)).GetTransform().SetParent(&parent, false);
    }
    size_t RandomIndex(size_t count) { return mRandom() % count; }

    std::mt19937 mRandom{7};
};

}  // namespace

TEST_F(CanvasUpdateTest, LooksLikeFreshCopyAfterAnyChanges) {
    Canvas& second = SceneObject::Create("Second").AddComponent<Canvas>();
    SceneObject& root = Make(R"({"name": "Root", "rect": "fill"})");
    for (int step = 0; step < 500; ++step) {
        ChangeAtRandom(root, step);
        RunFrames(1);
        const std::string kept = DrawListText(canvas);
        SceneObject& copy = Instantiate(root, &second.GetTransform());
        RunFrames(1);
        ASSERT_EQ(kept, DrawListText(second)) << "step " << step;
        copy.DestroyImmediate();
        canvas.DrawList();
    }
}

TEST_F(CanvasUpdateTest, FrameAllocatesNothingAtRestOrWhileScrolling) {
    Make(
        R"({"name": "List", "rect": {"size": [300, 400]}, "Image": {}, "StencilMask": {}, "ScrollRect": {}, "children": [
        {"name": "Rows", "rect": {"anchor": "fill-top", "size": [0, 9000]}, "ColumnLayout": {}, "RectMask": {}, "children": [
            {"Image": {}, "Button": {}}, {"Image": {}, "Slider": {}}, {"Image": {}, "CanvasGroup": {}}]}]})");
    // The mouse hovers over the list. Only the first frames may allocate memory.
    Mouse::MoveTo({900, 700});
    const auto frame = [&] {
        RunFrames(1);
        canvas.DrawList();
    };
    for (int i = 0; i < 3; ++i) frame();
    EXPECT_EQ(AllocationsOf(frame), 0u);

    // Drag the list from y = 400 to y = 480. Only measure the last frame, because the start of a drag may allocate
    // memory.
    constexpr int kFinger = 1;
    ui.PressAt({960, 400}, kFinger);
    ui.Move({0, 50}, /*frames=*/3, kFinger);
    Touches::Move(kFinger, {960, 480});
    EXPECT_EQ(AllocationsOf(frame), 0u);
    EXPECT_EQ(At<RectTransform>("List/Rows").AnchoredPosition().y, 480 - 400);
}

}  // namespace Quillory
