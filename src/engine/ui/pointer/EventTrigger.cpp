#include "engine/ui/pointer/EventTrigger.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

void EventTrigger::Trigger(TriggerKind kind) {
    for (size_t i = 0; i < entries.size(); ++i) {
        if (entries[i].on == kind) entries[i].Call({});
    }
}

REGISTER_COMPONENT(EventTrigger)

}  // namespace Quillory
