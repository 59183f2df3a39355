#include "ui/framework/scripting/WidgetEvents.h"

#include "engine/ui/widgets/Dropdown.h"
#include "engine/ui/widgets/InputField.h"
#include "engine/ui/widgets/Scrollbar.h"
#include "engine/ui/widgets/Slider.h"
#include "ui/framework/testing/WindowTest.h"

namespace Quillory {

using ::testing::ElementsAre;
using ::testing::IsEmpty;

using WidgetEventsTest = WindowTest;

TEST_F(WidgetEventsTest, ClickPassesButtonsOwnObject) {
    Open(R"({"name": "Ok", "Image": {}, "Button": {}})");
    Eval(R"(button = Get("Ok", "Button")
        local known = {[button.gameObject] = "ok"}
        function Click(object) Note(known[object], object:GetComponent("Button").interactable) end
        first = Util.AddButtonClickEvent(button, Click)
        Util.AddButtonClickEvent(button, Click))");
    EXPECT_TRUE(ui.Tap("W/Ok"));
    EXPECT_THAT(TakeNotes(), ElementsAre("ok,true", "ok,true"))
        << "should call the listener twice, because it was added twice";

    // Remove the first listener; the second attempt does nothing. The next listener destroys the button, so that the
    // last one isn't called.
    Eval("Util.RemoveButtonClickEvent(button, first) Util.RemoveButtonClickEvent(button, first)");
    Eval("Util.AddButtonClickEvent(button, function(object) Util.DestroyImmediate(object) error('late') end)");
    Eval("Util.AddButtonClickEvent(button, Click)");
    EXPECT_TRUE(ui.Tap("W/Ok"));
    EXPECT_THAT(TakeNotes(), ElementsAre("ok,true"));
    EXPECT_THAT(TakeErrors(), ElementsAre(::testing::HasSubstr("W/Ok")));
    EXPECT_EQ(Eval("return (pcall(Util.AddButtonClickEvent, button, Click))"), "false")
        << "should throw an error, because the button was destroyed";
    EXPECT_EQ(Eval("return Util.GetScrollOnDrag(nil)"), "false");
}

TEST_F(WidgetEventsTest, EachWidgetPassesItsValue) {
    Open(R"({"name": "Slider", "rect": {"at": [0, 400]}, "Image": {}, "Slider": {"max": 10, "wholeNumbers": true}},
        {"name": "Field", "rect": {"at": [0, 200]}, "Text": {}, "InputField": {"textComponent": "Field"}},
        {"name": "View", "TouchCatcher": {}, "SingleTouchScrollRect": {"inertia": false}, "children": [{"name": "Rows", "rect": {"size": [100, 500]}}]},
        {"name": "Menu", "rect": {"at": [400, 0]}, "Image": {}, "Dropdown": {"options": ["a", "b"], "list": "Menu/List", "item": "Menu/List/Item"},
         "children": [{"name": "List", "rect": {"at": [0, -200]}, "ColumnLayout": {}, "children": [{"name": "Item", "Toggle": {}, "Text": {}}]}]})");
    // Listeners receive the new value. A drop-down first passes the given object, here "self". Two of the functions for
    // input fields pass a list with the text, the other two ("TMPro") only the text.
    Eval(R"(slider, field, view = Get("Slider", "Slider"), Get("Field", "InputField"), Get("View", "ScrollRect")
        menu = Get("Menu", "Dropdown")
        sliderListener = Util.AddOnSliderValueChange(slider, Note)
        Util.AddDropDownValueChange("self", menu, Note)
        Util.AddInputFieldValueChangedEvent(field, function(list) Note("changed", list[1]) end)
        Util.AddInputFieldEndEditEvent(field, function(list) Note("ended", list[1]) end)
        Util.AddTMProInputFieldValueChangedEvent(field, Note)
        Util.AddTMProInputFieldEndEditEvent(field, Note))");
    EXPECT_TRUE(ui.Type("W/Field", "x"));
    EXPECT_THAT(TakeNotes(), ElementsAre("changed,x", "x"));
    EXPECT_TRUE(ui.Tap("W/Slider"));
    EXPECT_THAT(TakeNotes(), ElementsAre("ended,x", "x", "5"))
        << "should end the edit, and move the slider to its middle";
    EXPECT_TRUE(ui.Tap("W/Menu"));
    EXPECT_TRUE(ui.Tap("W/Menu/List/Item 1"));
    EXPECT_THAT(TakeNotes(), ElementsAre("self,1"));

    // Change the values by scripts.
    Eval("Util.SetSoliderValue(slider, 5) Util.SetSoliderValue(slider, 6)");
    EXPECT_THAT(TakeNotes(), ElementsAre("6")) << "the slider was already at 5";
    Eval(
        "Util.InputFieldOnValueChanged(field, Note, 1) Util.InputFieldOnValueChanged(field, Note, 2) field.text = 'y'");
    EXPECT_THAT(TakeNotes(), ElementsAre("2,y")) << "the second listener should have replaced all others";
    Eval(R"(viewListener = Util.AddScrollRectChange(view, function(x, y) Note(type(x), y) end)
        Util.SetVerticalNormalizedPosition(view, 0.75))");
    RunFrames(1);
    EXPECT_THAT(TakeNotes(), ElementsAre("number,0.75"));

    // Remove the listeners.
    Eval("Util.RemoveSliderValueChange(slider, sliderListener) Util.SetSoliderValue(slider, 7)");
    Eval("Util.RemoveAllDropDownValueChange(menu) menu.value = 0");
    Eval("Util.RemoveScrollRectChange(view, viewListener)");
    EXPECT_TRUE(ui.Press("W/View"));
    ui.Move({0, 40}, /*frames=*/2);
    EXPECT_EQ(Eval("return Util.GetScrollOnDrag(view)"), "true");
    EXPECT_THAT(TakeNotes(), IsEmpty());
}

TEST_F(WidgetEventsTest, NativeFunctionsPassSelfFirst) {
    Open(R"({"name": "A", "Toggle": {}}, {"name": "B", "Slider": {}}, {"name": "C", "Scrollbar": {}},
            {"name": "D", "Dropdown": {"options": ["a", "b"]}})");
    auto& toggle = At<Toggle>("W/A");
    auto& slider = At<Slider>("W/B");
    auto& bar = At<Scrollbar>("W/C");
    auto& menu = At<Dropdown>("W/D");
    const ScriptFunction note = lua->GetLuaFunc("Note");

    // The last argument of these functions is `self`. For the toggle, the second listener replaces the first, and the
    // null function changes nothing.
    UIToggleAddEvent(toggle, note, "first");
    AddToggleEvent(toggle, note, "toggle");
    AddToggleEvent(toggle, nullptr, "null");
    toggle.SetIsOn(true);
    EXPECT_THAT(TakeNotes(), ElementsAre("toggle,true"));
    UISliderAddEvent(slider, note, "slider");
    slider.SetValue(0.5f);
    EXPECT_THAT(TakeNotes(), ElementsAre("slider,0.5"));
    UIScrollBarAddEvent(bar, note, "bar");
    bar.SetValue(0.25f);
    EXPECT_THAT(TakeNotes(), ElementsAre("bar,0.25"));

    // The functions for drop-downs have no `self`. Add two listeners, and remove the second one.
    UIDrapDownAddEvent(&menu, note);
    UIDrapDownRemoveEvent(menu, UIDrapDownAddEvent(&menu, note));
    menu.SetValue(1);
    EXPECT_THAT(TakeNotes(), ElementsAre("1"));

    // After the end of the scripts, listeners must do nothing.
    lua->Terminate();
    toggle.SetIsOn(false);
}

}  // namespace Quillory
