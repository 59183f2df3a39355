#include "ui/framework/listeners/EventTriggerListener.h"

#include "core/lua/binding/ScriptEventField.h"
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

SCRIPT_CLASS(EventTriggerListener) {
    exports.Function<&EventTriggerListener::Get>();
    exports.Property<&EventTriggerListener::onClick>();
    exports.Property<&EventTriggerListener::onDown>();
    exports.Property<&EventTriggerListener::onEnter>();
    exports.Property<&EventTriggerListener::onExit>();
    exports.Property<&EventTriggerListener::onUp>();
    exports.Property<&EventTriggerListener::onSelect>();
    exports.Property<&EventTriggerListener::onUpdateSelect>();
    exports.Property<&EventTriggerListener::onDrag>();
    exports.Property<&EventTriggerListener::onBeginDrag>();
    exports.Property<&EventTriggerListener::onEndDrag>();
    exports.Property<&EventTriggerListener::StandardresolutionX>();
    exports.Property<&EventTriggerListener::StandardresolutionY>();
}

}  // namespace Quillory
