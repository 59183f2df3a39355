#include "engine/ui/CanvasScaler.h"

#include "engine/scene/ComponentClass.h"
#include "engine/ui/Canvas.h"

namespace Quillory {

float CanvasScaler::ScaleFor(Vector2 screen) const {
    const float across = screen.x / referenceResolution.x, up = screen.y / referenceResolution.y;
    float scale = scaleFactor;
    if (mode == ScaleMode::Reference) {
        const float part = Clamp01(match);
        scale = screenMatch == ScreenMatchMode::Expand   ? std::min(across, up)
                : screenMatch == ScreenMatchMode::Shrink ? std::max(across, up)
                                                         : std::pow(across, 1 - part) * std::pow(up, part);
    }
    return std::isfinite(scale) && scale >= 0.001f ? scale : 1;
}

void CanvasScaler::FitCanvas() const {
    if (Canvas* canvas = Rectangle().roles.canvas.Get()) canvas->Fit();
}

REGISTER_COMPONENT(CanvasScaler)

}  // namespace Quillory
