#pragma once

#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasScaler.h"

namespace Quillory {

/// Gives the canvas of all windows the scaling of another one, with a design resolution in whole pixels.
class CanvasScaleForPackageUI final : public Component {
public:
    Ref<Canvas> uiRootCamera;
    /// The scaler to copy from; none for that of the canvas.
    Ref<CanvasScaler> uiRootCanvasScaler;
    float planeDistance = 12.5f;
    Vector2 referenceResolution{1920, 1080};
    float match = 1;
    ScreenMatchMode matchMode = ScreenMatchMode::Match;
    ScaleMode scaleMode = ScaleMode::Reference;

    FIELDS(CanvasScaleForPackageUI, uiRootCamera, uiRootCanvasScaler, planeDistance, referenceResolution, match,
           matchMode, scaleMode)

    /// Takes over what the canvas and its scaler have.
    void Init();
    /// Copies the canvas and its scaler; does nothing for a canvas without a scaler.
    void SyncPackageUISettings(const Canvas* stage) const;

protected:
    void Awake() override { Init(); }
    void Start() override;
};

}  // namespace Quillory
