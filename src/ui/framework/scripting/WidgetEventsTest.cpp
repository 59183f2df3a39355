#include "ui/framework/scripting/WidgetEvents.h"

#include "engine/ui/widgets/Dropdown.h"
#include "engine/ui/widgets/InputField.h"
#include "engine/ui/widgets/Scrollbar.h"
#include "engine/ui/widgets/Slider.h"
#include "ui/framework/testing/WindowTest.h"

namespace Quillory {

using WidgetEventsTest = WindowTest;

TEST_F(WidgetEventsTest, ClickPassesButtonsOwnObject) {
    Open(R"({"name": "Ok", "Image": {}, "Button": {}})");
    Eval(R"(button = Get("Ok", "Button")
        local known = {[button.gameObject] = "ok"}
        function Click(object) Note(known[object], object:GetComponent("Button").interactable) end
        first = Util.AddButtonClickEvent(button, Click)
        Util.AddButtonClickEvent(button, Click))");
    EXPECT_TRUE(ui.Tap("W/Ok"));
    EXPECT_EQ(Notes(), "ok,true;ok,true");
    Eval("Util.RemoveButtonClickEvent(button, first) Util.RemoveButtonClickEvent(button, first)");
    Eval("Util.AddButtonClickEvent(button, function(object) Util.DestroyImmediate(object) error('late') end)");
    Eval("Util.AddButtonClickEvent(button, Click)");
    EXPECT_TRUE(ui.Tap("W/Ok"));
    EXPECT_EQ(Notes(), "ok,true");
    EXPECT_THAT(TakeErrors(), ::testing::ElementsAre(::testing::HasSubstr("W/Ok")));
    EXPECT_EQ(Eval("return (pcall(Util.AddButtonClickEvent, button, Click)), Util.GetScrollOnDrag(nil)"),
              "false false");
}

TEST_F(WidgetEventsTest, EachWidgetPassesItsValue) {
    Open(R"({"name": "Slider", "rect": {"at": [0, 400]}, "Image": {}, "Slider": {"max": 10, "wholeNumbers": true}},
        {"name": "Field", "rect": {"at": [0, 200]}, "Text": {}, "InputField": {"textComponent": "Field"}},
        {"name": "View", "TouchCatcher": {}, "SingleTouchScrollRect": {"inertia": false}, "children": [{"name": "Rows", "rect": {"size": [100, 500]}}]},
        {"name": "Menu", "rect": {"at": [400, 0]}, "Image": {}, "Dropdown": {"options": ["a", "b"], "list": "Menu/List", "item": "Menu/List/Item"},
         "children": [{"name": "List", "rect": {"at": [0, -200]}, "ColumnLayout": {}, "children": [{"name": "Item", "Toggle": {}, "Text": {}}]}]})");
    Eval(R"(slider, field, view = Get("Slider", "Slider"), Get("Field", "InputField"), Get("View", "ScrollRect")
        slides = Util.AddOnSliderValueChange(slider, Note)
        Util.AddDropDownValueChange("self", Get("Menu", "Dropdown"), Note)
        Util.AddInputFieldValueChangedEvent(field, function(list) Note("changed", list[1]) end)
        Util.AddInputFieldEndEditEvent(field, function(list) Note("ended", list[1]) end)
        Util.AddTMProInputFieldValueChangedEvent(field, Note)
        Util.AddTMProInputFieldEndEditEvent(field, Note))");
    EXPECT_TRUE(ui.Type("W/Field", "x"));
    EXPECT_TRUE(ui.Tap("W/Slider"));
    EXPECT_TRUE(ui.Tap("W/Menu"));
    EXPECT_TRUE(ui.Tap("W/Menu/List/Item 1"));
    EXPECT_EQ(Notes(),
              "changed,x;x;"  // Both listeners of the text that was typed,
              "ended,x;x;"    // and both of the end of the edit.
              "5;"            // The slider's new value.
              "self,1");      // The first argument for the menu, and the selected option.

    Eval(R"(Util.SetSoliderValue(slider, 5) Util.SetSoliderValue(slider, 6)
        Util.RemoveSliderValueChange(slider, slides) Util.SetSoliderValue(slider, 7)
        Util.RemoveAllDropDownValueChange(Get("Menu", "Dropdown")) Get("Menu", "Dropdown").value = 0
        Util.InputFieldOnValueChanged(field, Note, 1) Util.InputFieldOnValueChanged(field, Note, 2) field.text = "y"
        scrolls = Util.AddScrollRectChange(view, function(x, y) Note(type(x), y) end)
        Util.SetVerticalNormalizedPosition(view, 0.75))");
    RunFrames(1);
    // The slider was already at 5, and has no listener for 7. The field's second listener replaced the first.
    EXPECT_EQ(Notes(), "6;2,y;number,0.75");
    Eval("Util.RemoveScrollRectChange(view, scrolls)");
    EXPECT_TRUE(ui.Press("W/View"));
    ui.Move({0, 40}, 2);
    EXPECT_EQ(Eval("return Util.GetScrollOnDrag(view)") + Notes(), "true");
}

TEST_F(WidgetEventsTest, NativeFunctionsPassSelfFirst) {
    Open(R"({"name": "A", "Toggle": {}}, {"name": "B", "Slider": {}}, {"name": "C", "Scrollbar": {}},
            {"name": "D", "Dropdown": {"options": ["a", "b"]}})");
    const ScriptFunction note = lua->GetLuaFunc("Note");
    UIToggleAddEvent(At<Toggle>("W/A"), note, 1);
    AddToggleEvent(At<Toggle>("W/A"), note, 2);
    AddToggleEvent(At<Toggle>("W/A"), nullptr, 3);
    UISliderAddEvent(At<Slider>("W/B"), note, 4);
    UIScrollBarAddEvent(At<Scrollbar>("W/C"), note, 5);
    UIDrapDownAddEvent(&At<Dropdown>("W/D"), note);
    UIDrapDownRemoveEvent(At<Dropdown>("W/D"), UIDrapDownAddEvent(&At<Dropdown>("W/D"), note));
    At<Toggle>("W/A").SetIsOn(true);
    At<Slider>("W/B").SetValue(0.5f);
    At<Scrollbar>("W/C").SetValue(0.25f);
    At<Dropdown>("W/D").SetValue(1);
    EXPECT_EQ(Notes(),
              "2,true;"  // The toggle's second listener replaced the first. The null function changed nothing.
              "4,0.5;"   // Slider
              "5,0.25;"  // Scroll bar
              "1");      // Dropdown, whose functions have no argument for `self`
    lua->Terminate();
    At<Toggle>("W/A").SetIsOn(false);
}

}  // namespace Quillory
