#pragma once

#include "core/events/Event.h"
#include "engine/base/StableList.h"

namespace Quillory {

/// The bus for the battle's many events: damage and the end of entities. A battle makes the handler lists of just those
/// events when it loads, and drops them when it ends. Publish with `PublishEvent` ("core/events/RaiseEvent.h").
class MassEventManager {
public:
    static MassEventManager& GetInstance();

    /// Readies the bus for a battle: handlers and idle records of the last one are dropped. The lengths of the handler
    /// lists are fixed, whatever `maxSubscriber` says.
    void InitObjectPool(int capacity, int maxSubscriber);
    void ClearPool();

    /// Adds a handler: subscribed twice, it is called twice. One that comes during a publish waits for the next.
    void Subscribe(EventDefine eventType, const EventDelegate& handler);
    void Unsubscribe(EventDefine eventType, const EventDelegate& handler);
    void Publish(EventDefine eventType, const Event& data);

    Event* GetEvent(EventDefine evtName);
    void PushEvent(Event* evt);

private:
    struct Subscribers {
        EventDefine eventType;
        size_t length;
        StableList<EventDelegate> handlers;
    };

    std::shared_ptr<Subscribers> Find(EventDefine eventType) const;
    void InitSubscribePool(EventDefine eventType, size_t maxCount);

    /// The handler lists, in the order of their making. Shared, since a handler may end the battle that calls it.
    std::vector<std::shared_ptr<Subscribers>> subscribersMemory;
    MassObjectPool<EvtParam> _eventParamPool{100};
    MassObjectPool<Event> _eventQueue{100};
};

}  // namespace Quillory
