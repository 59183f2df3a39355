#pragma once

#include "core/events/Event.h"
#include "engine/base/StableList.h"

namespace Quillory {

/// Event bus for the most frequent battle events: damage and entity destruction. It only accepts handlers for these
/// events, and only while a battle is loading or running. To publish an event, call `PublishEvent`
/// ("core/events/RaiseEvent.h").
class MassEventManager {
public:
    static MassEventManager& GetInstance();

    /// Prepares the bus for a new battle: removes the handlers of the previous battle, and frees unused event objects.
    /// `maxSubscriber` is ignored, because the initial capacity of each handler list is hard-coded.
    void InitObjectPool(int capacity, int maxSubscriber);
    void ClearPool();

    /// Adds a handler. If it is added twice, it is called twice. A handler added during a publish doesn't receive that
    /// event.
    void Subscribe(EventDefine eventType, const EventDelegate& handler);
    void Unsubscribe(EventDefine eventType, const EventDelegate& handler);
    void Publish(EventDefine eventType, const Event& data);

    Event* GetEvent(EventDefine evtName);
    void PushEvent(Event* evt);

private:
    struct Subscribers {
        EventDefine eventType;
        /// If there are more handlers, an error is logged, and this number is increased.
        size_t expectedCount;
        StableList<EventDelegate> handlers;
    };

    std::shared_ptr<Subscribers> Find(EventDefine eventType) const;
    void InitSubscribePool(EventDefine eventType, size_t expectedCount);

    /// The handler lists, in order of creation. They are shared pointers so that a list stays alive if one of its
    /// handlers ends the battle.
    std::vector<std::shared_ptr<Subscribers>> subscribersMemory;
    MassObjectPool<EvtParam> _eventParamPool{100};
    MassObjectPool<Event> _eventQueue{100};
};

}  // namespace Quillory
