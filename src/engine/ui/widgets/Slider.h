#pragma once

#include "engine/ui/widgets/Track.h"

namespace Quillory {

/// A number in a range. Its "fill" is stretched up to the value; a filled image there gets the amount instead.
class Slider : public Track {
public:
    float Value() const { return mValue; }
    /// Into the range, and to a whole number where it takes only those.
    void SetValue(float value) { Change(value, true); }
    void SetValueWithoutNotify(float value) { Change(value, false); }
    /// 0 to 1; 0 for a range without length.
    float NormalizedValue() const { return InverseLerp(mMin, mMax, mValue); }
    void SetNormalizedValue(float part) { SetValue(Lerp(mMin, mMax, part)); }

    void SetRange(float min, float max);
    void SetFillRect(RectTransform* fill);

    FIELDS_AND_BASE(Slider, Track, mValue, mMin, mMax, mWholeNumbers, mFill)

protected:
    float HandleMiddle() const override { return NormalizedValue(); }
    void MoveHandleTo(float middle) override { SetNormalizedValue(middle); }
    void ShowValue() override;
    const RectTransform& Way() const override;

    void Awake() override;

private:
    void Change(float value, bool notify);

    float mValue = 0;
    float mMin = 0, mMax = 1;
    bool mWholeNumbers = false;
    Ref<RectTransform> mFill;
};

}  // namespace Quillory
