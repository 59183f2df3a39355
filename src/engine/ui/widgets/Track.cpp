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

const RectTransform& Track::Way() const {
    const RectTransform* way = mHandle ? mHandle->Parent() : nullptr;
    return way ? *way : Rectangle();
}

void Track::Stretch(RectTransform& rectangle, float from, float to) const {
    Vector2 min{0, 0}, max{1, 1};
    Along(min, TrackAxis()) = Reversed() ? 1 - to : from;
    Along(max, TrackAxis()) = Reversed() ? 1 - from : to;
    rectangle.SetAnchors(min, max);
}

std::optional<float> Track::PartUnder(const PointerEventData& data) const {
    const std::optional<Vector2> point = Way().ScreenToLocalPoint(data.position, data.pressCamera.Get());
    const Rect way = Way().GetRect();
    if (!point || !(Along(way.Size(), TrackAxis()) > 0)) return std::nullopt;
    const float part = Along(*point - way.Min(), TrackAxis()) / Along(way.Size(), TrackAxis());
    return Reversed() ? 1 - part : part;
}

void Track::OnPointerDown(PointerEventData& data) {
    Selectable::OnPointerDown(data);
    const std::optional<float> part = PartUnder(data);
    if (!Takes(data) || !part) return;
    mHolder = data.pointerId;
    const bool onHandle = mHandle && mHandle->ContainsScreenPoint(data.position, data.pressCamera.Get());
    mGrip = onHandle ? HandleMiddle() - *part : 0;
    if (!onHandle) MoveHandleTo(*part);
}

void Track::OnPointerUp(PointerEventData& data) {
    Selectable::OnPointerUp(data);
    if (data.pointerId == mHolder) mHolder = PointerEventData::kNoPointer;
}

void Track::OnDrag(PointerEventData& data) {
    const std::optional<float> part = PartUnder(data);
    if (Takes(data) && data.pointerId == mHolder && part) MoveHandleTo(*part + mGrip);
}

}  // namespace Quillory
