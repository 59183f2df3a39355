#include "engine/ui/pointer/TouchControl.h"

#include "engine/input/Keyboard.h"
#include "engine/render/Camera.h"
#include "engine/scene/ComponentClass.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/pointer/PointerInput.h"

namespace Quillory {

namespace {

Vector2 DirectionOfKeys() {
    const auto held = [](KeyCode a, KeyCode b) { return Keyboard::IsDown(a) || Keyboard::IsDown(b) ? 1.0f : 0.0f; };
    return Vector2{held(KeyCode::D, KeyCode::Right) - held(KeyCode::A, KeyCode::Left),
                   held(KeyCode::W, KeyCode::Up) - held(KeyCode::S, KeyCode::Down)}
        .Normalized();
}

}  // namespace

void TouchControl::Show(bool visible) {
    if (std::exchange(mVisible, visible) != visible) SetVisible(visible);
}

void TouchControl::Activate(bool activated) {
    if (std::exchange(mActivated, activated) != activated) SetActivated();
}

Canvas* TouchControl::RootCanvas() const {
    const Canvas* canvas = Canvas::Nearest(GetTransform());
    return canvas ? &canvas->Root() : nullptr;
}

SceneObject* TouchControl::GetFirstUIElement(Vector2 pixel) {
    return PointerInput::Raycast(pixel).object.Get();
}

float TouchControl::KeyReach() const {
    const Canvas* canvas = RootCanvas();
    return Rectangle().Size().x / 2 * (canvas ? canvas->ScaleFactor() : 1);
}

void TouchControl::Start() {
    if (!mVisible) SetVisible(false);
    if (!mActivated) SetActivated();
}

void TouchControl::Update() {
    const bool listens = enableKeySimulation && allowSimulationStandalone && mActivated;
    const Vector2 direction = listens ? DirectionOfKeys() : Vector2{};
    if (direction == Vector2{}) return ReleaseKeys();
    // The keys must not take over a control that a real finger is holding.
    if (mPointerId == PointerEventData::kNoPointer || mPointerId == kKeyPointer) DragByKeys(direction);
}

PointerEventData TouchControl::MakeKeyFinger() const {
    PointerEventData data{.pointerId = kKeyPointer, .dragging = true};
    const Canvas* canvas = RootCanvas();
    data.camera = data.pressCamera = canvas ? canvas->EventCamera() : nullptr;
    const Vector2 middle = Rectangle().GetRect().Center();
    data.position = data.pressPosition =
        RectTransform::WorldToScreenPoint(GetTransform().TransformPoint({middle.x, middle.y, 0}), data.camera.Get());
    data.currentHit = data.pointerPress = data.pointerDrag = &Object();
    return data;
}

void TouchControl::DragByKeys(Vector2 direction) {
    const bool begins = !mKeyFinger;
    PointerEventData data = begins ? MakeKeyFinger() : *mKeyFinger;
    if (begins) {
        mKeyFinger = data;
        PointerInput::Send(&Object(), &IPointerDownHandler::OnPointerDown, data);
        // The handler may have disabled the control, which lifts the finger. Don't put it down again.
        if (!mKeyFinger) return;
    }

    const Vector2 position = data.pressPosition + direction * KeyReach();
    data.delta = position - data.position;
    data.position = position;
    mKeyFinger = data;
    if (begins) PointerInput::Send(&Object(), &IBeginDragHandler::OnBeginDrag, data);
    if (data.delta != Vector2{}) PointerInput::Send(&Object(), &IDragHandler::OnDrag, data);
}

void TouchControl::ReleaseKeys() {
    std::optional<PointerEventData> data = std::exchange(mKeyFinger, {});
    if (!data) return;
    ForEachComponent<IPointerUpHandler>(Object(), [&](auto& handler, Component&) { handler.OnPointerUp(*data); });
    ForEachComponent<IEndDragHandler>(Object(), [&](auto& handler, Component&) { handler.OnEndDrag(*data); });
}

REGISTER_COMPONENT(TouchArea)
REGISTER_COMPONENT(TouchPad)

}  // namespace Quillory
