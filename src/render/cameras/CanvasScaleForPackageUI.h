#pragma once

#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasScaler.h"

namespace Quillory {

/// Copies one canvas's scaling settings to the root canvas of all windows, truncating the reference resolution to whole
/// pixels.
class CanvasScaleForPackageUI final : public Component {
public:
    /// The canvas to copy from. (It isn't a camera, despite its name.)
    Ref<Canvas> uiRootCamera;
    /// The scaler to copy from. By default, the one on `uiRootCamera`.
    Ref<CanvasScaler> uiRootCanvasScaler;
    float planeDistance = 12.5f;
    Vector2 referenceResolution{1920, 1080};
    float match = 1;
    ScreenMatchMode matchMode = ScreenMatchMode::Match;
    ScaleMode scaleMode = ScaleMode::Reference;

    FIELDS(CanvasScaleForPackageUI, uiRootCamera, uiRootCanvasScaler, planeDistance, referenceResolution, match,
           matchMode, scaleMode)

    /// Reads the settings from the canvas and its scaler.
    void Init();
    /// Applies the settings to the scaler of `stage`. Does nothing if it has no scaler.
    void SyncPackageUISettings(const Canvas* stage) const;

protected:
    void Awake() override { Init(); }
    void Start() override;
};

}  // namespace Quillory
