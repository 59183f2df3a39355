#pragma once

#include "engine/ui/widgets/Track.h"

namespace Quillory {

/// Lets the player choose a number. Stretches the object "fill" up to the value. If "fill" is an image of type
/// `Filled`, sets its fill amount instead.
class Slider : public Track {
public:
    float Value() const { return mValue; }
    /// Sets the value. It is clamped to the slider's range, and rounded if the slider only allows whole numbers.
    void SetValue(float value) { Change(value, /*notify=*/true); }
    void SetValueWithoutNotify(float value) { Change(value, /*notify=*/false); }
    /// Position of the value in the slider's range, from 0 to 1; 0 if the range is empty.
    float NormalizedValue() const { return InverseLerp(mMin, mMax, mValue); }
    void SetNormalizedValue(float part) { SetValue(Lerp(mMin, mMax, part)); }

    void SetRange(float min, float max);
    void SetFillRect(RectTransform* fill);

    FIELDS_AND_BASE(Slider, Track, mValue, mMin, mMax, mWholeNumbers, mFill)

protected:
    float HandleMiddle() const override { return NormalizedValue(); }
    void MoveHandleTo(float middle) override { SetNormalizedValue(middle); }
    void ShowValue() override;
    const RectTransform& TrackRect() const override;

    void Awake() override;

private:
    void Change(float value, bool notify);

    float mValue = 0;
    float mMin = 0, mMax = 1;
    bool mWholeNumbers = false;
    Ref<RectTransform> mFill;
};

}  // namespace Quillory
