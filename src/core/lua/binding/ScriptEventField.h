#pragma once

#include "core/lua/binding/ScriptExport.h"
#include "engine/ui/UIEvent.h"

namespace Quillory {

/// The event of a widget as a field: the function that a script sets takes the place of all that code has added, and
/// nil removes them. It reads as the first of them.
template <class... Arguments>
inline constexpr ScriptPlace kScriptPlace<UIEvent<Arguments...>>{
    [](ScriptStack stack, const ScriptObject&, void* place) {
        using Event = UIEvent<Arguments...>;
        ScriptType<typename Event::Listener>::Push(stack, static_cast<Event*>(place)->FirstListener());
    },
    [](ScriptStack stack, void* place) {
        using Event = UIEvent<Arguments...>;
        const auto listener = ScriptType<typename Event::Listener>::Read(stack, -1);
        auto& event = *static_cast<Event*>(place);
        listener ? void(event.SetListener(listener)) : event.RemoveAllListeners();
    }};

}  // namespace Quillory
