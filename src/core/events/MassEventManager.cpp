/*
 * Keeps a list of handlers for each of a few frequent battle events, and lends out pooled event
 * objects to publish to them. `InitObjectPool` must come first: without a list, `Subscribe` logs
 * an error and drops the handler, while `Publish` does nothing. A published event goes from
 * `GetEvent` through `Publish` to `PushEvent`. `Publish` doesn't give the event back, so that is
 * up to the caller.
 */
#include "core/events/MassEventManager.h"

#include <cassert>

#include "core/profiling/ProfilerSample.h"
#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"
#include "engine/base/Thread.h"

namespace Quillory {

MassEventManager& MassEventManager::GetInstance() {
    return Runtime::State<MassEventManager>();
}

void MassEventManager::InitObjectPool(int capacity, int) {
    _eventParamPool.Empty(capacity);
    _eventQueue.Empty(capacity);
    InitSubscribePool(Quillory_ECS_UI_PVE2DamageInfo, 512);
    InitSubscribePool(Quillory_ECS_UI_DamageInfo, 512);
    InitSubscribePool(Quillory_ECS_UI_DamageInfoIgnoreAI, 512);
    InitSubscribePool(Quillory_ECS_GamePlay_OnGameEntityDestroy, 128);
}

void MassEventManager::InitSubscribePool(EventDefine eventType, size_t expectedCount) {
    auto list = Find(eventType);
    // An existing list is reused. A second list for the same event would never be reached, because
    // `Find` returns the first match.
    if (!list) list = subscribersMemory.emplace_back(std::make_shared<Subscribers>());
    list->eventType = eventType;
    list->expectedCount = expectedCount;
    list->handlers.Clear();
    list->handlers.Reserve(expectedCount);
}

void MassEventManager::ClearPool() {
    for (const auto& list : subscribersMemory) {
        Debug::LogWarning("Event {0} , Active = {1}", Name(list->eventType), list->handlers.Count());
        // A running `Publish` can hold its own pointer to this list, so dropping the pointer in
        // `subscribersMemory` wouldn't be enough to remove the handlers.
        list->handlers.Clear();
    }
    subscribersMemory.clear();
}

std::shared_ptr<MassEventManager::Subscribers> MassEventManager::Find(EventDefine eventType) const {
    for (const auto& list : subscribersMemory) {
        if (list->eventType == eventType) return list;
    }
    return nullptr;
}

void MassEventManager::Subscribe(EventDefine eventType, const EventDelegate& handler) {
    const ProfilerSample sample("MassEvt.Subscribe");
    assert(OnMainThread());
    const auto list = Find(eventType);
    if (!list) return Debug::LogError("Event Pool Must Init First!!!! {0}", Name(eventType));
    const size_t count = list->handlers.Count();
    // The list can grow, so the handler is added in any case. The next error is logged when the list has doubled.
    if (count >= list->expectedCount) {
        Debug::LogError("Event Pool Overflow!!!! {0} , Count = {1}", Name(eventType), count);
        // With an expected count of 512, the 513th handler logs the error and raises the count to
        // 1024, so the 1025th logs the next one.
        list->expectedCount = 2 * count;
    }
    list->handlers.Add(handler);
}

void MassEventManager::Unsubscribe(EventDefine eventType, const EventDelegate& handler) {
    const ProfilerSample sample("MassEvt.UnSubscribe");
    // The list may be gone already, since `ClearPool` can run before a subscriber cleans up.
    if (const auto list = Find(eventType)) list->handlers.Remove(handler);
}

void MassEventManager::Publish(EventDefine eventType, const Event& data) {
    const ProfilerSample sample("MassEvt.Publish");
    assert(OnMainThread());
    // There are only lists while a battle is loading or running.
    const auto list = Find(eventType);
    if (!list) return;
    list->handlers.ForEach([&](const EventDelegate& handler) {
        if (handler.Alive()) handler.CallUnchecked(data);
    });
}

Event* MassEventManager::GetEvent(EventDefine evtName) {
    Event* event = _eventQueue.Rent();
    event->evtName = evtName;
    event->evtParam = _eventParamPool.Rent();
    return event;
}

void MassEventManager::PushEvent(Event* evt) {
    if (!evt) return;
    // The parameters go back first, because returning the event resets it, after which its
    // `evtParam` can't be relied on.
    if (evt->evtParam) _eventParamPool.Return(evt->evtParam);
    if (!_eventQueue.Return(evt)) Debug::LogError("An event that is not in use was returned to the pool");
}

}  // namespace Quillory
