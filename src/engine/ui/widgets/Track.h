#pragma once

#include "engine/ui/widgets/Selectable.h"

namespace Quillory {

/// The end of a track at which its value is highest.
enum class TrackDirection { Right, Left, Up, Down };
ENUM_NAMES(TrackDirection, "right", "left", "up", "down")

/// Base of the slider and the scroll bar: a handle that one pointer drags along the rectangle of the handle's parent.
class Track : public Selectable, public IPrepareDragHandler, public IDragHandler {
public:
    /// Also when code changes the value.
    UIEvent<float> onValueChanged;

    void SetDirection(TrackDirection direction);
    RectTransform* HandleRect() const { return mHandle.Get(); }

    /// On the handle the press holds it where it is; beside it, the handle jumps there.
    void OnPointerDown(PointerEventData& data) override;
    void OnPointerUp(PointerEventData& data) override;
    void OnPrepareDrag(PointerEventData& data) override { data.useDragThreshold = false; }
    void OnDrag(PointerEventData& data) override;

    FIELDS_AND_BASE(Track, Selectable, mDirection, mHandle, onValueChanged)
    void OnFieldsWritten() override;

protected:
    /// Parts of the way are 0 to 1 from the end with the lowest value.
    virtual float HandleMiddle() const = 0;
    virtual void MoveHandleTo(float middle) = 0;
    virtual void ShowValue() = 0;
    /// The handle's parent, or else the own.
    virtual const RectTransform& Way() const;

    /// Anchors it over that stretch of the way, and across all of its breadth.
    void Stretch(RectTransform& rectangle, float from, float to) const;

    void OnEnable() override;

private:
    Axis TrackAxis() const { return mDirection <= TrackDirection::Left ? Axis::Horizontal : Axis::Vertical; }
    bool Reversed() const { return mDirection == TrackDirection::Left || mDirection == TrackDirection::Down; }
    std::optional<float> PartUnder(const PointerEventData& data) const;

    TrackDirection mDirection = TrackDirection::Right;
    Ref<RectTransform> mHandle;

    int mHolder = PointerEventData::kNoPointer;
    /// From the pointer to the handle's middle.
    float mGrip = 0;
};

}  // namespace Quillory
