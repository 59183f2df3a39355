#include "ui/hud/common/WidgetListeners.h"

#include "engine/ui/widgets/Button.h"
#include "ui/framework/listeners/EventTriggerListener.h"

namespace Quillory {

namespace {

void AddPointerHandler(WidgetListeners& listeners, const Ref<SceneObject>& object,
                       EventTriggerListener::VoidDelegate EventTriggerListener::*event,
                       const WidgetListeners::PointerHandler& handler) {
    if (!object) return;
    EventTriggerListener& trigger = EventTriggerListener::Get(*object);
    listeners.Add(trigger, trigger.*event, handler);
}

}  // namespace

void WidgetListeners::OnClick(const Ref<SceneObject>& object, const PointerHandler& handler) {
    AddPointerHandler(*this, object, &EventTriggerListener::onClick, handler);
}

void WidgetListeners::OnDown(const Ref<SceneObject>& object, const PointerHandler& handler) {
    AddPointerHandler(*this, object, &EventTriggerListener::onDown, handler);
}

void WidgetListeners::OnUp(const Ref<SceneObject>& object, const PointerHandler& handler) {
    AddPointerHandler(*this, object, &EventTriggerListener::onUp, handler);
}

void WidgetListeners::OnClick(const Ref<Button>& button, const OwnedDelegate<void()>& handler) {
    if (button) Add(*button, button->onClick, handler);
}

void WidgetListeners::Clear() {
    for (const auto& remove : std::exchange(mRemovers, {})) remove();
}

}  // namespace Quillory
