#include "core/events/EventDefine.h"

namespace Quillory {

namespace {

constexpr EventName kEvents[] = {
#define QUILLORY_EVENT(name, id) {#name, name},
    QUILLORY_EVENTS(QUILLORY_EVENT)
#undef QUILLORY_EVENT
};

}  // namespace

std::span<const EventName> AllEvents() {
    return kEvents;
}

const char* Name(EventDefine event) {
    const auto* found = std::ranges::lower_bound(kEvents, event, {}, &EventName::id);
    return found != std::end(kEvents) && found->id == event ? found->name : "";
}

}  // namespace Quillory
