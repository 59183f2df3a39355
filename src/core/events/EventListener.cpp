#include "core/events/EventListener.h"

namespace Quillory {

void EventListener::AddListen(int32_t evtName, const Handler& cb) {
    auto& list = _dic[evtName];
    if (cb && !list.Contains(cb)) list.Add(cb);
}

void EventListener::RemoveListen(int32_t evtName, const Handler& cb) {
    if (const auto list = _dic.find(evtName); list != _dic.end()) list->second.Remove(cb);
}

void EventListener::RemoveListen(int32_t evtName) {
    if (const auto list = _dic.find(evtName); list != _dic.end()) list->second.Clear();
}

void EventListener::RemoveAll() {
    for (auto& [evtName, list] : _dic) list.Clear();
}

void EventListener::HandleEvent(const Event& evt) {
    const auto list = _dic.find(evt.evtName);
    if (list == _dic.end()) return;
    list->second.ForEachIncludingNew([&](const Handler& cb) { cb(evt); });
}

}  // namespace Quillory
