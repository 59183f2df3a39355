#include "ui/framework/scripting/WidgetEvents.h"

#include "engine/ui/widgets/Dropdown.h"
#include "engine/ui/widgets/InputField.h"
#include "engine/ui/widgets/Scrollbar.h"
#include "engine/ui/widgets/Slider.h"
#include "ui/framework/testing/WindowTest.h"

namespace Quillory {

using ::testing::ElementsAre;
using ::testing::IsEmpty;

class WidgetEventsTest : public WindowTest {
protected:
    /// Opens a window with a button. In scripts, it is `button`, and the listener `Click` notes whether it was called
    /// with the button's object.
    void OpenButton() {
        Open(R"({"name": "Ok", "Image": {}, "Button": {}})");
        Eval(R"(button = Get("Ok", "Button")
            local known = {[button.gameObject] = "ok"}
            function Click(object) Note(known[object], object:GetComponent("Button").interactable) end)");
    }
    ScriptFunction NoteFunction() { return lua->GetLuaFunc("Note"); }
};

TEST_F(WidgetEventsTest, ClickPassesButtonsOwnObject) {
    OpenButton();
    Eval("first = Util.AddButtonClickEvent(button, Click) Util.AddButtonClickEvent(button, Click)");
    EXPECT_TRUE(ui.Tap("W/Ok"));
    EXPECT_THAT(TakeNotes(), ElementsAre("ok,true", "ok,true"))
        << "should call the listener twice, because it was added twice";

    Eval("Util.RemoveButtonClickEvent(button, first) Util.RemoveButtonClickEvent(button, first)");
    EXPECT_TRUE(ui.Tap("W/Ok"));
    EXPECT_THAT(TakeNotes(), ElementsAre("ok,true")) << "the second attempt to remove it should do nothing";
}

TEST_F(WidgetEventsTest, ClickListenerMayDestroyButton) {
    OpenButton();
    Eval("Util.AddButtonClickEvent(button, function(object) Util.DestroyImmediate(object) error('late') end)");
    Eval("Util.AddButtonClickEvent(button, Click)");
    EXPECT_TRUE(ui.Tap("W/Ok"));
    EXPECT_THAT(TakeNotes(), IsEmpty()) << "the next listener should not be called";
    EXPECT_THAT(TakeErrors(), ElementsAre(::testing::HasSubstr("W/Ok")));
    EXPECT_EQ(Eval("return (pcall(Util.AddButtonClickEvent, button, Click))"), "false")
        << "should throw an error, because the button was destroyed";
}

TEST_F(WidgetEventsTest, SliderPassesItsValue) {
    Open(R"({"name": "Slider", "Image": {}, "Slider": {"max": 10, "wholeNumbers": true}})");
    Eval("slider = Get('Slider', 'Slider') listener = Util.AddOnSliderValueChange(slider, Note)");
    EXPECT_TRUE(ui.Tap("W/Slider"));
    EXPECT_THAT(TakeNotes(), ElementsAre("5")) << "should move to its middle";
    Eval("Util.SetSoliderValue(slider, 5) Util.SetSoliderValue(slider, 6)");
    EXPECT_THAT(TakeNotes(), ElementsAre("6")) << "the slider was already at 5";

    Eval("Util.RemoveSliderValueChange(slider, listener) Util.SetSoliderValue(slider, 7)");
    EXPECT_THAT(TakeNotes(), IsEmpty());
}

TEST_F(WidgetEventsTest, DropDownPassesGivenObjectAndIndex) {
    Open(
        R"({"name": "Menu", "Image": {}, "Dropdown": {"options": ["a", "b"], "list": "Menu/List", "item": "Menu/List/Item"},
             "children": [{"name": "List", "rect": {"at": [0, -200]}, "ColumnLayout": {}, "children": [{"name": "Item", "Toggle": {}, "Text": {}}]}]})");
    Eval("menu = Get('Menu', 'Dropdown') Util.AddDropDownValueChange('self', menu, Note)");
    EXPECT_TRUE(ui.Tap("W/Menu"));
    EXPECT_TRUE(ui.Tap("W/Menu/List/Item 1"));
    EXPECT_THAT(TakeNotes(), ElementsAre("self,1"));

    Eval("Util.RemoveAllDropDownValueChange(menu) menu.value = 0");
    EXPECT_THAT(TakeNotes(), IsEmpty());
}

TEST_F(WidgetEventsTest, InputFieldPassesItsText) {
    Open(R"({"name": "Field", "rect": {"at": [0, 200]}, "Text": {}, "InputField": {"textComponent": "Field"}},
            {"name": "Slider", "Image": {}, "Slider": {}})");
    // Two of the functions pass a list with the text, the other two ("TMPro") only the text.
    Eval(R"(field = Get("Field", "InputField")
        Util.AddInputFieldValueChangedEvent(field, function(list) Note("changed", list[1]) end)
        Util.AddInputFieldEndEditEvent(field, function(list) Note("ended", list[1]) end)
        Util.AddTMProInputFieldValueChangedEvent(field, Note)
        Util.AddTMProInputFieldEndEditEvent(field, Note)
        Util.AddOnSliderValueChange(Get("Slider", "Slider"), function() Note("slider") end))");
    EXPECT_TRUE(ui.Type("W/Field", "x"));
    EXPECT_THAT(TakeNotes(), ElementsAre("changed,x", "x"));
    EXPECT_TRUE(ui.Tap("W/Slider"));
    EXPECT_THAT(TakeNotes(), ElementsAre("ended,x", "x", "slider")) << "should end the edit before the slider moves";

    Eval(
        "Util.InputFieldOnValueChanged(field, Note, 1) Util.InputFieldOnValueChanged(field, Note, 2) field.text = 'y'");
    EXPECT_THAT(TakeNotes(), ElementsAre("2,y")) << "the second listener should have replaced all others";
}

TEST_F(WidgetEventsTest, ScrollRectPassesItsPosition) {
    Open(R"({"name": "View", "TouchCatcher": {}, "SingleTouchScrollRect": {"inertia": false},
             "children": [{"name": "Rows", "rect": {"size": [100, 500]}}]})");
    Eval(R"(view = Get("View", "ScrollRect")
        listener = Util.AddScrollRectChange(view, function(x, y) Note(type(x), y) end)
        Util.SetVerticalNormalizedPosition(view, 0.75))");
    RunFrames(1);
    EXPECT_THAT(TakeNotes(), ElementsAre("number,0.75"));

    Eval("Util.RemoveScrollRectChange(view, listener)");
    EXPECT_TRUE(ui.Press("W/View"));
    ui.Move({0, 40}, /*frames=*/2);
    EXPECT_THAT(TakeNotes(), IsEmpty());
    EXPECT_EQ(Eval("return Util.GetScrollOnDrag(view)"), "true");
    EXPECT_EQ(Eval("return Util.GetScrollOnDrag(nil)"), "false");
}

// The last argument of these functions is `self`, which the listener receives first.
TEST_F(WidgetEventsTest, NativeFunctionsPassSelfFirst) {
    Open(R"({"name": "Slider", "Slider": {}}, {"name": "Bar", "Scrollbar": {}})");
    UISliderAddEvent(At<Slider>("W/Slider"), NoteFunction(), "slider");
    At<Slider>("W/Slider").SetValue(0.5f);
    EXPECT_THAT(TakeNotes(), ElementsAre("slider,0.5"));
    UIScrollBarAddEvent(At<Scrollbar>("W/Bar"), NoteFunction(), "bar");
    At<Scrollbar>("W/Bar").SetValue(0.25f);
    EXPECT_THAT(TakeNotes(), ElementsAre("bar,0.25"));
}

TEST_F(WidgetEventsTest, NewToggleListenerReplacesOldOne) {
    Open(R"({"name": "Toggle", "Toggle": {}})");
    auto& toggle = At<Toggle>("W/Toggle");
    UIToggleAddEvent(toggle, NoteFunction(), "first");
    AddToggleEvent(toggle, NoteFunction(), "second");
    AddToggleEvent(toggle, nullptr, "null");
    toggle.SetIsOn(true);
    EXPECT_THAT(TakeNotes(), ElementsAre("second,true")) << "the null function should change nothing";

    // After the end of the scripts, the listener must do nothing.
    lua->Terminate();
    toggle.SetIsOn(false);
}

TEST_F(WidgetEventsTest, NativeDropDownListenerCanBeRemoved) {
    Open(R"({"name": "Menu", "Dropdown": {"options": ["a", "b"]}})");
    auto& menu = At<Dropdown>("W/Menu");
    UIDrapDownAddEvent(&menu, NoteFunction());
    const auto second = UIDrapDownAddEvent(&menu, NoteFunction());
    UIDrapDownRemoveEvent(menu, second);
    menu.SetValue(1);
    EXPECT_THAT(TakeNotes(), ElementsAre("1"));
}

}  // namespace Quillory
