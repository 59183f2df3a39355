/*
 * Tests buttons, toggles, sliders, drop-downs and page controllers through simulated taps and
 * drags. Each test builds its objects from a JSON template, operates them by name or by pixel, and
 * then checks the values, colours or rectangles that result. Events arrive in two ways: through
 * lambdas added in code, and through a recorder component that the template itself names as
 * listener. Taking recorded values or events also clears them, so tests do this after their
 * preparations to ignore what those have raised.
 */
#include "engine/content/ObjectTemplate.h"
#include "engine/scene/ComponentClass.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/testing/UITest.h"
#include "engine/ui/widgets/Button.h"
#include "engine/ui/widgets/Dropdown.h"
#include "engine/ui/widgets/PageController.h"
#include "engine/ui/widgets/Slider.h"
#include "engine/ui/widgets/Toggle.h"

namespace Quillory {

using ::testing::ElementsAre;
using ::testing::IsEmpty;
using ::testing::SizeIs;

namespace {

// Stores what an event passes to it, so that tests can check listeners that come from a template.
// It has to be a registered component with a listed method because the templates refer to both by
// name.
class ValueRecorder final : public Component {
public:
    std::vector<float> values;

    void Record(float value) { values.push_back(value); }

    METHODS(ValueRecorder, Record)
};
REGISTER_COMPONENT(ValueRecorder)

}  // namespace

class WidgetsTest : public UITest {
protected:
    /// Creates a button "Ok" whose template contains a listener, a `ValueRecorder`.
    SceneObject& MakeButton() {
        // A click carries no value, although Record takes one. Tests with this button therefore
        // check how many entries there are, not what they contain.
        return Make(
            R"({"name": "Ok", "Image": {}, "ValueRecorder": {}, "Button": {"onClick": {"object": ".", "method": "Record"}}})");
    }
    /// Returns the values that the object's `ValueRecorder` has received since the last call.
    std::vector<float> TakeValues(std::string_view path) const {
        return std::exchange(At<ValueRecorder>(path).values, {});
    }
};

TEST_F(WidgetsTest, EachAddCreatesSeparateListener) {
    MakeButton();
    UIEvent<>& onClick = At<Button>("Ok").onClick;
    int calls = 0;
    const UIEvent<>::Listener listener{this, [&] { ++calls; }};
    // The same listener is added twice, but each call returns its own handle.
    const ListenerHandle first = onClick.AddListener(listener);
    onClick.AddListener(listener);
    EXPECT_TRUE(ui.Tap("Ok"));
    EXPECT_EQ(calls, 2);

    // Removes one of the two equal listeners. The first tap made 2 calls and the second adds 1,
    // hence 3.
    onClick.RemoveListener(first);
    EXPECT_TRUE(ui.Tap("Ok"));
    EXPECT_EQ(calls, 2 + 1);
}

TEST_F(WidgetsTest, ListenersMayChangeDuringClick) {
    MakeButton();
    UIEvent<>& onClick = At<Button>("Ok").onClick;
    std::vector<std::string> calls;
    // Declared before the listener is added because the lambda reads the handle through a
    // reference, by which time it has been assigned.
    ListenerHandle once;
    once = onClick.AddListener({this, [&] {
                                    onClick.RemoveListener(once);
                                    onClick.AddListener({this, [&] { calls.push_back("new"); }});
                                    // Thrown last, after the list of listeners has changed. The
                                    // exception must neither keep "other" from being called nor
                                    // undo these changes; it is expected to appear as one error.
                                    throw Error("fails");
                                }});
    onClick.AddListener({this, [&] { calls.push_back("other"); }});
    EXPECT_TRUE(ui.Tap("Ok"));
    EXPECT_THAT(calls, ElementsAre("other")) << "the new listener should wait for the next click";
    EXPECT_EQ(TakeErrors().size(), 1u);

    calls.clear();
    EXPECT_TRUE(ui.Tap("Ok"));
    // The failing listener has removed itself, and "new" was added after "other", so it is called
    // second.
    EXPECT_THAT(calls, ElementsAre("other", "new"));
}

TEST_F(WidgetsTest, CopyHasOnlyListenersOfTemplate) {
    SceneObject& button = MakeButton();
    int calls = 0;
    At<Button>("Ok").onClick.AddListener({this, [&] { ++calls; }});
    Instantiate(button, &canvas.GetTransform());
    // The copy has the same parent and position and was added later, so it lies on top of the
    // original.
    EXPECT_FALSE(ui.Tap("Ok")) << "should be covered by the copy";
    EXPECT_TRUE(ui.Tap("Ok(Clone)"));
    // The path "." in the template's listener must lead to the recorder of the copy, not to that
    // of the original.
    EXPECT_THAT(TakeValues("Ok(Clone)"), SizeIs(1));
    EXPECT_THAT(TakeValues("Ok"), IsEmpty()) << "the copy should have a recorder of its own";
    EXPECT_EQ(calls, 0);
}

TEST_F(WidgetsTest, ListenerMayDestroyButton) {
    MakeButton();
    // The button disappears while its own event is still being raised, so the event and the click
    // handling must cope with losing their owner midway.
    At<Button>("Ok").onClick.AddListener({this, [&] { ObjectAt("Ok").DestroyImmediate(); }});
    EXPECT_TRUE(ui.Tap("Ok"));
    EXPECT_FALSE(SceneObject::Find("Ok"));
}

TEST_F(WidgetsTest, RemovingAllListenersKeepsThoseOfTemplate) {
    MakeButton();
    int calls = 0;
    At<Button>("Ok").onClick.AddListener({this, [&] { ++calls; }});
    At<Button>("Ok").onClick.RemoveAllListeners();
    EXPECT_TRUE(ui.Tap("Ok"));
    EXPECT_EQ(calls, 0);
    // The listener from the template is still there, so the tap is recorded once.
    EXPECT_THAT(TakeValues("Ok"), SizeIs(1));
}

TEST_F(WidgetsTest, ButtonHiddenWhilePressedLooksNormalAgain) {
    Make(R"({"name": "Panel", "children": [{"name": "Ok", "Image": {}, "Button": {}}]})");
    ASSERT_TRUE(ui.Press("Ok"));
    EXPECT_EQ(At<Image>("Panel/Ok").Tint(), Selectable::Colors().pressed);
    ObjectAt("Panel").SetActive(false);
    // The finger is lifted while the panel is hidden. The button has to look normal afterwards
    // even though it was inactive at the time of the release.
    ui.Release();
    ObjectAt("Panel").SetActive(true);
    EXPECT_EQ(At<Image>("Panel/Ok").Tint(), Color::White());
}

TEST_F(WidgetsTest, OnlyEnabledGroupDisablesButton) {
    Make(R"({"name": "Panel", "CanvasGroup": {}, "children": [{"name": "Ok", "Image": {}, "Button": {}}]})");
    int clicks = 0;
    At<Button>("Panel/Ok").onClick.AddListener({this, [&] { ++clicks; }});
    At<CanvasGroup>("Panel").SetInteractable(false);
    EXPECT_EQ(At<Image>("Panel/Ok").Tint(), Selectable::Colors().disabled);
    // The tap still counts as a hit, since a disabled button keeps covering its area. It just
    // doesn't raise onClick.
    EXPECT_TRUE(ui.Tap("Ok"));
    EXPECT_EQ(clicks, 0);

    // The group still has its interactable flag set to false, but a disabled group no longer
    // affects the widgets below it.
    At<CanvasGroup>("Panel").SetEnabled(false);
    EXPECT_EQ(At<Image>("Panel/Ok").Tint(), Color::White());
    EXPECT_TRUE(ui.Tap("Ok"));
    EXPECT_EQ(clicks, 1);
}

/// Two toggles in a group. Both are off at first.
class ToggleGroupTest : public UITest {
protected:
    void SetUp() override {
        // Neither toggle names a group, so both join the one on their parent when they awake. The
        // group's Start hasn't run when the listeners are added below, which is why they hear it
        // turn on "a".
        Make(R"({"name": "Tabs", "RowLayout": {}, "ToggleGroup": {}, "children": [
            {"name": "a", "Image": {}, "Toggle": {}},
            {"name": "b", "Image": {}, "Toggle": {"checkmark": "b/Mark"}, "children": [{"name": "Mark"}]}]})");
        At<Toggle>("Tabs/a").onValueChanged.AddListener(
            {this, [&](bool on) { events.push_back(on ? "a on" : "a off"); }});
        At<Toggle>("Tabs/b").onValueChanged.AddListener(
            {this, [&](bool on) { events.push_back(on ? "b on" : "b off"); }});
    }
    std::vector<std::string> TakeEvents() { return std::exchange(events, {}); }

    std::vector<std::string> events;
};

TEST_F(ToggleGroupTest, FirstToggleIsTurnedOnBeforeAnother) {
    EXPECT_FALSE(ObjectAt("Tabs/b/Mark").ActiveSelf());
    EXPECT_TRUE(ui.Tap("b"));
    // Start turns on "a". The tap then stores the new value of "b", which turns off "a" before "b"
    // raises its own event.
    EXPECT_THAT(TakeEvents(), ElementsAre("a on", "a off", "b on")) << "one of the toggles must always be on";
    EXPECT_TRUE(ObjectAt("Tabs/b/Mark").ActiveSelf());
}

TEST_F(ToggleGroupTest, OnlyOtherToggleCanTurnOneOff) {
    EXPECT_TRUE(ui.Tap("b"));
    TakeEvents();
    // The second tap asks "b" to go off, which is refused because no other toggle is on.
    // SetIsOn(true) below changes nothing either, so neither raises an event.
    EXPECT_TRUE(ui.Tap("b"));
    At<Toggle>("Tabs/b").SetIsOn(true);
    EXPECT_THAT(TakeEvents(), IsEmpty()) << "should stay on";
    At<Toggle>("Tabs/a").SetIsOn(true);
    EXPECT_THAT(TakeEvents(), ElementsAre("b off", "a on"));
}

TEST_F(ToggleGroupTest, AllTogglesCanBeOffIfAllowed) {
    // With "a" already on, the group's Start has nothing left to turn on.
    At<Toggle>("Tabs/a").SetIsOn(true);
    TakeEvents();
    At<ToggleGroup>("Tabs").allowSwitchOff = true;
    EXPECT_TRUE(ui.Tap("a"));
    EXPECT_THAT(TakeEvents(), ElementsAre("a off"));
}

/// A slider from 10 to 20. It covers the pixels from 760 to 1160, so each of the 10 steps is 40 pixels wide.
class SliderTest : public WidgetsTest {
protected:
    // Positions and widths in pixels. The slider is centred at a height of 540 and is 40 high, so
    // it begins at 520. kKnob is the width of the handle.
    static constexpr float kLeft = 760, kRight = 1160, kStep = 40, kKnob = 100;

    void SetUp() override {
        Make(R"({"name": "Volume", "rect": {"size": [400, 40]}, "Image": {}, "ValueRecorder": {},
            "Slider": {"min": 10, "max": 20, "wholeNumbers": true, "fill": "Fill", "handle": "Knob",
                       "onValueChanged": {"object": ".", "method": "Record"}},
            "children": [{"name": "Fill", "rect": "fill", "Image": {}}, {"name": "Knob", "rect": {"size": [100, 0]}, "Image": {}}]})");
        RunFrames(1);
    }
    Slider& GetSlider() const { return At<Slider>("Volume"); }
    std::vector<float> TakeValues() const { return WidgetsTest::TakeValues("Volume"); }
};

TEST_F(SliderTest, TapSelectsNearestStep) {
    // The tap is 282 pixels from the left end. That is 7.05 steps, which is rounded to 7 and gives
    // the value 17.
    ui.TapAt({kLeft + 7 * kStep + 2, 540});
    EXPECT_THAT(TakeValues(), ElementsAre(10 + 7));
    EXPECT_TRUE(Covers("Volume/Fill", {kLeft, 520, 7 * kStep, 40}));
    EXPECT_TRUE(Covers("Volume/Knob", {kLeft + 7 * kStep - kKnob / 2, 520, kKnob, 40}));
}

TEST_F(SliderTest, HandleGrabbedAtEdgeDoesNotJump) {
    GetSlider().SetValue(17);
    TakeValues();
    // At 17 the knob reaches from 990 to 1090, and the press at 1085 is 45 pixels right of its
    // centre. Moving 80 pixels left puts the centre at 960, which is 15. If the handle jumped to
    // the pointer at 1005, the result would be 16.
    ui.PressAt({kLeft + 7 * kStep + kKnob / 2 - 5, 540});
    // Move the handle by two steps, then beyond the end.
    ui.Move({-2 * kStep, 300});
    // Far beyond the right end, the value stops at the maximum, 20.
    ui.Move({5000, 0});
    ui.Release();
    EXPECT_THAT(TakeValues(), ElementsAre(17 - 2, 20));
}

TEST_F(SliderTest, ReportsOnlyNewValues) {
    GetSlider().SetValue(20);
    TakeValues();
    GetSlider().SetValue(20.3f);
    GetSlider().SetValue(NAN);
    EXPECT_THAT(TakeValues(), IsEmpty()) << "should be rounded to the same value, and rejected";
    // The old value 20 lies outside the new range, so it is lowered to 4 and reported.
    GetSlider().SetRange(0, 4);
    EXPECT_THAT(TakeValues(), ElementsAre(4));
}

TEST_F(SliderTest, CanBeginOnRight) {
    GetSlider().SetRange(0, 4);
    GetSlider().SetDirection(TrackDirection::Left);
    TakeValues();
    constexpr float kWideStep = 400 / 4;
    // The tap is at 0.75 of the width from the left. Counted from the right this is 0.25, and a
    // quarter of the range from 0 to 4 is 1.
    ui.TapAt({kRight - kWideStep, 540});
    EXPECT_THAT(TakeValues(), ElementsAre(1));
    EXPECT_TRUE(Covers("Volume/Fill", {kRight - kWideStep, 520, kWideStep, 40}));
}

/// A drop-down with the options S, M and L, where M is selected, and an image below it.
class DropdownTest : public WidgetsTest {
protected:
    void SetUp() override {
        // The mask covers just the 60 pixels of the widget, while the list hangs below it. An open
        // list with three items of 50 pixels reaches over the centre of "Below", which the tests
        // use to find out whether the list is there.
        Make(R"({"name": "Size", "rect": {"size": [300, 60]}, "Image": {}, "RectMask": {}, "ValueRecorder": {},
            "Dropdown": {"options": ["S", "M", "L"], "value": 1, "caption": "Caption", "list": "List", "item": "List/Item",
                         "onValueChanged": {"object": ".", "method": "Record"}},
            "children": [
                {"name": "Caption", "rect": "fill", "Text": {}},
                {"name": "List", "rect": {"anchor": "fill-bottom", "pivot": [0.5, 1]}, "Image": {}, "ColumnLayout": {},
                 "ContentSizeFitter": {"height": "preferred"}, "children": [
                    {"name": "Item", "rect": {"size": [300, 50]}, "Toggle": {}, "RichText": {}}]}]})");
        Make(R"({"name": "Below", "rect": {"at": [0, -130], "size": [900, 150]}, "Image": {}})");
    }
    Dropdown& GetDropdown() const { return At<Dropdown>("Size"); }
    void Open() {
        EXPECT_TRUE(ui.Tap("Size"));
        EXPECT_TRUE(GetDropdown().IsExpanded());
    }
    void ExpectClosed() const {
        // Checks the flag as well as the objects, because the items created for the options have
        // to be removed too.
        EXPECT_FALSE(GetDropdown().IsExpanded());
        EXPECT_EQ(ObjectAt("Size/List").GetTransform().ChildCount(), 1u) << "only the template \"Item\" should be left";
    }
};

TEST_F(DropdownTest, ShowsOptionsAboveEverything) {
    EXPECT_EQ(At<Label>("Size/Caption").GetText(), "M");
    Open();
    EXPECT_FALSE(ui.Tap("Below")) << "should be covered by the list";
    // Items are numbered from 0 like the options, so "Item 1" is M, the selected one, and "Item 2"
    // is L.
    EXPECT_TRUE(At<Toggle>("Size/List/Item 1").IsOn());
    EXPECT_EQ(At<Label>("Size/List/Item 2").GetText(), "L");

    EXPECT_TRUE(ui.Tap("Item 2"));
    EXPECT_THAT(TakeValues("Size"), ElementsAre(2));
    EXPECT_EQ(At<Label>("Size/Caption").GetText(), "L");
    EXPECT_TRUE(ui.Tap("Below"));
}

TEST_F(DropdownTest, ClosesWithoutNewChoice) {
    Open();
    EXPECT_TRUE(ui.Tap("Item 1")) << "this option is already selected";
    ExpectClosed();

    Open();
    // A press in the corner of the screen, away from the list, closes it.
    ui.TapAt({5, 5});
    ExpectClosed();

    Open();
    // The open list was made for three options, so adding a fourth closes it.
    GetDropdown().AddOption("XL");
    ExpectClosed();

    Open();
    GetDropdown().Object().SetActive(false);
    ExpectClosed();
    // None of the four ways of closing may report a value, since M stays selected throughout.
    EXPECT_THAT(TakeValues("Size"), IsEmpty());
}

TEST_F(DropdownTest, ValueIsLimitedToOptions) {
    GetDropdown().AddOption("XL");
    // With four options the highest index is 3, so 99 becomes 3.
    GetDropdown().SetValue(99);
    EXPECT_THAT(TakeValues("Size"), ElementsAre(3));
}

TEST_F(DropdownTest, MayBeDestroyedWhileOpen) {
    Open();
    GetDropdown().Object().DestroyImmediate();
    EXPECT_TRUE(ui.Tap("Below")) << "the list should be gone";
}

TEST_F(WidgetsTest, PageSwitchesObjectsColoursAndAlpha) {
    SceneObject& panel = Make(R"({"name": "Panel", "Image": {}, "children": [{"name": "Menu"}], "PageController": [
        {"name": "menu", "page": 1, "parts": [{"object": "Menu", "shownOn": [0, 2]}]},
        {"name": "look", "parts": [{"object": ".", "colors": ["#ffffff", "#000000"], "alphas": [1, 0.5]}]}]})");
    // The menu starts on page 1, which isn't among its pages 0 and 2, so the object is hidden from
    // the beginning.
    EXPECT_FALSE(ObjectAt("Panel/Menu").ActiveSelf());
    PageController::Find(panel, "menu")->SetPage(2);
    EXPECT_TRUE(ObjectAt("Panel/Menu").ActiveSelf());
    // The look defines colours for the pages 0 and 1. On other pages, the panel keeps its colour.
    for (const int page : {1, 7, -1}) {
        PageController::Find(panel, "look")->SetPage(page);
        EXPECT_EQ(At<Image>("Panel").GetColor(), Color::Black());
        // The template gives the panel no CanvasGroup, so the controller has to add one to apply
        // the alpha.
        EXPECT_EQ(At<CanvasGroup>("Panel").Alpha(), 0.5f);
    }
    EXPECT_EQ(PageController::Find(panel, "other"), nullptr);
}

}  // namespace Quillory
