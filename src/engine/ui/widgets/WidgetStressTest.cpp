#include <random>

#include "engine/content/ObjectTemplate.h"
#include "engine/input/Keyboard.h"
#include "engine/input/Touches.h"
#include "engine/ui/scroll/PageSnap.h"
#include "engine/ui/scroll/ScrollRect.h"
#include "engine/ui/testing/UITest.h"
#include "engine/ui/widgets/Button.h"
#include "engine/ui/widgets/Dropdown.h"
#include "engine/ui/widgets/InputField.h"
#include "engine/ui/widgets/Slider.h"
#include "engine/ui/widgets/Toggle.h"

namespace Quillory {

/// Uses three fingers and the keyboard to operate a panel that contains every kind of widget. At the same time,
/// listeners hide, move, copy and destroy parts of the panel.
class WidgetStressTest : public UITest {
protected:
    static constexpr const char* kPanel = R"({"name": "Panel", "rect": "fill", "TouchCatcher": {}, "RectMask": {},
        "ScrollRect": {"verticalBar": "Bar"}, "PageSnap": {}, "children": [
        {"name": "Rows", "rect": "fill-top", "GridLayout": {"cell": [600, 400]}, "ToggleGroup": {}, "CanvasGroup": {},
         "ContentSizeFitter": {"height": "preferred"}, "children": [
            {"Image": {}, "Button": {}}, {"Image": {}, "Toggle": {}}, {"Image": {}, "Toggle": {}},
            {"name": "S", "Image": {}, "Slider": {"handle": "Rows/S/H"}, "children": [{"name": "H", "rect": {}, "Image": {}}]},
            {"name": "F", "Image": {}, "InputField": {"textComponent": "Rows/F/T", "keepsFocus": true},
             "children": [{"name": "T", "RichText": {}}]},
            {"name": "D", "Image": {}, "Dropdown": {"options": ["a", "b"], "list": "Rows/D/L", "item": "Rows/D/L/I"},
             "children": [{"name": "L", "rect": "fill", "ColumnLayout": {}, "children": [
                {"name": "I", "rect": {"size": [600, 200]}, "Text": {}, "Toggle": {}}]}]},
            {"Image": {}, "StencilMask": {}, "Button": {}}]},
        {"name": "Bar", "rect": "fill-right", "Image": {}, "Scrollbar": {"direction": "up"}}]})";

    size_t RandomIndex(size_t count) { return random() % count; }

    template <class Widget, class Event, class Owner>
    void Listen(const SceneObject& root, Event Owner::*event) {
        for (Widget* widget : root.GetComponentsInChildren<Widget>(true))
            (widget->*event).AddListener({this, [this, sender = Ref(&widget->Object())](auto...) {
                                              ChangeSomething(sender.Get());
                                          }});
    }

    void ChangeSomething(SceneObject* sender) {
        ++heard;
        const auto all = canvas.Object().GetComponentsInChildren<RectTransform>(true);
        SceneObject& changed = sender && RandomIndex(2) ? *sender : all[RandomIndex(all.size())]->Object();
        Transform& other = all[RandomIndex(all.size())]->GetTransform();
        if (&changed == &canvas.Object()) return;
        switch (RandomIndex(16)) {
            case 0: return changed.DestroyImmediate();
            case 1: return changed.Destroy();
            case 2: return changed.SetActive(!changed.ActiveSelf());
            case 3: return changed.Components().back()->SetEnabled(false);
            case 4: return SceneObject::DestroyImmediate(*changed.Components().back());
            case 5: return void(Instantiate(changed, changed.GetTransform().Parent()));
            case 6:
                if (!other.IsChildOf(changed.GetTransform())) changed.GetTransform().SetParent(&other, false);
        }
    }

    /// Creates a panel with all kinds of widgets. For 60 frames, touches it at random positions, types, and now and
    /// then changes one of its objects. Then lifts all fingers.
    void OperatePanelRandomly() {
        const SceneObject& panel = Make(kPanel);
        Listen<Button>(panel, &Button::onClick);
        Listen<Toggle>(panel, &Toggle::onValueChanged);
        Listen<Track>(panel, &Track::onValueChanged);
        Listen<Dropdown>(panel, &Dropdown::onValueChanged);
        Listen<InputField>(panel, &InputField::onValueChanged);
        Listen<InputField>(panel, &InputField::onEndEdit);
        Listen<PageSnap>(panel, &PageSnap::onPageChanged);
        for (int frame = 0; frame < 60; ++frame) {
            const int finger = int(RandomIndex(3));
            const Vector2 position{float(RandomIndex(1920)), float(RandomIndex(1080))};
            if (!Touches::Find(finger)) Touches::Press(finger, position);
            else if (RandomIndex(3) == 0) Touches::Move(finger, position);
            if (RandomIndex(2)) RandomIndex(8) ? Touches::Release(finger) : Touches::Cancel(finger);
            Keyboard::Type("a字");
            if (RandomIndex(8) == 0) ChangeSomething(nullptr);
            RunFrames(1);
            canvas.DrawList();
        }
        Touches::CancelAll();
        RunFrames(3);
    }

    std::mt19937 random{3};
    int heard = 0;
};

TEST_F(WidgetStressTest, NothingStaysPressed) {
    for (int round = 0; round < 200; ++round) {
        // Touch a panel with all kinds of widgets at random positions, while listeners change it. In the end, no finger
        // touches the screen any more, so nothing may be pressed or highlighted.
        OperatePanelRandomly();
        for (const Selectable* widget : canvas.Object().GetComponentsInChildren<Selectable>(true)) {
            ASSERT_NE(widget->CurrentState(), Selectable::State::Pressed) << round;
            ASSERT_NE(widget->CurrentState(), Selectable::State::Highlighted) << round;
        }
        for (const ScrollRect* view : canvas.Object().GetComponentsInChildren<ScrollRect>(true))
            ASSERT_FALSE(view->IsDragging()) << round;
        while (canvas.GetTransform().ChildCount() > 0) canvas.GetTransform().Children()[0]->Object().DestroyImmediate();
        ASSERT_FALSE(Keyboard::TextReceiver()) << round;
        // These errors are expected: some changes remove the list of the drop-down, or would make an object its own
        // descendant.
        for (const std::string& error : TakeErrors())
            ASSERT_THAT(error, ::testing::ContainsRegex("needs a .*list|become a child of")) << round;
    }
    EXPECT_GT(heard, 200 * 15) << "should change something more than 15 times per round on average";
}

}  // namespace Quillory
