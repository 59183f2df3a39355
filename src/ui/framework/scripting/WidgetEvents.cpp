#include "ui/framework/scripting/WidgetEvents.h"

#include "core/lua/binding/ScriptExport.h"
#include "core/util/SceneObjects.h"
#include "engine/ui/widgets/Button.h"
#include "engine/ui/widgets/Dropdown.h"
#include "engine/ui/widgets/InputField.h"
#include "engine/ui/widgets/Slider.h"
#include "ui/framework/listeners/SingleTouchScrollRect.h"

namespace Quillory {

namespace {

/// Calls a script function. If it fails, logs the error with the widget's path, which includes the window's name.
template <class... Arguments>
void CallFromWidget(const Component& widget, const ScriptFunction& func, const Arguments&... arguments) {
    // Get the path before the call: the function may destroy the widget.
    const std::string path = Util::GetFullPath(&widget);
    try {
        func(arguments...);
    } catch (const std::exception& error) {
        Debug::LogError("{0}: {1}", path, error.what());
    }
}

/// Adds a listener that calls a script function with the arguments `first`, followed by the event's value.
template <class Value, class... First>
ListenerHandle AddScriptListener(Component& widget, UIEvent<Value>& event, const ScriptFunction& func,
                                 const First&... first) {
    return event.AddListener(
        {&widget, [&widget, func, first...](Value value) { CallFromWidget(widget, func, first..., value); }});
}

void AddScriptListenerWithTable(InputField& field, UIEvent<const std::string&>& event, const ScriptFunction& func) {
    event.AddListener(
        {&field, [&field, func](const std::string& text) { CallFromWidget(field, func, std::vector{text}); }});
}

}  // namespace

ListenerHandle AddButtonClickEvent(Button& button, const ScriptFunction& func) {
    return button.onClick.AddListener({&button, [&button, func] { CallFromWidget(button, func, button.Object()); }});
}

ListenerHandle AddOnSliderValueChange(Slider& slider, const ScriptFunction& func) {
    return AddScriptListener(slider, slider.onValueChanged, func);
}

ListenerHandle AddScrollRectChange(ScrollRect& view, const ScriptFunction& func) {
    return view.onValueChanged.AddListener(
        {&view, [&view, func](Vector2 at) { CallFromWidget(view, func, at.x, at.y); }});
}

ListenerHandle AddDropDownValueChange(const ScriptValue& self, Dropdown& dropdown, const ScriptFunction& luaFunc) {
    return AddScriptListener(dropdown, dropdown.onValueChanged, luaFunc, self);
}

ListenerHandle UIDrapDownAddEvent(Dropdown* dropdown, const ScriptFunction& luaFunc) {
    return dropdown ? AddScriptListener(*dropdown, dropdown->onValueChanged, luaFunc) : ListenerHandle();
}

void AddInputFieldValueChangedEvent(InputField& field, const ScriptFunction& func) {
    AddScriptListenerWithTable(field, field.onValueChanged, func);
}

void AddInputFieldEndEditEvent(InputField& field, const ScriptFunction& func) {
    AddScriptListenerWithTable(field, field.onEndEdit, func);
}

void AddTMProInputFieldValueChangedEvent(InputField& field, const ScriptFunction& func) {
    AddScriptListener(field, field.onValueChanged, func);
}

void AddTMProInputFieldEndEditEvent(InputField& field, const ScriptFunction& func) {
    AddScriptListener(field, field.onEndEdit, func);
}

void InputFieldOnValueChanged(InputField& field, const ScriptFunction& luaFunc, const ScriptValue& self) {
    if (!luaFunc) return;
    field.onValueChanged.RemoveAllListeners();
    AddScriptListener(field, field.onValueChanged, luaFunc, self);
}

void AddToggleEvent(Toggle& toggle, const ScriptFunction& func, const ScriptValue& self) {
    if (!func) return;
    toggle.onValueChanged.RemoveAllListeners();
    UIToggleAddEvent(toggle, func, self);
}

void UIToggleAddEvent(Toggle& toggle, const ScriptFunction& luaFunc, const ScriptValue& self) {
    AddScriptListener(toggle, toggle.onValueChanged, luaFunc, self);
}

void UISliderAddEvent(Slider& slider, const ScriptFunction& luaFunc, const ScriptValue& self) {
    AddScriptListener(slider, slider.onValueChanged, luaFunc, self);
}

void UIScrollBarAddEvent(Scrollbar& bar, const ScriptFunction& luaFunc, const ScriptValue& self) {
    AddScriptListener(bar, bar.onValueChanged, luaFunc, self);
}

void RemoveButtonClickEvent(Button& button, ListenerHandle listener) {
    button.onClick.RemoveListener(listener);
}

void RemoveSliderValueChange(Slider& slider, ListenerHandle listener) {
    slider.onValueChanged.RemoveListener(listener);
}

void RemoveScrollRectChange(ScrollRect& view, ListenerHandle listener) {
    view.onValueChanged.RemoveListener(listener);
}

void RemoveTMProInputFieldEndEditEvent(InputField& field, ListenerHandle listener) {
    field.onEndEdit.RemoveListener(listener);
}

void RemoveAllDropDownValueChange(Dropdown& dropdown) {
    dropdown.onValueChanged.RemoveAllListeners();
}

void UIDrapDownRemoveEvent(Dropdown& dropdown, ListenerHandle listener) {
    dropdown.onValueChanged.RemoveListener(listener);
}

void SetSoliderValue(Slider* slider, float value) {
    if (slider) slider->SetValue(value);
}

void SetVerticalNormalizedPosition(ScrollRect* view, float value) {
    if (view) view->SetNormalizedPosition(Axis::Vertical, value);
}

bool GetScrollOnDrag(const SingleTouchScrollRect* view) {
    return view && view->isOnDrag;
}

SCRIPT_TABLE(Util) {
    exports.Function<&AddButtonClickEvent>();
    exports.Function<&AddOnSliderValueChange>();
    exports.Function<&AddScrollRectChange>();
    exports.Function<&AddDropDownValueChange>();
    exports.Function<&AddInputFieldValueChangedEvent>();
    exports.Function<&AddInputFieldEndEditEvent>();
    exports.Function<&AddTMProInputFieldValueChangedEvent>();
    exports.Function<&AddTMProInputFieldEndEditEvent>();
    exports.Function<&InputFieldOnValueChanged>();
    exports.Function<&RemoveButtonClickEvent>();
    exports.Function<&RemoveSliderValueChange>();
    exports.Function<&RemoveScrollRectChange>();
    exports.Function<&RemoveTMProInputFieldEndEditEvent>();
    exports.Function<&RemoveAllDropDownValueChange>();
    exports.Function<&SetSoliderValue>();
    exports.Function<&SetVerticalNormalizedPosition>();
    exports.Function<&GetScrollOnDrag>();
}

}  // namespace Quillory
