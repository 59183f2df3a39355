#include "engine/ui/ContentSizeFitter.h"

#include "engine/scene/ComponentClass.h"
#include "engine/ui/LayoutRebuilder.h"

namespace Quillory {

void ContentSizeFitter::SetFit(Axis axis, FitMode mode) {
    if (std::exchange(axis == Axis::Horizontal ? mWidth : mHeight, mode) != mode) MarkLayout();
}

std::optional<float> ContentSizeFitter::FittedSize(Axis axis) const {
    if (Fit(axis) == FitMode::None) return std::nullopt;
    const LayoutSizes sizes = LayoutRebuilder::SizesOf(Rectangle(), axis);
    return Fit(axis) == FitMode::Min ? sizes.min : sizes.preferred;
}

void ContentSizeFitter::Apply(Axis axis) {
    if (const std::optional<float> size = FittedSize(axis)) Rectangle().SetSize(axis, *size);
}

void ContentSizeFitter::OnEnable() {
    Rectangle().roles.fitter = this;
    MarkLayout();
}

REGISTER_COMPONENT(ContentSizeFitter)

}  // namespace Quillory
