#pragma once

#include "engine/content/EnumNames.h"
#include "engine/ui/UIBehaviour.h"

namespace Quillory {

enum class FitMode { None, Least, Preferred };
ENUM_NAMES(FitMode, "none", "least", "preferred")

/// Gives its rectangle the size that the label, image or group on its object asks for.
class ContentSizeFitter final : public UIBehaviour {
public:
    FitMode Fit(Axis axis) const { return axis == Axis::Horizontal ? mWidth : mHeight; }
    void SetFit(Axis axis, FitMode mode);

    /// None on an axis that it leaves alone.
    std::optional<float> FittedSize(Axis axis) const;
    /// That axis now.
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
