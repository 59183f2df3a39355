/*
 * Answers layout measurements with stored sizes, where a negative number means "not set". The
 * setters request a new layout only if the value differs from the old one.
 */
#include "engine/ui/LayoutElement.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

LayoutSizes LayoutElement::Measure(Axis axis) {
    if (axis == Axis::Horizontal) return {mMinWidth, mWidth, mFlexibleWidth};
    return {mMinHeight, mHeight, mFlexibleHeight};
}

void LayoutElement::Set(float& field, float value) {
    if (std::exchange(field, value) != value) MarkLayout();
}

void LayoutElement::SetIgnoreLayout(bool ignore) {
    if (std::exchange(mIgnore, ignore) != ignore) MarkLayout();
}

REGISTER_COMPONENT(LayoutElement)

}  // namespace Quillory
