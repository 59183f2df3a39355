#include "core/events/Event.h"

namespace Quillory {

void EvtParam::Reset() {
    EvtParam fresh;
    // The texts keep their memory for the next event.
    fresh.sParam = std::move(sParam);
    fresh.sParam2 = std::move(sParam2);
    fresh.sParam.clear();
    fresh.sParam2.clear();
    *this = std::move(fresh);
}

Event Event::Create(int32_t evtName, EvtParam* evtParam) {
    Event event;
    event.evtName = evtName;
    event.evtParam = evtParam;
    return event;
}

}  // namespace Quillory
