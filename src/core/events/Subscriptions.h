#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// An object's handlers on `EventManager` and `MassEventManager`. `Clear` and the destructor remove them.
class Subscriptions {
public:
    Subscriptions() = default;
    Subscriptions(const Subscriptions&) = delete;
    ~Subscriptions() { Clear(); }

    /// Calls a method whenever the event is dispatched: `Listen(Quillory_X, Bind<&Panel::OnX>(this))`. The method takes
    /// an `Event`, its parameters, or nothing (see `Event`). Does nothing if the handler was already added.
    void Listen(int32_t evtName, const EventDelegate& handler) { Add({evtName, handler, false}); }
    /// Same as `Listen`, but for the frequent battle events that are published on the `MassEventManager`.
    void Subscribe(EventDefine eventType, const EventDelegate& handler) { Add({eventType, handler, true}); }
    void Clear();

private:
    struct Entry {
        int32_t event;
        EventDelegate handler;
        bool isMassEvent;

        bool operator==(const Entry&) const = default;
    };

    void Add(const Entry& entry);

    std::vector<Entry> mEntries;
};

}  // namespace Quillory
