#pragma once

#include "core/lua/binding/ScriptValue.h"
#include "engine/ui/UIEvent.h"

namespace Quillory {

class Button;
class Dropdown;
class InputField;
class ScrollRect;
class Scrollbar;
class SingleTouchScrollRect;
class Slider;
class Toggle;

// Functions that add script functions as listeners to widget events. Each listener is removed when its widget is
// destroyed. If there is a `self` parameter, it becomes the script function's first argument.

/// `func` receives the button's object.
ListenerHandle AddButtonClickEvent(Button& button, const ScriptFunction& func);
ListenerHandle AddOnSliderValueChange(Slider& slider, const ScriptFunction& func);
/// `func` receives the x and y of the normalised scroll position.
ListenerHandle AddScrollRectChange(ScrollRect& view, const ScriptFunction& func);
ListenerHandle AddDropDownValueChange(const ScriptValue& self, Dropdown& dropdown, const ScriptFunction& luaFunc);
ListenerHandle UIDrapDownAddEvent(Dropdown* dropdown, const ScriptFunction& luaFunc);
/// `func` receives a table that contains the text.
void AddInputFieldValueChangedEvent(InputField& field, const ScriptFunction& func);
/// `func` receives a table that contains the text.
void AddInputFieldEndEditEvent(InputField& field, const ScriptFunction& func);
/// `func` receives the text as a string.
void AddTMProInputFieldValueChangedEvent(InputField& field, const ScriptFunction& func);
/// `func` receives the text as a string.
void AddTMProInputFieldEndEditEvent(InputField& field, const ScriptFunction& func);
/// Replaces all listeners that were added by code. Listeners from the widget's object template are kept.
void InputFieldOnValueChanged(InputField& field, const ScriptFunction& luaFunc, const ScriptValue& self);
/// Replaces all listeners that were added by code. Listeners from the widget's object template are kept.
void AddToggleEvent(Toggle& toggle, const ScriptFunction& func, const ScriptValue& self);
void UIToggleAddEvent(Toggle& toggle, const ScriptFunction& luaFunc, const ScriptValue& self);
void UISliderAddEvent(Slider& slider, const ScriptFunction& luaFunc, const ScriptValue& self);
void UIScrollBarAddEvent(Scrollbar& bar, const ScriptFunction& luaFunc, const ScriptValue& self);

void RemoveButtonClickEvent(Button& button, ListenerHandle listener);
void RemoveSliderValueChange(Slider& slider, ListenerHandle listener);
void RemoveScrollRectChange(ScrollRect& view, ListenerHandle listener);
void RemoveTMProInputFieldEndEditEvent(InputField& field, ListenerHandle listener);
void RemoveAllDropDownValueChange(Dropdown& dropdown);
void UIDrapDownRemoveEvent(Dropdown& dropdown, ListenerHandle listener);

void SetSoliderValue(Slider* slider, float value);
void SetVerticalNormalizedPosition(ScrollRect* view, float value);
bool GetScrollOnDrag(const SingleTouchScrollRect* view);

}  // namespace Quillory
