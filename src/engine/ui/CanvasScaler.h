#pragma once

#include "engine/content/EnumNames.h"
#include "engine/ui/UIBehaviour.h"

namespace Quillory {

enum class ScaleMode { Constant, Reference };
ENUM_NAMES(ScaleMode, "constant", "reference")

/// Scaling on a screen whose aspect ratio differs from the reference: `Match` blends between keeping the reference's
/// width and its height, `Expand` never makes the canvas smaller than the reference, `Shrink` never larger.
enum class ScreenMatchMode { Match, Expand, Shrink };
ENUM_NAMES(ScreenMatchMode, "match", "expand", "shrink")

/// Sets the pixels per unit of the root canvas on its object. Changes take effect in the same frame.
class CanvasScaler final : public UIBehaviour {
public:
    ScaleMode mode = ScaleMode::Reference;
    /// Pixels per unit for `ScaleMode::Constant`.
    float scaleFactor = 1;
    Vector2 referenceResolution{1920, 1080};
    ScreenMatchMode screenMatch = ScreenMatchMode::Expand;
    /// For `ScreenMatchMode::Match`: 0 keeps the reference's width, 1 its height.
    float match = 0;

    FIELDS(CanvasScaler, mode, scaleFactor, referenceResolution, screenMatch, match)

    /// Returns the pixels per unit on a screen of that size. Always above 0, even if the fields are invalid.
    float ScaleFor(Vector2 screen) const;

protected:
    void OnEnable() override { FitCanvas(); }

private:
    void FitCanvas() const;
};

}  // namespace Quillory
