#pragma once

#include "core/events/Event.h"

namespace Quillory {

/// The parameters of an event; empty ones for an event without.
inline const EvtParam& ParamOf(const Event& event) {
    static const EvtParam none;
    return event.evtParam ? *event.evtParam : none;
}

/// A handler of events from a method that takes their parameters, or nothing: `Listen(id, Told<&Bar::OnHp>(this))`.
template <auto Method, class Owner>
EventDelegate Told(Owner* owner) {
    return {owner, [owner]([[maybe_unused]] const Event& event) {
                if constexpr (std::is_invocable_v<decltype(Method), Owner*>) (owner->*Method)();
                else (owner->*Method)(ParamOf(event));
            }};
}

/// A handler of presses from a method that does not ask what was pressed.
template <auto Method, class Owner>
OwnedDelegate<void(SceneObject&)> Pressed(Owner* owner) {
    return {owner, [owner](SceneObject&) { (owner->*Method)(); }};
}

}  // namespace Quillory
