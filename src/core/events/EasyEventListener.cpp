#include "core/events/EasyEventListener.h"

namespace Quillory {

void EasyEventListener::AddListen(int32_t evtName, const EventDelegate& cb, const Tracked* refObj) {
    if (!cb || IsExist(evtName, cb, refObj)) return;
    StableList<EventItem>& list = _dic[evtName];
    // Remove one expired handler for each handler added. `HandleEvent` also removes them, but if this event is never
    // dispatched, they would pile up.
    list.RemoveFirst([](const EventItem& item) { return item.IsExpired(); });
    list.Add({cb, refObj ? refObj->GetLifeHandle() : LifeHandle()});
}

bool EasyEventListener::IsExist(int32_t evtName, const EventDelegate& cb, const Tracked* refObj) {
    const auto list = _dic.find(evtName);
    const EventItem item{cb, refObj ? refObj->GetLifeHandle() : LifeHandle()};
    return list != _dic.end() && !item.IsExpired() && list->second.Contains(item);
}

void EasyEventListener::RemoveListen(int32_t evtName, const EventDelegate& cb) {
    const auto list = _dic.find(evtName);
    if (list == _dic.end() || !cb.Alive()) return;
    list->second.RemoveFirst([&](const EventItem& item) { return item.cb == cb; });
}

void EasyEventListener::RemoveListen(int32_t evtName) {
    // Clear the list but don't erase it: `HandleEvent` may be iterating over it.
    if (const auto list = _dic.find(evtName); list != _dic.end()) list->second.Clear();
}

void EasyEventListener::RemoveAll() {
    for (auto& [evtName, list] : _dic) list.Clear();
}

// Called by the event manager for each event. Handlers that are added in the meantime are called, too.
void EasyEventListener::HandleEvent(const Event& evt) {
    const auto found = _dic.find(evt.evtName);
    if (found == _dic.end()) return;
    StableList<EventItem>& list = found->second;
    list.ForEachIncludingNew([&](const EventItem& item) {
        if (item.IsExpired()) {
            list.Remove(item);
        } else {
            // `IsExpired` has checked that the handler's target still exists.
            item.cb.CallUnchecked(evt);
        }
    });
}

}  // namespace Quillory
