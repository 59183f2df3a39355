#pragma once

#include <span>

#include "engine/content/EnumNames.h"
#include "engine/render/Camera.h"
#include "engine/ui/DrawItem.h"
#include "engine/ui/UIBehaviour.h"

namespace Quillory {

enum class RenderMode { Overlay, Camera, World };
ENUM_NAMES(RenderMode, "overlay", "camera", "world")

/// Draws the graphics on and below its object. One without another above it is a root: unless it stands in the world,
/// it fits its rectangle to the screen. A nested one sorts apart if it overrides sorting, and hides all below it while
/// it is disabled.
class Canvas final : public UIBehaviour {
public:
    /// The enabled roots, back to front: in the world and before cameras, then overlays; by sorting layer and order.
    static std::span<Canvas* const> Roots();
    /// On the object or above it.
    static Canvas* Nearest(const Transform& place);
    bool IsRoot() const;
    Canvas& Root() const;

    /// That of the root. Without its camera, "camera" acts as, and reads as, "overlay".
    RenderMode GetRenderMode() const;
    void SetRenderMode(RenderMode mode);
    /// That of the root, in whatever mode.
    Camera* WorldCamera() const { return Root().mCamera.Get(); }
    void SetWorldCamera(Camera* camera);
    /// The one that turns pixels into rays: none for an overlay; in the world, the main one unless another is set.
    Camera* EventCamera() const;
    /// Pixels a unit, as the root's `CanvasScaler` says.
    float ScaleFactor() const;

    bool OverrideSorting() const { return mOverrideSorting; }
    void SetOverrideSorting(bool apart);
    /// The own values while it is a root or overrides sorting; else those of the canvas that it sorts with.
    int SortingOrder() const { return SortingCanvas().mSortingOrder; }
    const std::string& SortingLayer() const { return SortingCanvas().mSortingLayer; }
    void SetSortingOrder(int order);
    void SetSortingLayer(std::string name);
    /// Replaces the list by the shown canvases that sort apart, back to front: those of one root, or of all.
    static void Sorted(std::vector<Canvas*>& sorted, const Canvas* root = nullptr);

    /// Of the root, back to front. Gathered when it is asked for after a change.
    const std::vector<DrawItem>& DrawList();
    /// The pixels that a rectangle in the root's units covers.
    Rect ToScreen(const Rect& rect) const;

    /// Fits a root to the screen and its camera now; every frame does so before its layouts.
    void Fit();

    FIELDS(Canvas, mRenderMode, mCamera, mPlaneDistance, mOverrideSorting, mSortingOrder, mSortingLayer)
    void OnFieldsWritten() override;

protected:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override;

private:
    /// What the rectangle was before the canvas took it over.
    struct OwnPlace {
        Vector2 anchorMin, anchorMax, pivot, at, size;
        Vector3 scale;
    };

    Canvas* Above() const;
    const Canvas& SortingCanvas() const;
    bool IsShown() const;
    void FitBefore(Camera& camera, float height);
    void GiveBackRectangle();

    RenderMode mRenderMode = RenderMode::Overlay;
    Ref<Camera> mCamera;
    float mPlaneDistance = 100;
    bool mOverrideSorting = false;
    int mSortingOrder = 0;
    std::string mSortingLayer = "Default";

    std::optional<OwnPlace> mOwnPlace;
    std::vector<DrawItem> mDrawList;
    uint64_t mDrawListRevision = 0;
};

}  // namespace Quillory
