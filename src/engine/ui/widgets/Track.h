#pragma once

#include "engine/ui/widgets/Selectable.h"

namespace Quillory {

/// The end of the track at which the value is highest.
enum class TrackDirection { Right, Left, Up, Down };
ENUM_NAMES(TrackDirection, "right", "left", "up", "down")

/// Base class of sliders and scroll bars. The handle is dragged along the rectangle of its parent, by one pointer at a
/// time.
class Track : public Selectable, public IPrepareDragHandler, public IDragHandler {
public:
    /// Raised when the value changes, even if it is changed by code.
    UIEvent<float> onValueChanged;

    void SetDirection(TrackDirection direction);
    RectTransform* HandleRect() const { return mHandle.Get(); }

    /// A press on the handle grabs it without moving it. A press elsewhere on the track moves the handle to the
    /// pointer.
    void OnPointerDown(PointerEventData& data) override;
    void OnPointerUp(PointerEventData& data) override;
    void OnPrepareDrag(PointerEventData& data) override { data.useDragThreshold = false; }
    void OnDrag(PointerEventData& data) override;

    FIELDS_AND_BASE(Track, Selectable, mDirection, mHandle, onValueChanged)
    void OnFieldsWritten() override;

protected:
    /// Position of the handle's centre: 0 at the end where the value is lowest, 1 at the other end.
    virtual float HandleMiddle() const = 0;
    virtual void MoveHandleTo(float middle) = 0;
    virtual void ShowValue() = 0;
    /// Returns the rectangle along which the handle moves: the rectangle of the handle's parent or, without a handle,
    /// of the widget itself.
    virtual const RectTransform& TrackRect() const;

    /// Anchors a rectangle to a section of the track. `from` and `to` are fractions of the track's length.
    void AnchorToSection(RectTransform& rectangle, float from, float to) const;

    void OnEnable() override;

private:
    Axis TrackAxis() const { return mDirection <= TrackDirection::Left ? Axis::Horizontal : Axis::Vertical; }
    bool Reversed() const { return mDirection == TrackDirection::Left || mDirection == TrackDirection::Down; }
    std::optional<float> PartUnder(const PointerEventData& data) const;

    TrackDirection mDirection = TrackDirection::Right;
    Ref<RectTransform> mHandle;

    int mDragPointer = PointerEventData::kNoPointer;
    /// Distance from the pointer to the centre of the handle.
    float mGrabOffset = 0;
};

}  // namespace Quillory
