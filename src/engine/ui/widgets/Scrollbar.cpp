/*
 * Converts between the bar's value and the place of its handle, notifying listeners only if the
 * clamped value differs.
 */
#include "engine/ui/widgets/Scrollbar.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

void Scrollbar::SetValue(float value) {
    const float before = mValue;
    SetValueWithoutNotify(value);
    if (mValue != before) onValueChanged.Invoke(mValue);
}

void Scrollbar::SetValueWithoutNotify(float value) {
    value = Clamp01(value);
    if (std::exchange(mValue, value) != value) ShowValue();
}

void Scrollbar::SetSize(float size) {
    if (std::exchange(mSize, size) != size) ShowValue();
}

void Scrollbar::MoveHandleTo(float middle) {
    // Inverts HandleMiddle: with size 0.2, a middle of 0.7 gives (0.7 - 0.1) / 0.8 = 0.75. A
    // full-length handle can't move, and would divide by zero.
    if (Size() < 1) SetValue((middle - Size() / 2) / (1 - Size()));
}

void Scrollbar::ShowValue() {
    const float middle = HandleMiddle();
    if (RectTransform* handle = HandleRect()) AnchorToSection(*handle, middle - Size() / 2, middle + Size() / 2);
}

REGISTER_COMPONENT(Scrollbar)

}  // namespace Quillory
