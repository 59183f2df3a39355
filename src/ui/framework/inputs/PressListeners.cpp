#include "ui/framework/inputs/PressListeners.h"

#include "core/lua/binding/ScriptExport.h"
#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"
#include "engine/ui/RectTransform.h"

namespace Quillory {

void ClickListener::OnPointerClick(PointerEventData& data) {
    onClick(Object());
    if (Alive()) onClickPos(Object(), data.pressPosition);
}

void LongPressListener::OnPointerDown(PointerEventData& data) {
    timePressStarted = Time::Now();
    isPointerDown = true;
    longPressTriggered = false;
    pos = data.pressPosition;
}

void LongPressListener::Update() {
    if (!isPointerDown || longPressTriggered || Time::Now() - timePressStarted <= durationThreshold) return;
    longPressTriggered = true;
    onLongPress(Object(), pos);
}

void LongPressListener::Release() {
    isPointerDown = false;
    if (longPressTriggered) onLongPressRelease(Object());
}

void ButtonPress::OnPointerDown(PointerEventData&) {
    isDown = true;
    lastIsDownTime = startDownTime = Time::Now();
    onClick(Object());
}

void ButtonPress::Update() {
    if (!isDown || Time::Now() - startDownTime < delay || Time::Now() - lastIsDownTime <= interval) return;
    lastIsDownTime = Time::Now();
    onClick(Object());
}

void PointerUpDownListenerForScrollView::OnEnable() {
    if (scrollRect) return;
    scrollRect = Object().GetComponentInParent<ScrollRect>();
    scrollSnap = scrollRect ? scrollRect->GetComponent<PageSnap>() : nullptr;
}

void PointerUpDownListenerForScrollView::OnPointerDown(PointerEventData& data) {
    lastPointerDownPos = data.position;
    onPointerDown(Object());
}

void PointerUpDownListenerForScrollView::OnPointerUp(PointerEventData& data) {
    if (Distance(lastPointerDownPos, data.position) <= posDeltaThreshold) onPointerUp_NoDrag(Object());
}

void PointerUpDownListenerForScrollView::OnBeginDrag(PointerEventData& data) {
    if (scrollRect) scrollRect->OnBeginDrag(data);
    if (scrollSnap) scrollSnap->OnBeginDrag(data);
}

void PointerUpDownListenerForScrollView::OnDrag(PointerEventData& data) {
    if (scrollRect) scrollRect->OnDrag(data);
    if (scrollSnap) scrollSnap->OnDrag(data);
}

void PointerUpDownListenerForScrollView::OnEndDrag(PointerEventData& data) {
    if (scrollRect) scrollRect->OnEndDrag(data);
    if (scrollSnap) scrollSnap->OnEndDrag(data);
    onEndDrag(Object());
}

void GuideScroll::OnClickPage(int page) {
    if (page == 0 || page == 1) reportDict[page + 1] = true;
}

void GuideScroll::OnEndDrag(PointerEventData&) {
    const RectTransform& content = need(ScrollView->Content(), "content of the guide's pages");
    const float ratio = std::abs(content.GetTransform().Position().x) / content.SizeDelta().x;
    if (ratio < 2.0f / 3) OnClickPage(ratio < 1.0f / 3 ? 0 : 1);
}

REGISTER_COMPONENT(ClickListener)
REGISTER_COMPONENT(LongPressListener)
REGISTER_COMPONENT(ButtonPress)
REGISTER_COMPONENT(PointerUpDownListenerForScrollView)
REGISTER_COMPONENT(GuideScroll)

SCRIPT_CLASS(ButtonPress) {
    exports.Property<&ButtonPress::delay>();
    exports.Property<&ButtonPress::interval>();
    exports.Property<&ButtonPress::onClick>();
}

}  // namespace Quillory
