#include "core/events/EventDispatcher.h"

#include "core/profiling/ProfilerSample.h"

namespace Quillory {

void EventDispatcher::AttachListener(std::shared_ptr<IEventListener> l) {
    const ProfilerSample sample("ED.CreateEvent");
    if (l && !IsExist(l)) _listeners.Add(std::move(l));
}

void EventDispatcher::DettachListener(const std::shared_ptr<IEventListener>& l) {
    const ProfilerSample sample("ED.RemoveEvent");
    _listeners.Remove(l);
}

void EventDispatcher::Dispatch(const Event& evt) {
    const ProfilerSample sample("ED.DispatchEvent");
    _listeners.ForEachIncludingNew([&](const std::shared_ptr<IEventListener>& l) { l->HandleEvent(evt); });
}

bool EventDispatcher::IsExist(const std::shared_ptr<IEventListener>& l) const {
    const ProfilerSample sample("ED.Exists");
    return _listeners.Contains(l);
}

void EventDispatcher::Clear() {
    _listeners.Clear();
}

}  // namespace Quillory
