#pragma once

#include "engine/content/EnumNames.h"
#include "engine/ui/UIBehaviour.h"

namespace Quillory {

enum class ScaleMode { Constant, Reference };
ENUM_NAMES(ScaleMode, "constant", "reference")

/// On a screen of another shape: a blend of width and height is kept, or the canvas is never smaller, or never larger
/// than the reference.
enum class ScreenMatchMode { Match, Expand, Shrink };
ENUM_NAMES(ScreenMatchMode, "match", "expand", "shrink")

/// Says how many pixels a unit of the root canvas on its object is. The canvas follows a change in the same frame.
class CanvasScaler final : public UIBehaviour {
public:
    ScaleMode mode = ScaleMode::Reference;
    /// For the constant mode.
    float scaleFactor = 1;
    Vector2 referenceResolution{1920, 1080};
    ScreenMatchMode screenMatch = ScreenMatchMode::Expand;
    /// 0 keeps the reference's width, 1 its height.
    float match = 0;

    FIELDS(CanvasScaler, mode, scaleFactor, referenceResolution, screenMatch, match)

    /// Above 0, whatever the fields hold.
    float ScaleFor(Vector2 screen) const;

protected:
    void OnEnable() override { FitCanvas(); }

private:
    void FitCanvas() const;
};

}  // namespace Quillory
