#include "ui/framework/EventTriggerListener.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

EventTriggerListener& EventTriggerListener::Get(SceneObject& object) {
    auto* listener = object.GetComponent<EventTriggerListener>();
    return listener ? *listener : object.AddComponent<EventTriggerListener>();
}

void EventTriggerListener::OnPointerClick() {
    const VoidDelegate clicked = onClick;
    if (clicked.Alive()) clicked(Object());
}

REGISTER_COMPONENT(EventTriggerListener)

}  // namespace Quillory
