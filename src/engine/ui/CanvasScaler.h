#pragma once

#include "engine/content/EnumNames.h"
#include "engine/ui/UIBehaviour.h"

namespace Quillory {

enum class ScaleMode { Constant, Reference };
ENUM_NAMES(ScaleMode, "constant", "reference")

/// How a canvas adapts to a screen whose aspect ratio differs from that of the reference resolution. `Match` keeps the
/// width or the height of the reference resolution, or blends between the two. With `Expand`, the canvas is never
/// smaller than the reference resolution; with `Shrink`, it is never larger.
enum class ScreenMatchMode { Match, Expand, Shrink };
ENUM_NAMES(ScreenMatchMode, "match", "expand", "shrink")

/// Attached to a root canvas. Sets how many pixels a unit of the canvas covers. Changes take effect in the same frame.
class CanvasScaler final : public UIBehaviour {
public:
    ScaleMode mode = ScaleMode::Reference;
    /// Pixels per unit for `ScaleMode::Constant`.
    float scaleFactor = 1;
    Vector2 referenceResolution{1920, 1080};
    ScreenMatchMode screenMatch = ScreenMatchMode::Expand;
    /// For `ScreenMatchMode::Match`: 0 to keep the width of the reference resolution, 1 to keep its height.
    float match = 0;

    FIELDS(CanvasScaler, mode, scaleFactor, referenceResolution, screenMatch, match)

    /// Returns the pixels per unit on a screen of the given size. Always above 0, even if the fields are invalid.
    float ScaleFor(Vector2 screen) const;

protected:
    void OnEnable() override { FitCanvas(); }

private:
    void FitCanvas() const;
};

}  // namespace Quillory
