#pragma once

#include <cstdint>
#include <unordered_map>

#include "core/events/EventDispatcher.h"

namespace Quillory {

/// Calls the handlers of each event in the order in which they were added. Drops handlers whose target or owner has
/// been destroyed.
class EasyEventListener final : public IEventListener {
public:
    /// Adds a handler, unless it was already added with the same owner.
    void AddListen(int32_t evtName, const EventDelegate& cb, const Tracked* refObj);
    bool IsExist(int32_t evtName, const EventDelegate& cb, const Tracked* refObj);
    /// Removes the first registration of the handler, regardless of its owner.
    void RemoveListen(int32_t evtName, const EventDelegate& cb);
    void RemoveListen(int32_t evtName);
    void RemoveAll();

    void HandleEvent(const Event& evt) override;

private:
    struct EventItem {
        EventDelegate cb;
        LifeHandle owner;

        bool IsExpired() const { return !cb.Alive() || (owner != LifeHandle() && !owner.Alive()); }
        bool operator==(const EventItem&) const = default;
    };

    std::unordered_map<int32_t, StableList<EventItem>> _dic;
};

}  // namespace Quillory
