#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// What one object listens to on the two buses. `Clear`, and its end, take out exactly that.
class Subscriptions {
public:
    Subscriptions() = default;
    Subscriptions(const Subscriptions&) = delete;
    ~Subscriptions() { Clear(); }

    /// Listens on the game's bus: `Listen(Quillory_X, Bind<&Panel::OnX>(this))`. A handler that it has already is not
    /// added again.
    void Listen(int32_t evtName, const EventDelegate& handler) { Add({evtName, handler, false, {}}); }
    /// Listens on the bus of the battle's many events, as `Listen` does on the game's.
    void Subscribe(EventDefine eventType, const EventDelegate& handler) { Add({eventType, handler, true, {}}); }
    /// Listens to the event whose record the method takes: `Listen<&Panel::OnScore>(this)`. It is not added twice.
    template <auto Method, class Owner>
    void Listen(Owner* owner) {
        Add({ToldRecordOf<Method>::kEvent, Told<Method>(owner), false, {owner, &kMark<Method>}});
    }
    template <auto Method, class Owner>
    void Subscribe(Owner* owner) {
        Add({ToldRecordOf<Method>::kEvent, Told<Method>(owner), true, {owner, &kMark<Method>}});
    }
    void Clear();

private:
    /// Its address stands for the method.
    template <auto Method>
    static constexpr char kMark = 0;

    struct Entry {
        int32_t event;
        EventDelegate handler;
        bool mass;
        /// The owner and his method, since `Told` makes a new handler at each call.
        std::pair<const void*, const char*> told;

        bool operator==(const Entry& other) const {
            return event == other.event && mass == other.mass &&
                   (told.second ? told == other.told : handler == other.handler);
        }
    };

    void Add(const Entry& entry);

    std::vector<Entry> mEntries;
};

}  // namespace Quillory
