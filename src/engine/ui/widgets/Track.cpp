#include "engine/ui/widgets/Track.h"

#include "engine/render/Camera.h"

namespace Quillory {

void Track::SetDirection(TrackDirection direction) {
    mDirection = direction;
    ShowValue();
}

void Track::OnEnable() {
    Selectable::OnEnable();
    ShowValue();
}

void Track::OnFieldsWritten() {
    Selectable::OnFieldsWritten();
    ShowValue();
}

const RectTransform& Track::TrackRect() const {
    const RectTransform* way = mHandle ? mHandle->Parent() : nullptr;
    return way ? *way : Rectangle();
}

void Track::AnchorToSection(RectTransform& rectangle, float from, float to) const {
    Vector2 min{0, 0}, max{1, 1};
    Along(min, TrackAxis()) = Reversed() ? 1 - to : from;
    Along(max, TrackAxis()) = Reversed() ? 1 - from : to;
    rectangle.SetAnchors(min, max);
}

std::optional<float> Track::PartUnder(const PointerEventData& data) const {
    const std::optional<Vector2> point = TrackRect().ScreenToLocalPoint(data.position, data.pressCamera.Get());
    const Rect way = TrackRect().GetRect();
    if (!point || !(Along(way.Size(), TrackAxis()) > 0)) return std::nullopt;
    const float part = Along(*point - way.Min(), TrackAxis()) / Along(way.Size(), TrackAxis());
    return Reversed() ? 1 - part : part;
}

void Track::OnPointerDown(PointerEventData& data) {
    Selectable::OnPointerDown(data);
    const std::optional<float> part = PartUnder(data);
    if (!Takes(data) || !part) return;
    mDragPointer = data.pointerId;
    const bool onHandle = mHandle && mHandle->ContainsScreenPoint(data.position, data.pressCamera.Get());
    mGrabOffset = onHandle ? HandleMiddle() - *part : 0;
    if (!onHandle) MoveHandleTo(*part);
}

void Track::OnPointerUp(PointerEventData& data) {
    Selectable::OnPointerUp(data);
    if (data.pointerId == mDragPointer) mDragPointer = PointerEventData::kNoPointer;
}

void Track::OnDrag(PointerEventData& data) {
    const std::optional<float> part = PartUnder(data);
    if (Takes(data) && data.pointerId == mDragPointer && part) MoveHandleTo(*part + mGrabOffset);
}

}  // namespace Quillory
