#include "ui/framework/listeners/MyJoystick.h"

#include "core/events/RaiseEvent.h"
#include "engine/application/Screen.h"
#include "engine/input/Touches.h"
#include "engine/scene/ComponentClass.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/pointer/PointerInput.h"
#include "ui/framework/ComponentsBelow.h"

namespace Quillory {

void MyJoystick::Awake() {
    TouchControl::Awake();
    if (IsDynamic()) {
        Rectangle().SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
        Rectangle().SetAsLastSibling();
        Show(false);
    } else if (enableKeySimulation && allowSimulationStandalone) {
        SetVisible(visibleOnStandalone);
    }
}

void MyJoystick::Start() {
    noReturnPosition = ThumbInWorld();
    if (IsDynamic()) Show(false);
    TouchControl::Start();
}

void MyJoystick::Update() {
    TouchControl::Update();
    if (!IsDynamic()) return;
    if (!Visible() && Activated()) AppearUnderTouch();
    if (Visible() && GetTouchCount() == 0) {
        Show(false);
        RaiseEvent(Quillory_ECS_UI_OnTouchUp);
    }
}

void MyJoystick::AppearUnderTouch() {
    Vector2 local, pixel;
    if (!isTouchOverJoystickArea(local, pixel)) return;
    const SceneObject* hit = GetFirstUIElement(pixel);
    if (hit && !hit->GetComponent<TouchArea>() && !(allowJoystickOverTouchPad && hit->GetComponent<TouchPad>())) return;
    onTouchStart.Invoke();
    Rectangle().SetAnchoredPosition(local);
    Show(true);
}

void MyJoystick::OnPointerEnter(PointerEventData& data) {
    if (!IsDynamic()) return;
    if (!isDynamicActif && Activated() && mPointerId == PointerEventData::kNoPointer) {
        data.pointerDrag = data.pointerPress = &Object();
        isDynamicActif = true;
        mPointerId = data.pointerId;
    }
    if (!data.eligibleForClick) OnPointerUp(data);
}

void MyJoystick::OnPointerDown(PointerEventData& data) {
    onTouchStart.Invoke();
    mPointerId = data.pointerId;
    if (isNoOffsetThumb) OnDrag(data);
}

void MyJoystick::OnDrag(PointerEventData& data) {
    if (data.pointerId != mPointerId) return;
    mIsOnDrag = true;
    const Canvas* canvas = RootCanvas();
    const float scale = canvas ? canvas->GetTransform().LocalScale().x : 1;
    const Vector3& center = GetTransform().Position();
    Vector2 offset = data.position - data.pressPosition;
    if (isNoReturnThumb) offset = noReturnOffset + (data.position - noReturnPosition) / scale;
    if (isNoOffsetThumb) offset = (data.position - Vector2{center.x, center.y}) / scale;
    offset = {std::floor(offset.x), std::floor(offset.y)};

    const Vector2 direction = offset.Normalized();
    PlaceThumb(offset.Length() > GetRadius() ? direction * GetRadius() : offset);
    OnDragEvent(direction);
}

void MyJoystick::OnPointerUp(PointerEventData& data) {
    if (data.pointerId == mPointerId) OnUp(true);
}

void MyJoystick::OnUp(bool real) {
    mIsOnDrag = false;
    if (isNoReturnThumb) {
        noReturnPosition = ThumbInWorld();
        noReturnOffset = thumbPosition;
    } else {
        PlaceThumb({});
    }
    if (IsDynamic()) Show(false);
    isDynamicActif = false;
    mPointerId = PointerEventData::kNoPointer;
    if (!real) return;
    onTouchUp.Invoke();
    OnUpEvent();
}

void MyJoystick::SetActivated() {
    Object().GetOrAddComponent<CanvasGroup>().SetBlocksRaycasts(Activated());
    if (!Activated()) return OnUp(true);
    // Press the joystick again: the player's finger may already be on it, for example after a respawn.
    if (!IsDynamic()) PointerInput::PressAgain(Object());
}

void MyJoystick::SetVisible(bool visible) {
    const auto show = [isVisible = visible && Visible()](Image& image) { image.SetEnabled(isVisible); };
    if (auto* image = GetComponent<Image>()) show(*image);
    Object().GetOrAddComponent<CanvasGroup>().SetBlocksRaycasts(Activated());
    if (thumb) ForEachBelow<Image>(thumb->Object(), show);
}

void MyJoystick::PlaceThumb(Vector2 position) {
    thumbPosition = position;
    if (thumb) thumb->SetAnchoredPosition(position);
}

Vector2 MyJoystick::ThumbInWorld() const {
    const Vector3& position = (thumb ? thumb->GetTransform() : GetTransform()).Position();
    return {position.x, position.y};
}

float MyJoystick::GetRadius() const {
    if (radiusBase == RadiusBase::UserDefined) return radiusBaseValue;
    return (radiusBase == RadiusBase::Width ? Rectangle().Size().x : Rectangle().Size().y) / 2;
}

int MyJoystick::GetTouchCount() {
    return static_cast<int>(Touches::Count());
}

bool MyJoystick::isTouchOverJoystickArea(Vector2& localPosition, Vector2& screenPosition) const {
    localPosition = screenPosition = {};
    for (const Touch& touch : Touches::All()) {
        if (touch.phase != TouchPhase::Began || !isScreenPointOverArea(touch.position, localPosition)) continue;
        screenPosition = touch.position;
        return true;
    }
    return false;
}

bool MyJoystick::isScreenPointOverArea(Vector2 screenPosition, Vector2& localPosition) const {
    const Canvas* canvas = RootCanvas();
    const auto point = canvas ? canvas->Rectangle().ScreenToLocalPoint(screenPosition, nullptr) : std::nullopt;
    if (!point) return false;
    localPosition = *point;
    const float x = point->x, y = point->y;
    switch (joystickArea) {
        case JoystickArea::UserDefined: return false;
        case JoystickArea::FullScreen: return true;
        case JoystickArea::Left: return x < -0.1f * float(Screen::Width());
        case JoystickArea::Right: return x > 0;
        case JoystickArea::Top: return y > 0;
        case JoystickArea::Bottom: return y < 0;
        case JoystickArea::TopLeft: return y > 0 && x < 0;
        case JoystickArea::TopRight: return y > 0 && x > 0;
        case JoystickArea::BottomLeft: return y < 0 && x < 0;
        case JoystickArea::BottomRight: return y < 0 && x > 0;
    }
    return false;
}

REGISTER_COMPONENT(MyJoystick)

}  // namespace Quillory
