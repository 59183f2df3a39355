#pragma once

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// The scope of an actor's weapon. One action zooms in, another one zooms out.
class WeaponZoomComponent final : public IComponent {
public:
    /// The action that zooms in. 0 or less if the weapon has no scope.
    int32_t GetZoomActionID() const { return zoomActionID; }
    void SetZoomActionID(int32_t id) { zoomActionID = id; }
    int32_t GetCancelZoomActionID() const { return cancelZoomActionID; }
    void SetCancelZoomActionID(int32_t id) { cancelZoomActionID = id; }

    /// Input for the next fixed step. `IsTriggerZoom`: whether the player wants to zoom in. `IsNeedCancel`: whether to
    /// zoom out, even if the player wants to zoom in.
    bool IsTriggerZoom() const { return isTriggerZoom; }
    void SetIsTriggerZoom(bool on) { isTriggerZoom = on; }
    bool IsNeedCancel() const { return isNeedCancel; }
    void SetIsNeedCancel(bool cancel) { isNeedCancel = cancel; }

    /// Returns whether the weapon is zoomed in. `SetIsZooming` raises a `ZoomChangeEvent` before it changes the value.
    bool IsZooming() const { return isZooming; }
    void SetIsZooming(bool value);

    /// `ZoomIn` does nothing if the weapon is already zoomed in. `ZoomOut` does nothing if it isn't.
    void ZoomIn();
    void ZoomOut();

private:
    int32_t zoomActionID = 0, cancelZoomActionID = 0;
    bool isTriggerZoom = false, isNeedCancel = false, isZooming = false;
};

}  // namespace Quillory
