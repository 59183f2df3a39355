#include "ui/framework/listeners/EventTriggerListenerEx.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

EventTriggerListenerEx& EventTriggerListenerEx::Get(SceneObject& object) {
    return object.GetOrAddComponent<EventTriggerListenerEx>();
}

REGISTER_COMPONENT(EventTriggerListenerEx)

}  // namespace Quillory
