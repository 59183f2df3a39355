#include "engine/ui/pointer/PointerInput.h"

#include "engine/input/Keyboard.h"
#include "engine/input/Mouse.h"
#include "engine/input/Touches.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Masks.h"
#include "engine/ui/pointer/EventTrigger.h"
#include "engine/ui/pointer/GraphicRaycaster.h"
#include "engine/ui/pointer/TouchControl.h"
#include "engine/ui/testing/UITest.h"

namespace Quillory {

namespace {

class PointerSpy final : public EventTrigger {
public:
    std::string events;
    std::function<void(const std::string&, PointerEventData&)> react;

    void OnPointerEnter(PointerEventData& data) override { Note("enter", data); }
    void OnPointerExit(PointerEventData& data) override { Note("exit", data); }
    void OnPointerDown(PointerEventData& data) override { Note("down", data); }
    void OnPointerUp(PointerEventData& data) override { Note("up", data); }
    void OnPointerClick(PointerEventData& data) override { Note("click", data); }
    void OnBeginDrag(PointerEventData& data) override { Note("begin", data); }
    void OnDrag(PointerEventData& data) override { Note("drag", data); }
    void OnEndDrag(PointerEventData& data) override { Note("end", data); }

    std::string TakeEvents() { return std::exchange(events, {}); }

private:
    void Note(const std::string& what, PointerEventData& data) {
        events += (events.empty() ? "" : " ") + what;
        if (react) react(what, data);
    }
};

class KeyStick final : public TouchControl, public IPointerDownHandler, public IPointerUpHandler, public IDragHandler {
public:
    Vector2 offset;

    void OnPointerDown(PointerEventData& data) override { mPointerId = data.pointerId; }
    void OnDrag(PointerEventData& data) override {
        if (data.pointerId == mPointerId) offset = data.position - data.pressPosition;
    }
    void OnPointerUp(PointerEventData&) override {
        mPointerId = PointerEventData::kNoPointer;
        offset = {};
    }
};

class PointerInputTest : public UITest {
protected:
    PointerSpy& AddSpy() {
        return Make(R"({"name": "Spy", "rect": {}, "children": [{"name": "Icon", "Image": {}}]})")
            .AddComponent<PointerSpy>();
    }
    using Names = std::vector<std::string>;
    /// Returns the names of all objects that are hit, from front to back.
    static Names HitsAt(Vector2 pixel) {
        std::vector<PointerHit> hits;
        PointerInput::RaycastAll(pixel, hits);
        Names names;
        for (const PointerHit& hit : hits) names.push_back(hit.object->Name());
        return names;
    }
};

}  // namespace

TEST_F(PointerInputTest, EventsReachNearestHandlerInOrder) {
    // The spy records its events in order. A movement below the threshold for drags still counts as a click.
    PointerSpy& spy = AddSpy();
    EXPECT_TRUE(ui.Drag("Spy", {PointerInput::kDragThreshold - 1, 0}, /*frames=*/1));
    EXPECT_EQ(spy.TakeEvents(), "enter down up click exit");
    EXPECT_TRUE(PointerInput::IsPointerOverUI(0));
    EXPECT_EQ(PointerInput::Selected(), &spy.Object());

    // Another finger drags in two steps. The second one leaves the spy, which is 100 pixels wide.
    constexpr int kOtherFinger = 3;
    EXPECT_TRUE(ui.Drag("Spy", {80, 0}, /*frames=*/2, kOtherFinger));
    EXPECT_EQ(spy.TakeEvents(), "enter down begin drag exit drag up end");
    EXPECT_FALSE(PointerInput::IsPointerOverUI(kOtherFinger));

    // A touch that starts and ends in the same frame is a click, but a cancelled one isn't.
    Touches::Press(1, kScreenCentre);
    Touches::Release(1);
    RunFrames(2);
    EXPECT_EQ(spy.TakeEvents(), "enter down up click exit");
    ui.PressAt(kScreenCentre);
    Touches::Cancel(0);
    RunFrames(1);
    EXPECT_EQ(spy.TakeEvents(), "enter down up exit");

    // A tap next to all controls ends the selection.
    ui.TapAt({5, 5});
    EXPECT_EQ(PointerInput::Selected(), nullptr);
}

TEST_F(PointerInputTest, MouseHoversAndActsAsFingerZeroUntilCaptured) {
    // Each step, and the events that the object under the mouse receives. The game captures the mouse to turn the view.
    PointerSpy& spy = AddSpy();
    const std::pair<std::function<void()>, const char*> steps[] = {
        {[&] { Mouse::MoveTo(kScreenCentre); }, "enter"},        {[] { Mouse::Press(MouseButton::Left); }, "down"},
        {[] { Mouse::Release(MouseButton::Left); }, "up click"}, {[] { Mouse::Press(MouseButton::Left); }, "down"},
        {[] { Mouse::SetCaptured(true); }, "up exit"},
    };
    for (const auto& [step, events] : steps) {
        step();
        RunFrames(2);
        EXPECT_EQ(spy.TakeEvents(), events);
    }
}

TEST_F(PointerInputTest, ReleaseArrivesWhateverHappenedToPressedObject) {
    // While the object is dragged, it is deactivated, disabled, or moved out of view, or its canvas ignores the
    // pointer.
    const std::function<void(PointerSpy&)> changes[] = {
        [](PointerSpy& spy) { spy.Object().SetActive(false); }, [](PointerSpy& spy) { spy.SetEnabled(false); },
        [](PointerSpy& spy) {
            spy.GetTransform().SetLocalPosition({-5000, -5000, 0});
        },
        [&](PointerSpy&) { canvas.GetComponent<GraphicRaycaster>()->SetEnabled(false); }};
    for (const auto& change : changes) {
        PointerSpy& spy = AddSpy();
        ASSERT_TRUE(ui.Press("Spy"));
        ui.Move({20, 0});
        change(spy);
        RunFrames(2);
        spy.TakeEvents();
        ui.Release();
        EXPECT_EQ(spy.TakeEvents(), "up end");
        spy.Object().DestroyImmediate();
    }
}

TEST_F(PointerInputTest, HandlerMayDestroyItsObjectOrThrow) {
    // In each round, the handler of another event destroys the object and then throws. This error must be the only one.
    for (const char* when : {"enter", "down", "begin", "drag", "up", "click", "end", "exit"}) {
        PointerSpy& spy = AddSpy();
        spy.react = [&](const std::string& what, PointerEventData&) {
            if (what != when) return;
            spy.Object().DestroyImmediate();
            throw Error("gone");
        };
        EXPECT_TRUE(ui.Drag("Spy", {30, 0}, /*frames=*/2));
        EXPECT_EQ(TakeErrors().size(), 1u) << when;
    }
}

TEST_F(PointerInputTest, ObjectThatAppearsUnderFingerCanTakePress) {
    ui.PressAt(kScreenCentre);
    PointerSpy& spy = AddSpy();
    spy.react = [&](const std::string& what, PointerEventData& data) {
        if (what == "enter") data.pointerPress = data.pointerDrag = &spy.Object();
    };
    ui.Move({20, 0});
    spy.SetEnabled(false);
    ui.Release();
    EXPECT_EQ(spy.TakeEvents(), "enter begin drag up end");
}

TEST_F(PointerInputTest, SortingAndMasksDecideWhatIsHit) {
    Make(R"({"name": "a", "Image": {}, "children": [
        {"name": "b", "Image": {}, "Canvas": {"overrideSorting": true, "sortingOrder": 1}, "GraphicRaycaster": {}},
        {"name": "c", "Image": {}, "Canvas": {}},
        {"name": "d", "Image": {"raycastTarget": false}, "children": [{"name": "e", "TouchCatcher": {}}]},
        {"name": "flat", "scale": [0, 0, 0], "Image": {}},
        {"name": "turned", "rotation": [0, 0, 90], "rect": {"size": [2, 500]}, "Image": {}},
        {"name": "clip", "rect": {"size": [20, 20]}, "RectMask": {}, "children": [{"name": "f", "Image": {}}]},
        {"name": "m", "rect": {"size": [40, 40]}, "Image": {}, "StencilMask": {}, "children": [{"name": "g", "Image": {}}]}]})");
    // All objects are in the middle of the screen, and 100 x 100 units large unless they have another size. `b` has the
    // highest sorting order. `c` has no raycaster, `d` is no target, and `flat` has no area.
    EXPECT_EQ(HitsAt({965, 545}), (Names{"b", "g", "m", "f", "e", "a"}));
    EXPECT_EQ(HitsAt({975, 545}), (Names{"b", "g", "m", "e", "a"})) << "should be outside `clip`";
    EXPECT_EQ(HitsAt({995, 545}), (Names{"b", "e", "a"})) << "should also be outside `m`";
    EXPECT_EQ(HitsAt({1200, 540}), Names{"turned"});
    At<RectMask>("a/clip").SetEnabled(false);
    EXPECT_EQ(HitsAt({995, 545}), (Names{"b", "f", "e", "a"}));
    EXPECT_FALSE(ui.Tap("a/d"));
}

TEST_F(PointerInputTest, HitsNothingWhereSomethingElseCoversUI) {
    Make(R"({"name": "a", "Image": {}, "children": [{"name": "b", "Image": {}}]})");
    PointerInput::SetHitBlocker([](Vector2 pixel) { return pixel.x > 990; });
    EXPECT_EQ(HitsAt({995, 545}), Names());
    EXPECT_EQ(HitsAt({965, 545}), (Names{"b", "a"}));
}

TEST_F(PointerInputTest, CanvasGroupMayLetPointerThrough) {
    Make(R"({"name": "a", "Image": {}, "CanvasGroup": {}, "children": [
        {"name": "b", "Image": {}, "Canvas": {"overrideSorting": true, "sortingOrder": 1}, "GraphicRaycaster": {}},
        {"name": "c", "Image": {}}]})");
    EXPECT_EQ(HitsAt({965, 545}), (Names{"b", "c", "a"}));
    At<CanvasGroup>("a").SetBlocksRaycasts(false);
    EXPECT_EQ(HitsAt({965, 545}), Names());
}

TEST_F(PointerInputTest, KeysMoveControlLikeFinger) {
    KeyStick& stick = Make(R"({"name": "Stick", "Image": {}})").AddComponent<KeyStick>();
    Keyboard::Press(KeyCode::D);
    RunFrames(2);
    EXPECT_EQ(stick.offset, (Vector2{})) << "the keys aren't enabled yet";

    // The keys move the stick by half its width, which is 100.
    stick.enableKeySimulation = stick.allowSimulationStandalone = true;
    RunFrames(1);
    EXPECT_EQ(stick.offset, (Vector2{50, 0}));
    Keyboard::Release(KeyCode::D);
    Keyboard::Press(KeyCode::Down);
    RunFrames(1);
    EXPECT_EQ(stick.offset, (Vector2{0, -50}));

    stick.Activate(false);
    RunFrames(1);
    EXPECT_EQ(stick.offset, (Vector2{})) << "should release the stick, although the key is still held";
}

}  // namespace Quillory
