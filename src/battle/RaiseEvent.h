#pragma once

#include "core/events/EventManager.h"
#include "core/managers/Manager.h"

namespace Quillory {

/// Dispatches an event on the game's bus: `RaiseEvent(Quillory_X, [&](EvtParam& param) { param.iParam = id; })`.
/// Nothing happens before the bus is there.
template <class Fill>
void RaiseEvent(int32_t evtName, Fill&& fill) {
    auto* events = Manager::Get<EventManager>();
    if (!events) return;
    EvtParam* param = EventManager::GetEventParam();
    fill(*param);
    events->Dispatch(evtName, param);
}

}  // namespace Quillory
