#include "ui/framework/listeners/EventTriggerListener.h"

#include "engine/application/Screen.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

EventTriggerListener& EventTriggerListener::Get(SceneObject& object) {
    auto* listener = object.GetComponent<EventTriggerListener>();
    return listener ? *listener : object.AddComponent<EventTriggerListener>();
}

void EventTriggerListener::OnDrag(PointerEventData& data) {
    onDrag.Invoke(data.delta.x * StandardresolutionX / float(Screen::Width()),
                  data.delta.y * StandardresolutionY / float(Screen::Height()));
}

REGISTER_COMPONENT(EventTriggerListener)

}  // namespace Quillory
