/*
 * Keeps a number within a range and shows it through a fill and a handle. Both setters go through
 * Change, which rounds, clamps, redraws and then notifies if asked.
 */
#include "engine/ui/widgets/Slider.h"

#include "engine/scene/ComponentClass.h"
#include "engine/ui/graphics/Image.h"

namespace Quillory {

void Slider::Awake() {
    Track::Awake();
    SetValueWithoutNotify(mValue);
}

void Slider::Change(float value, bool notify) {
    // NaN would pass through the clamp and differ from itself in the comparison below.
    if (std::isnan(value)) return;
    if (mWholeNumbers) value = float(RoundHalfEven(value));
    // The range may run backwards, but std::clamp needs its lower bound first.
    value = std::clamp(value, std::min(mMin, mMax), std::max(mMin, mMax));
    if (std::exchange(mValue, value) == value) return;
    ShowValue();
    if (notify) onValueChanged.Invoke(value);
}

void Slider::SetRange(float min, float max) {
    mMin = min;
    mMax = max;
    SetValue(mValue);
    // The value may stay the same while its position moves: 5 is halfway in 0 to 10, but a quarter
    // of 0 to 20.
    ShowValue();
}

void Slider::SetFillRect(RectTransform* fill) {
    mFill = fill;
    ShowValue();
}

const RectTransform& Slider::TrackRect() const {
    const RectTransform* track = !HandleRect() && mFill ? mFill->Parent() : nullptr;
    return track ? *track : Track::TrackRect();
}

void Slider::ShowValue() {
    const float part = NormalizedValue();
    if (mFill) {
        auto* image = mFill->GetComponent<Image>();
        const bool filled = image && image->Type() == ImageType::Filled;
        if (filled) image->SetFillAmount(part);
        // A filled image spans the whole track, since its fill amount already does the cropping.
        AnchorToSection(*mFill, 0, filled ? 1 : part);
    }
    if (RectTransform* handle = HandleRect()) AnchorToSection(*handle, part, part);
}

REGISTER_COMPONENT(Slider)

}  // namespace Quillory
