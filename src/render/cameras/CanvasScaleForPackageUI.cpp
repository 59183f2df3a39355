#include "render/cameras/CanvasScaleForPackageUI.h"

#include "engine/scene/ComponentClass.h"
#include "ui/framework/windows/UIManager.h"

namespace Quillory {

void CanvasScaleForPackageUI::Init() {
    // Despite its name, `uiRootCamera` is a canvas. `SyncPackageUISettings` uses some of its settings for another
    // canvas.
    if (const Canvas* canvas = uiRootCamera.Get()) {
        planeDistance = canvas->GetTransform().Position().z;
        if (!uiRootCanvasScaler) uiRootCanvasScaler = canvas->GetComponent<CanvasScaler>();
    }
    if (!uiRootCanvasScaler) return;
    match = uiRootCanvasScaler->match;
    scaleMode = uiRootCanvasScaler->mode;
    matchMode = uiRootCanvasScaler->screenMatch;
    referenceResolution = uiRootCanvasScaler->referenceResolution;
}

void CanvasScaleForPackageUI::Start() {
    SyncPackageUISettings(UIManager::RootCanvas());
}

void CanvasScaleForPackageUI::SyncPackageUISettings(const Canvas* stage) const {
    auto* scaler = stage ? stage->GetComponent<CanvasScaler>() : nullptr;
    if (!scaler) return;
    scaler->referenceResolution = {std::trunc(referenceResolution.x), std::trunc(referenceResolution.y)};
    scaler->mode = scaleMode;
    scaler->screenMatch = matchMode;
}

REGISTER_COMPONENT(CanvasScaleForPackageUI)

}  // namespace Quillory
