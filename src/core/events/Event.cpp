#include "core/events/Event.h"

namespace Quillory {

void EvtParam::Reset() {
    // Copy instead of moving, so that the strings keep their memory for the next event.
    const EvtParam fresh;
    *this = fresh;
}

Event Event::Create(int32_t evtName, EvtParam* evtParam) {
    Event event;
    event.evtName = evtName;
    event.evtParam = evtParam;
    return event;
}

}  // namespace Quillory
