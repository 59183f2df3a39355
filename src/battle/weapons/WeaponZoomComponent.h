#pragma once

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// The scope of an actor's weapon. One action zooms in, and another one out.
class WeaponZoomComponent final : public IComponent {
public:
    /// The action that zooms in; 0 or less for a weapon without a scope.
    int32_t GetZoomActionID() const { return zoomActionID; }
    void SetZoomActionID(int32_t id) { zoomActionID = id; }
    int32_t GetCancelZoomActionID() const { return cancelZoomActionID; }
    void SetCancelZoomActionID(int32_t id) { cancelZoomActionID = id; }

    /// Whether the player wishes to zoom, and whether a cancel waits; the next fixed step handles them in this order.
    bool IsTriggerZoom() const { return isTriggerZoom; }
    void SetIsTriggerZoom(bool wanted) { isTriggerZoom = wanted; }
    bool IsNeedCancel() const { return isNeedCancel; }
    void SetIsNeedCancel(bool cancel) { isNeedCancel = cancel; }

    /// Whether the zoom action was asked for and not stopped. The event of a change comes ahead of it.
    bool IsZooming() const { return isZooming; }
    void SetIsZooming(bool value);

    /// Each of these two queues its action, unless the weapon is so already.
    void ZoomIn();
    void ZoomOut();

private:
    int32_t zoomActionID = 0, cancelZoomActionID = 0;
    bool isTriggerZoom = false, isNeedCancel = false, isZooming = false;
};

}  // namespace Quillory
