/*
 * Turns presses and drags into positions along a track and places rectangles on it. PartUnder
 * converts the pointer to a fraction of the track, and MoveHandleTo, supplied by the derived
 * class, receives the wanted handle centre. The press stores the pointer and the grab offset that
 * later drags rely on, until the same pointer is released.
 */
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
    const RectTransform* parent = mHandle ? mHandle->Parent() : nullptr;
    return parent ? *parent : Rectangle();
}

void Track::AnchorToSection(RectTransform& rectangle, float from, float to) const {
    Vector2 min{0, 0}, max{1, 1};
    // For direction Left, the section from 0 to 0.25 is anchored from 0.75 to 1.
    Along(min, TrackAxis()) = Reversed() ? 1 - to : from;
    Along(max, TrackAxis()) = Reversed() ? 1 - from : to;
    rectangle.SetAnchors(min, max);
}

std::optional<float> Track::PartUnder(const PointerEventData& data) const {
    const std::optional<Vector2> point = TrackRect().ScreenToLocalPoint(data.position, data.pressCamera.Get());
    const Rect track = TrackRect().GetRect();
    // Written as a negated comparison so that a NaN length is rejected along with zero, before the
    // division below.
    if (!point || !(Along(track.Size(), TrackAxis()) > 0)) return std::nullopt;
    const float part = Along(*point - track.Min(), TrackAxis()) / Along(track.Size(), TrackAxis());
    return Reversed() ? 1 - part : part;
}

void Track::OnPointerDown(PointerEventData& data) {
    Selectable::OnPointerDown(data);
    const std::optional<float> part = PartUnder(data);
    if (!ReactsTo(data) || !part) return;
    mDragPointer = data.pointerId;
    const bool onHandle = mHandle && mHandle->ContainsScreenPoint(data.position, data.pressCamera.Get());
    // With the centre at 0.7 and a press at 0.75, the offset is -0.05, so dragging to 0.5 moves
    // the centre to 0.45.
    mGrabOffset = onHandle ? HandleMiddle() - *part : 0;
    if (!onHandle) MoveHandleTo(*part);
}

void Track::OnPointerUp(PointerEventData& data) {
    Selectable::OnPointerUp(data);
    if (data.pointerId == mDragPointer) mDragPointer = PointerEventData::kNoPointer;
}

void Track::OnDrag(PointerEventData& data) {
    const std::optional<float> part = PartUnder(data);
    if (ReactsTo(data) && data.pointerId == mDragPointer && part) MoveHandleTo(*part + mGrabOffset);
}

}  // namespace Quillory
