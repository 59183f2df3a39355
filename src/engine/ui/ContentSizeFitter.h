#pragma once

#include "engine/content/EnumNames.h"
#include "engine/ui/UIBehaviour.h"

namespace Quillory {

enum class FitMode { None, Min, Preferred };
ENUM_NAMES(FitMode, "none", "least", "preferred")

/// Resizes its object's rectangle to the minimum or preferred size of the label, image or layout group on the same
/// object.
class ContentSizeFitter final : public UIBehaviour {
public:
    FitMode Fit(Axis axis) const { return axis == Axis::Horizontal ? mWidth : mHeight; }
    void SetFit(Axis axis, FitMode mode);

    /// Returns the size that the fitter sets along an axis; nothing if it doesn't set one.
    std::optional<float> FittedSize(Axis axis) const;
    /// Sets the size along an axis immediately.
    void Apply(Axis axis);

    FIELDS(ContentSizeFitter, mWidth, mHeight)
    void OnFieldsWritten() override { MarkLayout(); }

protected:
    void OnEnable() override;
    void OnDisable() override { MarkLayout(); }
    void OnRectangleResized() override { MarkLayout(); }

private:
    FitMode mWidth = FitMode::None;
    FitMode mHeight = FitMode::None;
};

}  // namespace Quillory
