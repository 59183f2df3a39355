#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// An object's handlers on `EventManager` and `MassEventManager`. `Clear` and the destructor remove them.
class Subscriptions {
public:
    Subscriptions() = default;
    Subscriptions(const Subscriptions&) = delete;
    ~Subscriptions() { Clear(); }

    /// Listens on the `EventManager`: `Listen(Quillory_X, Bind<&Panel::OnX>(this))`. Does nothing if the handler was
    /// already added.
    void Listen(int32_t evtName, const EventDelegate& handler) { Add({evtName, handler, false, {}}); }
    /// Listens on the `MassEventManager`. Does nothing if the handler was already added.
    void Subscribe(EventDefine eventType, const EventDelegate& handler) { Add({eventType, handler, true, {}}); }
    /// Adds a method as a handler: `Listen<&Panel::OnScore>(this)`. The method's parameter, such as a
    /// `ScoreChangeEvent`, determines the event. Does nothing if the method was already added.
    template <auto Method, class Owner>
    void Listen(Owner* owner) {
        Add({HandlerRecordOf<Method>::kEvent, EventHandler<Method>(owner), false, {owner, &kMethodKey<Method>}});
    }
    template <auto Method, class Owner>
    void Subscribe(Owner* owner) {
        Add({HandlerRecordOf<Method>::kEvent, EventHandler<Method>(owner), true, {owner, &kMethodKey<Method>}});
    }
    void Clear();

private:
    /// The address of `kMethodKey<Method>` identifies the method.
    template <auto Method>
    static constexpr char kMethodKey = 0;

    struct Entry {
        int32_t event;
        EventDelegate handler;
        bool isMassEvent;
        /// Owner and method of a handler that was created by `EventHandler`. They are compared instead of the handler,
        /// because each call of `EventHandler` creates a new handler.
        std::pair<const void*, const char*> ownerAndMethod;

        bool operator==(const Entry& other) const {
            return event == other.event && isMassEvent == other.isMassEvent &&
                   (ownerAndMethod.second ? ownerAndMethod == other.ownerAndMethod : handler == other.handler);
        }
    };

    void Add(const Entry& entry);

    std::vector<Entry> mEntries;
};

}  // namespace Quillory
