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

namespace {

class ValueRecorder final : public Component {
public:
    std::vector<float> values;

    void Record(float value) { values.push_back(value); }

    METHODS(ValueRecorder, Record)
};
REGISTER_COMPONENT(ValueRecorder)

}  // namespace

using WidgetsTest = UITest;

TEST_F(WidgetsTest, EachAddCreatesSeparateListener) {
    SceneObject& object = Make(
        R"({"name": "Ok", "Image": {}, "ValueRecorder": {}, "Button": {"onClick": {"object": ".", "method": "Record"}}})");
    UIEvent<>& onClick = At<Button>("Ok").onClick;
    // Add one listener twice, and between them one that removes itself, adds a new listener, and throws.
    std::vector<std::string> calls;
    const auto takeCalls = [&] { return std::exchange(calls, {}); };
    const UIEvent<>::Listener twice{this, [&] { calls.push_back("twice"); }};
    const ListenerHandle first = onClick.AddListener(twice);
    ListenerHandle once;
    once = onClick.AddListener({this, [&] {
                                    onClick.RemoveListener(once);
                                    onClick.AddListener({this, [&] { calls.push_back("new"); }});
                                    throw Error("fails");
                                }});
    onClick.AddListener(twice);
    EXPECT_TRUE(ui.Tap("Ok"));
    EXPECT_THAT(takeCalls(), ElementsAre("twice", "twice")) << "the new listener should wait for the next click";
    EXPECT_EQ(TakeErrors().size(), 1u);
    onClick.RemoveListener(first);
    EXPECT_TRUE(ui.Tap("Ok"));
    EXPECT_THAT(takeCalls(), ElementsAre("twice", "new"));

    // The copy is in front of the original. It has its own `ValueRecorder`, but no listeners that were added with
    // `AddListener`.
    Instantiate(object, &canvas.GetTransform());
    EXPECT_FALSE(ui.Tap("Ok"));
    EXPECT_TRUE(ui.Tap("Ok(Clone)"));
    EXPECT_EQ(At<ValueRecorder>("Ok(Clone)").values.size(), 1u);
    At<Button>("Ok(Clone)").onClick.AddListener({this, [&] { ObjectAt("Ok(Clone)").DestroyImmediate(); }});
    EXPECT_TRUE(ui.Tap("Ok(Clone)"));

    // Only the `ValueRecorder` remains, which belongs to the template. It has recorded all three taps.
    onClick.RemoveAllListeners();
    EXPECT_TRUE(ui.Tap("Ok"));
    EXPECT_THAT(calls, IsEmpty());
    EXPECT_EQ(At<ValueRecorder>("Ok").values.size(), 3u);
}

TEST_F(WidgetsTest, ButtonShowsStateAndObeysGroups) {
    Make(R"({"name": "Panel", "CanvasGroup": {}, "children": [{"name": "Ok", "Image": {}, "Button": {}}]})");
    int clicks = 0;
    At<Button>("Panel/Ok").onClick.AddListener({this, [&] { ++clicks; }});
    const auto tint = [&] { return At<Image>("Panel/Ok").Tint(); };

    // The button is hidden while it is pressed, and must not look pressed when it is shown again.
    ASSERT_TRUE(ui.Press("Ok"));
    EXPECT_EQ(tint(), Selectable::Colors().pressed);
    ObjectAt("Panel").SetActive(false);
    ui.Release();
    ObjectAt("Panel").SetActive(true);
    EXPECT_EQ(tint(), Color::White());

    // The group can disable the button, but only while the group itself is enabled.
    At<CanvasGroup>("Panel").SetInteractable(false);
    EXPECT_EQ(tint(), Selectable::Colors().disabled);
    EXPECT_TRUE(ui.Tap("Ok"));
    EXPECT_EQ(clicks, 0);
    At<CanvasGroup>("Panel").SetEnabled(false);
    EXPECT_EQ(tint(), Color::White());
    EXPECT_TRUE(ui.Tap("Ok"));
    EXPECT_EQ(clicks, 1);
}

TEST_F(WidgetsTest, OnlyOneToggleOfGroupIsOn) {
    Make(R"({"name": "Tabs", "RowLayout": {}, "ToggleGroup": {}, "children": [
        {"name": "a", "Image": {}, "Toggle": {}},
        {"name": "b", "Image": {}, "Toggle": {"checkmark": "b/Mark"}, "children": [{"name": "Mark"}]}]})");
    std::vector<std::string> events;
    for (const std::string name : {"a", "b"}) {
        At<Toggle>("Tabs/" + name).onValueChanged.AddListener({this, [&, name](bool on) {
                                                                   events.push_back(name + (on ? " on" : " off"));
                                                               }});
    }
    const auto takeEvents = [&] { return std::exchange(events, {}); };
    // Both toggles are off at first, but in this group, one of them must always be on.
    EXPECT_FALSE(ObjectAt("Tabs/b/Mark").ActiveSelf());
    EXPECT_TRUE(ui.Tap("b"));
    EXPECT_THAT(takeEvents(), ElementsAre("a on", "a off", "b on"))
        << "the group should have turned on its first toggle";
    EXPECT_TRUE(ObjectAt("Tabs/b/Mark").ActiveSelf());

    EXPECT_TRUE(ui.Tap("b"));
    At<Toggle>("Tabs/b").SetIsOn(true);
    EXPECT_THAT(takeEvents(), IsEmpty()) << "should have to stay on";
    At<Toggle>("Tabs/a").SetIsOn(true);
    EXPECT_THAT(takeEvents(), ElementsAre("b off", "a on"));

    At<ToggleGroup>("Tabs").allowSwitchOff = true;
    EXPECT_TRUE(ui.Tap("a"));
    EXPECT_THAT(takeEvents(), ElementsAre("a off"));
}

TEST_F(WidgetsTest, SliderFollowsOneFinger) {
    Make(R"({"name": "Volume", "rect": {"size": [400, 40]}, "Image": {}, "ValueRecorder": {},
        "Slider": {"min": 10, "max": 20, "wholeNumbers": true, "fill": "Fill", "handle": "Knob",
                   "onValueChanged": {"object": ".", "method": "Record"}},
        "children": [{"name": "Fill", "rect": "fill", "Image": {}}, {"name": "Knob", "rect": {"size": [100, 0]}, "Image": {}}]})");
    Slider& slider = At<Slider>("Volume");
    const auto takeValues = [&] { return std::exchange(At<ValueRecorder>("Volume").values, {}); };
    RunFrames(1);

    // The slider covers the pixels from 760 to 1160, so each of the 10 steps is 40 pixels wide. Tap close to the
    // seventh.
    constexpr float kLeft = 760, kStep = 40;
    ui.TapAt({kLeft + 7 * kStep + 2, 540});
    EXPECT_THAT(takeValues(), ElementsAre(10 + 7));
    EXPECT_TRUE(Covers("Volume/Fill", {kLeft, 520, 7 * kStep, 40}));
    EXPECT_TRUE(Covers("Volume/Knob", {kLeft + 7 * kStep - 100 / 2, 520, 100, 40}));

    // A handle that is grabbed at its edge doesn't jump. Move it by two steps, then beyond the end.
    ui.PressAt({kLeft + 7 * kStep + 45, 540});
    ui.Move({-2 * kStep, 300});
    ui.Move({5000, 0});
    ui.Release();
    EXPECT_THAT(takeValues(), ElementsAre(17 - 2, 20));

    slider.SetValue(20.3f);
    slider.SetValue(NAN);
    EXPECT_THAT(takeValues(), IsEmpty()) << "should be rounded to the same value, and rejected";
    slider.SetRange(0, 4);
    EXPECT_THAT(takeValues(), ElementsAre(4));

    // Now the steps are 100 pixels wide, and begin on the right.
    slider.SetDirection(TrackDirection::Left);
    ui.TapAt({1160 - 100, 540});
    EXPECT_THAT(takeValues(), ElementsAre(1));
    EXPECT_TRUE(Covers("Volume/Fill", {1160 - 100, 520, 100, 40}));
}

TEST_F(WidgetsTest, DropdownShowsOptionsAboveEverything) {
    Make(R"({"name": "Size", "rect": {"size": [300, 60]}, "Image": {}, "RectMask": {}, "ValueRecorder": {},
        "Dropdown": {"options": ["S", "M", "L"], "value": 1, "caption": "Caption", "list": "List", "item": "List/Item",
                     "onValueChanged": {"object": ".", "method": "Record"}},
        "children": [
            {"name": "Caption", "rect": "fill", "Text": {}},
            {"name": "List", "rect": {"anchor": "fill-bottom", "pivot": [0.5, 1]}, "Image": {}, "ColumnLayout": {},
             "ContentSizeFitter": {"height": "preferred"}, "children": [
                {"name": "Item", "rect": {"size": [300, 50]}, "Toggle": {}, "RichText": {}}]}]})");
    Make(R"({"name": "Below", "rect": {"at": [0, -130], "size": [900, 150]}, "Image": {}})");
    Dropdown& dropdown = At<Dropdown>("Size");
    EXPECT_EQ(At<Label>("Size/Caption").GetText(), "M");
    EXPECT_TRUE(ui.Tap("Size"));
    EXPECT_FALSE(ui.Tap("Below")) << "should be covered by the list";
    EXPECT_TRUE(At<Toggle>("Size/List/Item 1").IsOn());
    EXPECT_EQ(At<Label>("Size/List/Item 2").GetText(), "L");
    EXPECT_TRUE(ui.Tap("Item 2"));
    EXPECT_EQ(At<Label>("Size/Caption").GetText(), "L");
    EXPECT_TRUE(ui.Tap("Below"));

    // Ways to close the list: choose the same option, tap next to it, add an option, or hide the drop-down.
    const std::function<void()> closings[] = {[&] { EXPECT_TRUE(ui.Tap("Item 2")); },
                                              [&] {
                                                  ui.TapAt({5, 5});
                                              },
                                              [&] { dropdown.AddOption("XL"); },
                                              [&] { dropdown.Object().SetActive(false); }};
    for (const auto& close : closings) {
        EXPECT_TRUE(ui.Tap("Size"));
        EXPECT_TRUE(dropdown.IsExpanded());
        close();
        EXPECT_FALSE(dropdown.IsExpanded());
        EXPECT_EQ(ObjectAt("Size/List").GetTransform().ChildCount(), 1u) << "only the template \"Item\" should be left";
    }

    // There are four options now, so this selects the last one.
    dropdown.SetValue(99);
    EXPECT_THAT(At<ValueRecorder>("Size").values, ElementsAre(2, 3));

    // The drop-down may be destroyed while it is open.
    dropdown.Object().SetActive(true);
    dropdown.Show();
    dropdown.Object().DestroyImmediate();
}

TEST_F(WidgetsTest, PageSwitchesObjectsColoursAndAlpha) {
    SceneObject& panel = Make(R"({"name": "Panel", "Image": {}, "children": [{"name": "Menu"}], "PageController": [
        {"name": "menu", "page": 1, "parts": [{"object": "Menu", "shownOn": [0, 2]}]},
        {"name": "look", "parts": [{"object": ".", "colors": ["#ffffff", "#000000"], "alphas": [1, 0.5]}]}]})");
    EXPECT_FALSE(ObjectAt("Panel/Menu").ActiveSelf());
    PageController::Find(panel, "menu")->SetPage(2);
    EXPECT_TRUE(ObjectAt("Panel/Menu").ActiveSelf());
    // The look defines colours for the pages 0 and 1. On other pages, the panel keeps its colour.
    for (const int page : {1, 7, -1}) {
        PageController::Find(panel, "look")->SetPage(page);
        EXPECT_EQ(At<Image>("Panel").GetColor(), Color::Black());
        EXPECT_EQ(At<CanvasGroup>("Panel").Alpha(), 0.5f);
    }
    EXPECT_EQ(PageController::Find(panel, "other"), nullptr);
}

}  // namespace Quillory
