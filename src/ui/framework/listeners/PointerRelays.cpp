#include "ui/framework/listeners/PointerRelays.h"

#include "core/lua/binding/ScriptEventField.h"
#include "engine/render/Camera.h"
#include "engine/scene/ComponentClass.h"
#include "engine/ui/pointer/PointerInput.h"

namespace Quillory {

namespace {

struct ForwardingState {
    bool isForwarding = false;
};

/// Returns the object under the pointer and behind `own`; null while another event is being forwarded.
SceneObject* NextObjectUnderPointer(const PointerEventData& data, const SceneObject& own) {
    if (Runtime::State<ForwardingState>().isForwarding) return nullptr;
    std::vector<PointerHit> hits;
    PointerInput::RaycastAll(data.position, hits);
    for (const PointerHit& hit : hits) {
        if (hit.object != data.currentHit && hit.object != &own) return hit.object.Get();
    }
    return nullptr;
}

template <class Handler>
void ForwardEvent(SceneObject* object, void (Handler::*event)(PointerEventData&), PointerEventData& data) {
    bool& isForwarding = Runtime::State<ForwardingState>().isForwarding;
    if (std::exchange(isForwarding, true)) return;
    PointerInput::Send(object, event, data);
    isForwarding = false;
}

}  // namespace

void UI_PointerEventListener::OnPointerDown(PointerEventData& data) {
    Selectable::OnPointerDown(data);
    m_kPointerDownEvent.Invoke(data);
}

void UI_PointerEventListener::OnPointerUp(PointerEventData& data) {
    Selectable::OnPointerUp(data);
    m_kPointerUpEvent.Invoke(data);
}

void UI_PointerEventListener::OnPointerEnter(PointerEventData& data) {
    Selectable::OnPointerEnter(data);
    m_kPointerEnterEvent.Invoke(data);
}

void UI_PointerEventListener::OnPointerExit(PointerEventData& data) {
    Selectable::OnPointerExit(data);
    m_kPointerExitEvent.Invoke(data);
}

void UIEventListener::AddListener(const std::string& evt, const ScriptFunction& function, const ScriptValues& args) {
    AddListener(evt, {this, [function, args] {
                          ScriptCall call(function.Reference().get());
                          if (!call) return;
                          call.Stack().Reserve(static_cast<int>(args.size()));
                          for (const ScriptValue& value : args) value.Push(call.Stack());
                          call.Run(static_cast<int>(args.size()), 0);
                      }});
}

void UIEventListener::HandleUIEvent(const std::string& evt) {
    if (const auto found = _actions.find(evt); found != _actions.end()) found->second.Invoke();
}

void UIEventListener::Clear() {
    // Keep the empty events, because one of them may currently be calling its listeners.
    for (auto& [name, event] : _actions) event.RemoveAllListeners();
}

Vector2 DragGestureListener::LocalPoint(const PointerEventData& data) const {
    return Rectangle().ScreenToLocalPoint(data.position, data.pressCamera.Get()).value_or(Vector2{});
}

void DragGestureListener::OnBeginDrag(PointerEventData& data) {
    if (data.button == PointerButton::Left) beginDragV2 = LocalPoint(data);
}

void DragGestureListener::OnEndDrag(PointerEventData& data) {
    if (data.button == PointerButton::Left) onDragFinish.Invoke(Object(), LocalPoint(data) - beginDragV2);
}

void TouchPermeation::OnPointerDown(PointerEventData& data) {
    mPressed = NextObjectUnderPointer(data, Object());
    ForwardEvent(mPressed.Get(), &IPointerDownHandler::OnPointerDown, data);
}

void TouchPermeation::OnPointerUp(PointerEventData& data) {
    SceneObject* pressed = std::exchange(mPressed, nullptr).Get();
    ForwardEvent(pressed ? pressed : NextObjectUnderPointer(data, Object()), &IPointerUpHandler::OnPointerUp, data);
}

void TouchPermeation::OnPointerClick(PointerEventData& data) {
    ForwardEvent(NextObjectUnderPointer(data, Object()), &IPointerClickHandler::OnPointerClick, data);
}

void UICompatibility::SetCompatibility(bool value) {
    PointerInput::SetUICompatibility(value);
}

REGISTER_COMPONENT(UI_PointerEventListener)
REGISTER_COMPONENT(UIEventListener)
REGISTER_COMPONENT(DragGestureListener)
REGISTER_COMPONENT(TouchPermeation)
REGISTER_COMPONENT(UICompatibility)

SCRIPT_CLASS(UIEventListener) {
    using Self = UIEventListener;
    exports.Function<Overload<void(const std::string&, const OwnedDelegate<void()>&)>(&Self::AddListener)>(
        "AddListener");
    exports.Function<[](Self& self, const std::string& evt, const ScriptFunction& function,
                        const ScriptArguments& args) { self.AddListener(evt, function, args.values); }>("AddListener");
    exports.Function<&Self::HandleUIEvent>();
    exports.Function<&Self::Clear>();
}

SCRIPT_CLASS(DragGestureListener) {
    exports.Function<&DragGestureListener::Get>();
    exports.Property<&DragGestureListener::onDragFinish>();
}

}  // namespace Quillory
