#pragma once

#include "core/lua/binding/ScriptExport.h"
#include "engine/ui/UIEvent.h"

namespace Quillory {

/// Exports a widget's event as a property. Setting it to a function replaces all listeners, and setting it to nil
/// removes them. Reading it returns the first listener.
template <class... Arguments>
inline constexpr ScriptAccessor kScriptAccessor<UIEvent<Arguments...>>{
    [](ScriptStack stack, const ScriptObject&, void* address) {
        using Event = UIEvent<Arguments...>;
        ScriptType<typename Event::Listener>::Push(stack, static_cast<Event*>(address)->FirstListener());
    },
    [](ScriptStack stack, void* address) {
        using Event = UIEvent<Arguments...>;
        const auto listener = ScriptType<typename Event::Listener>::Read(stack, -1);
        auto& event = *static_cast<Event*>(address);
        listener ? void(event.SetListener(listener)) : event.RemoveAllListeners();
    }};

}  // namespace Quillory
