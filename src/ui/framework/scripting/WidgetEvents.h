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

// Binds functions of the scripts to the events of widgets. Each call adds a listener, which ends with its widget;
// where a `self` is given, the function gets it first.

/// The function gets the button's object.
ListenerHandle AddButtonClickEvent(Button& button, const ScriptFunction& func);
ListenerHandle AddOnSliderValueChange(Slider& slider, const ScriptFunction& func);
/// The function gets x and y of the normalised position.
ListenerHandle AddScrollRectChange(ScrollRect& view, const ScriptFunction& func);
ListenerHandle AddDropDownValueChange(const ScriptValue& self, Dropdown& dropdown, const ScriptFunction& luaFunc);
ListenerHandle UIDrapDownAddEvent(Dropdown* dropdown, const ScriptFunction& luaFunc);
/// These two hand over a list that holds the text; the next two the text itself.
void AddInputFieldValueChangedEvent(InputField& field, const ScriptFunction& func);
void AddInputFieldEndEditEvent(InputField& field, const ScriptFunction& func);
void AddTMProInputFieldValueChangedEvent(InputField& field, const ScriptFunction& func);
void AddTMProInputFieldEndEditEvent(InputField& field, const ScriptFunction& func);
/// These two take the place of all that code has added.
void InputFieldOnValueChanged(InputField& field, const ScriptFunction& luaFunc, const ScriptValue& self);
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
