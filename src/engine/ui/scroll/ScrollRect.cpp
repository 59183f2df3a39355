#include "engine/ui/scroll/ScrollRect.h"

#include "engine/render/Camera.h"
#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"
#include "engine/ui/LayoutRebuilder.h"

namespace Quillory {

namespace {

/// Speed below which the content stops, in units per second.
constexpr float kMinSpeed = 1;
/// Maximum scrolling speed at which rows can be clicked, in units per second. At a higher speed, a touch only stops the
/// content.
constexpr float kMaxClickSpeed = 200;
/// Tolerance for detecting the ends of the content, in units.
constexpr float kAtTheEnd = 0.01f;

/// Returns how far the content moves when it is pulled beyond its end. This is always less than the length of the view.
float ElasticOffset(float pull, float view) {
    return view > 0 ? std::copysign((1 - 1 / (std::abs(pull) * 0.55f / view + 1)) * view, pull) : 0;
}

}  // namespace

float ScrollRect::Extents::Overshoot(Axis axis, float shift) const {
    const float low = Along(view.Min() - content.Min(), axis) - shift;
    const float high = Along(view.Max() - content.Max(), axis) - shift;
    // For very large content, rounding errors exceed the usual tolerance.
    const float tolerance = std::max(kAtTheEnd, Along(content.Size(), axis) * 4e-7f);
    return low < -tolerance ? low : high > tolerance ? high : 0;
}

RectTransform* ScrollRect::Content() const {
    if (mContent) return mContent.Get();
    const auto& children = Viewport().GetTransform().Children();
    return children.empty() ? nullptr : RectTransform::Of(*children.front());
}

ScrollRect::Extents ScrollRect::Measure() const {
    const RectTransform& viewport = Viewport();
    const RectTransform* content = Content();
    const Rect view = viewport.GetRect();
    if (!content) return {view, view};
    const Transform& transform = content->GetTransform();
    Rect box = content->GetRect();
    if (transform.Parent() == &viewport.GetTransform()) {
        // Don't convert the rectangle to world space and back. That would be inaccurate if the scroll view is far from
        // the origin, and impossible if its scale is 0.
        const Vector2 at{transform.LocalPosition().x, transform.LocalPosition().y};
        const Vector2 scale{transform.LocalScale().x, transform.LocalScale().y};
        box = Rect::MinMax(at + Scale(box.Min(), scale), at + Scale(box.Max(), scale));
    } else {
        box = content->RectIn(viewport.GetTransform());
    }
    const Vector2 lack{std::max(view.width - box.width, 0.0f), std::max(view.height - box.height, 0.0f)};
    const Vector2 low = box.Min() - Scale(lack, content->Pivot());
    return {view, {low.x, low.y, std::max(box.width, view.width), std::max(box.height, view.height)}};
}

void ScrollRect::Move(Vector2 shift) {
    if (RectTransform* content = Content()) content->SetAnchoredPosition(content->AnchoredPosition() + shift);
}

float ScrollRect::NormalizedPosition(Axis axis) const {
    const auto [view, content] = Measure();
    const float hidden = Along(content.Size() - view.Size(), axis), before = Along(view.Min() - content.Min(), axis);
    if (hidden > kAtTheEnd) return before / hidden;
    return before > kAtTheEnd ? 1 : 0;
}

Vector2 ScrollRect::NormalizedPosition() const {
    return {NormalizedPosition(Axis::Horizontal), NormalizedPosition(Axis::Vertical)};
}

void ScrollRect::SetNormalizedPosition(Axis axis, float position) {
    if (!std::isfinite(position)) return;
    LayoutRebuilder::RebuildMarked();
    const auto [view, content] = Measure();
    Vector2 shift;
    Along(shift, axis) = Along(view.Min() - content.Min() - (content.Size() - view.Size()) * position, axis);
    Move(shift);
    Along(mVelocity, axis) = 0;
}

void ScrollRect::SetNormalizedPosition(Vector2 position) {
    for (const Axis axis : kAxes) SetNormalizedPosition(axis, Along(position, axis));
}

void ScrollRect::SetBar(Axis axis, Scrollbar* bar) {
    ListenerHandle& listener = mBarListeners[static_cast<int>(axis)];
    if (Scrollbar* before = Bar(axis)) before->onValueChanged.RemoveListener(listener);
    (axis == Axis::Horizontal ? mHorizontalBar : mVerticalBar) = bar;
    mReportedExtents.reset();
    if (!bar) return;
    listener =
        bar->onValueChanged.AddListener({this, [this, axis](float value) { SetNormalizedPosition(axis, value); }});
}

void ScrollRect::Awake() {
    UIBehaviour::Awake();
    for (const Axis axis : kAxes) SetBar(axis, Bar(axis));
}

void ScrollRect::OnDisable() {
    mDragPointer.reset();
    StopMovement();
}

void ScrollRect::OnPrepareDrag(PointerEventData& data) {
    if (data.button != PointerButton::Left || mDragPointer) return;
    // A touch that stops a moving list must not also click one of its rows.
    if (mVelocity.Length() > kMaxClickSpeed) data.eligibleForClick = false;
    StopMovement();
}

void ScrollRect::OnBeginDrag(PointerEventData& data) {
    if (data.button != PointerButton::Left || !IsActiveAndEnabled()) return;
    // Start at the pointer's position in the last frame, so that even a flick within a single frame moves the content.
    const auto point = Viewport().ScreenToLocalPoint(data.position - data.delta, data.pressCamera.Get());
    if (!point) return;
    mDragPointer = data.pointerId;
    mHeldAt = *point;
    mSlack = mDragged = {};
}

void ScrollRect::OnDrag(PointerEventData& data) {
    const auto point = Viewport().ScreenToLocalPoint(data.position, data.pressCamera.Get());
    if (mDragPointer != data.pointerId || !point) return;
    const Vector2 pulled = *point - std::exchange(mHeldAt, *point) + mSlack;
    const Extents extents = Measure();
    Vector2 shift;
    for (const Axis axis : kAxes) {
        if (!Scrolls(axis)) continue;
        const float back = movement == ScrollMovement::Unrestricted ? 0 : extents.Overshoot(axis, Along(pulled, axis));
        const float elasticOffset =
            movement == ScrollMovement::Elastic ? ElasticOffset(-back, Along(extents.view.Size(), axis)) : 0;
        Along(shift, axis) = Along(pulled, axis) + back + elasticOffset;
        Along(mSlack, axis) = -back - elasticOffset;
    }
    Move(shift);
    mDragged += shift;
}

void ScrollRect::OnEndDrag(PointerEventData& data) {
    if (mDragPointer != data.pointerId) return;
    if (mDragged != Vector2{}) FollowDragSpeed();
    mDragPointer.reset();
}

void ScrollRect::FollowDragSpeed() {
    const float seconds = Time::UnscaledDeltaTime();
    const Vector2 dragged = std::exchange(mDragged, {});
    if (seconds > 0) mVelocity = inertia ? Lerp(mVelocity, dragged / seconds, seconds * 15) : Vector2{};
}

void ScrollRect::OnScroll(PointerEventData& data) {
    Vector2 shift = data.scrollDelta * -wheelStep;
    // The vertical mouse wheel also scrolls views that only scroll horizontally.
    if (horizontal && !vertical) shift = {shift.x - shift.y, 0};
    const Extents extents = Measure();
    for (const Axis axis : kAxes) {
        float& step = Along(shift, axis);
        if (!Scrolls(axis)) step = 0;
        if (step != 0 && movement != ScrollMovement::Unrestricted) step += extents.Overshoot(axis, step);
    }
    StopMovement();
    Move(shift);
}

void ScrollRect::Coast(float seconds) {
    const Extents extents = Measure();
    Vector2 shift;
    for (const Axis axis : kAxes) {
        float& speed = Along(mVelocity, axis);
        float& step = Along(shift, axis);
        if (!Scrolls(axis)) {
            speed = 0;
        } else if (const float back = extents.Overshoot(axis, 0); back != 0 && movement == ScrollMovement::Elastic) {
            step = SmoothDamp(0, back, speed, elasticity, seconds);
            if (std::abs(back - step) < 0.5f) {
                step = back;
                speed = 0;
            }
        } else {
            speed = inertia ? speed * std::pow(Clamp01(deceleration), seconds) : 0;
            if (!(std::abs(speed) >= kMinSpeed)) speed = 0;
            step = speed * seconds;
            const float beyond = movement == ScrollMovement::Clamped ? extents.Overshoot(axis, step) : 0;
            step += beyond;
            if (beyond != 0) speed = 0;
        }
    }
    Move(shift);
}

void ScrollRect::LateUpdate() {
    LayoutRebuilder::RebuildMarked();
    if (mDragPointer) {
        FollowDragSpeed();
    } else if (Time::UnscaledDeltaTime() > 0) {
        Coast(Time::UnscaledDeltaTime());
    }
    const Extents extents = Measure();
    if (std::exchange(mReportedExtents, extents) == extents) return;
    ShowBars(extents);
    ForEachComponent<IScrollListener>(Object(), [](IScrollListener& listener, Component&) { listener.OnScrolled(); });
    if (Alive()) onValueChanged.Invoke(NormalizedPosition());
}

void ScrollRect::ShowBars(const Extents& extents) {
    for (const Axis axis : kAxes) {
        Scrollbar* bar = Bar(axis);
        if (!bar) continue;
        const float view = Along(extents.view.Size(), axis), content = Along(extents.content.Size(), axis);
        // Keep the handle large enough for a finger, even if the content is very long.
        bar->SetSize(content > 0 ? std::max((view - std::abs(extents.Overshoot(axis, 0))) / content, 0.06f) : 1);
        bar->SetValueWithoutNotify(NormalizedPosition(axis));
        bar->Object().SetActive(content > view + kAtTheEnd);
    }
}

REGISTER_COMPONENT(ScrollRect)

}  // namespace Quillory
