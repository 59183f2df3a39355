#pragma once

#include <cstdint>
#include <unordered_map>

#include "core/events/EventDispatcher.h"

namespace Quillory {

/// The handlers of each event, in order of registration. They end with their target or their owner.
class EasyEventListener final : public IEventListener {
public:
    /// Adds a handler, once for each owner: the same one with another owner is a second registration.
    void AddListen(int32_t evtName, const EventDelegate& cb, const Tracked* refObj);
    bool IsExist(int32_t evtName, const EventDelegate& cb, const Tracked* refObj);
    /// Takes out the first registration of the handler, whoever owns it.
    void RemoveListen(int32_t evtName, const EventDelegate& cb);
    void RemoveListen(int32_t evtName);
    void RemoveAll();

    void HandleEvent(const Event& evt) override;

private:
    struct EventItem {
        EventDelegate cb;
        Life owner;

        bool Gone() const { return !cb.Alive() || (owner != Life() && !owner.Alive()); }
        bool operator==(const EventItem&) const = default;
    };

    std::unordered_map<int32_t, StableList<EventItem>> _dic;
};

}  // namespace Quillory
