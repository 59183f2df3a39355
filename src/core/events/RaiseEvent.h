#pragma once

#include "core/events/EventManager.h"
#include "core/events/EventRecord.h"
#include "core/events/MassEventManager.h"
#include "core/managers/Manager.h"

namespace Quillory {

/// Dispatches an event without parameters on the game's event bus. Does nothing if the bus doesn't exist yet. Some
/// listeners ignore events without a parameter object: for them, use `RaiseEvent(Quillory_X, kDefaultParam)`.
inline void RaiseEvent(int32_t evtName) {
    if (auto* events = Manager::Get<EventManager>()) events->Dispatch(evtName);
}

/// Dispatches an event with parameters: `RaiseEvent(Quillory_X, [&](EvtParam& param) { param.iParam = id; })`.
template <std::invocable<EvtParam&> Fill>
void RaiseEvent(int32_t evtName, Fill&& fill) {
    auto* events = Manager::Get<EventManager>();
    if (!events) return;
    std::unique_ptr<EvtParam, bool (*)(EvtParam*)> param(EventManager::GetEventParam(), &EventManager::PushEventParam);
    fill(*param);
    events->Dispatch(evtName, param.release());
}

/// Dispatches the event `evtName` with the parameters in `event`, a struct that was declared for another event.
template <EventRecord Record>
void RaiseEvent(int32_t evtName, const Record& event) {
    RaiseEvent(evtName, [&](EvtParam& param) { WriteEvent(event, param); });
}

/// For events that need a parameter object, but no values in it.
inline constexpr auto kDefaultParam = [](EvtParam&) {};

/// Dispatches an event whose parameters are declared as a struct: `RaiseEvent(ScoreChangeEvent{...})`. See
/// `EventRecord`.
template <EventRecord Record>
void RaiseEvent(const Record& event) {
    RaiseEvent(Record::kEvent, event);
}

/// Publishes an event on the `MassEventManager`. The event returns to its pool even if a handler throws.
template <std::invocable<EvtParam&> Fill>
void PublishEvent(EventDefine eventType, Fill&& fill) {
    auto& bus = MassEventManager::GetInstance();
    const auto giveBack = [&bus](Event* lent) { bus.PushEvent(lent); };
    const std::unique_ptr<Event, decltype(giveBack)> event(bus.GetEvent(eventType), giveBack);
    fill(*event->evtParam);
    bus.Publish(eventType, *event);
}

template <EventRecord Record>
void PublishEvent(EventDefine eventType, const Record& event) {
    PublishEvent(eventType, [&](EvtParam& param) { WriteEvent(event, param); });
}

template <EventRecord Record>
void PublishEvent(const Record& event) {
    PublishEvent(Record::kEvent, event);
}

}  // namespace Quillory
