#include "ui/framework/listeners/EventTriggerListenerEx.h"

#include "core/lua/binding/ScriptEventField.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

EventTriggerListenerEx& EventTriggerListenerEx::Get(SceneObject& object) {
    return object.GetOrAddComponent<EventTriggerListenerEx>();
}

REGISTER_COMPONENT(EventTriggerListenerEx)

SCRIPT_CLASS(PointerEventData) {
    exports.Property<&PointerEventData::pointerId>();
    exports.Property<&PointerEventData::button>();
    exports.Property<&PointerEventData::position>();
    exports.Property<&PointerEventData::pressPosition>();
    exports.Property<&PointerEventData::delta>();
}

SCRIPT_CLASS(EventTriggerListenerEx) {
    exports.Function<&EventTriggerListenerEx::Get>();
    exports.Property<&EventTriggerListenerEx::onClick>();
    exports.Property<&EventTriggerListenerEx::onDown>();
    exports.Property<&EventTriggerListenerEx::onEnter>();
    exports.Property<&EventTriggerListenerEx::onExit>();
    exports.Property<&EventTriggerListenerEx::onUp>();
    exports.Property<&EventTriggerListenerEx::onDrag>();
    exports.Property<&EventTriggerListenerEx::onSelect>();
    exports.Property<&EventTriggerListenerEx::onUpdateSelect>();
}

}  // namespace Quillory
