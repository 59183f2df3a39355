#include "core/events/EventManager.h"

#include <cassert>

#include "engine/base/Runtime.h"
#include "engine/base/Thread.h"

namespace Quillory {

namespace {

struct EventPools {
    MassObjectPool<EvtParam> params;
    MassObjectPool<Event> events;
};

/// Returns a dispatched event and its parameters to the pools, even if a handler throws.
struct DispatchedEvent {
    ~DispatchedEvent() {
        EventManager::PushEventParam(event->evtParam);
        EventManager::PushEvent(event);
    }
    Event* event;
};

}  // namespace

bool EventManager::Init() {
    _listener = std::make_shared<EasyEventListener>();
    AttachListener(_listener);
    return true;
}

void EventManager::Terminate() {
    if (_listener) _listener->RemoveAll();
    _listener = nullptr;
    Clear();
}

void EventManager::AddListen(int32_t evtName, const EventDelegate& cb, const Tracked* refObj) {
    assert(OnMainThread());
    if (_listener) _listener->AddListen(evtName, cb, refObj);
}

void EventManager::RemoveListen(int32_t evtName, const EventDelegate& cb) {
    if (_listener) _listener->RemoveListen(evtName, cb);
}

void EventManager::RemoveListen(int32_t evtName) {
    if (_listener) _listener->RemoveListen(evtName);
}

void EventManager::Dispatch(int32_t evtName, EvtParam* evtParam) {
    assert(OnMainThread());
    const DispatchedEvent dispatched{GetEvent()};
    dispatched.event->evtName = evtName;
    dispatched.event->evtParam = evtParam;
    Dispatch(*dispatched.event);
}

EvtParam* EventManager::GetEventParam() {
    return Runtime::State<EventPools>().params.Rent();
}

bool EventManager::PushEventParam(EvtParam* param) {
    return !param || Runtime::State<EventPools>().params.Return(param);
}

Event* EventManager::GetEvent() {
    return Runtime::State<EventPools>().events.Rent();
}

bool EventManager::PushEvent(Event* evt) {
    if (evt) Runtime::State<EventPools>().events.Return(evt);
    return true;
}

}  // namespace Quillory
