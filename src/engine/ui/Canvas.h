#pragma once

#include <span>

#include "engine/content/EnumNames.h"
#include "engine/render/Camera.h"
#include "engine/ui/DrawItem.h"
#include "engine/ui/UIBehaviour.h"

namespace Quillory {

enum class RenderMode { Overlay, Camera, World };
ENUM_NAMES(RenderMode, "overlay", "camera", "world")

/// Draws the graphics on the same object and all its descendants. Disabling the canvas hides them. A canvas without a
/// parent canvas is a root canvas: it fits its rectangle to the screen, unless it is in world space. A nested canvas is
/// drawn as part of its parent canvas, unless it overrides sorting.
class Canvas final : public UIBehaviour {
public:
    /// Returns the enabled root canvases, back to front. They are sorted by camera depth, with overlays in front, then
    /// by sorting layer and sorting order.
    static std::span<Canvas* const> Roots();
    /// Returns the nearest canvas on the object or its ancestors; null if there is none.
    static Canvas* Nearest(const Transform& transform);
    bool IsRoot() const;
    Canvas& Root() const;

    /// Returns the mode of the root canvas. `RenderMode::Camera` is treated as `Overlay` while no camera is set.
    RenderMode GetRenderMode() const;
    void SetRenderMode(RenderMode mode);
    /// Returns the camera that is set for the root canvas, regardless of the render mode.
    Camera* WorldCamera() const { return Root().mCamera.Get(); }
    void SetWorldCamera(Camera* camera);
    /// Returns the camera that converts screen positions to rays. This is the main camera if no camera is set. Null for
    /// an overlay.
    Camera* EventCamera() const;
    /// Returns the pixels per unit, as set by the root's `CanvasScaler`.
    float ScaleFactor() const;

    bool OverrideSorting() const { return mOverrideSorting; }
    void SetOverrideSorting(bool separate);
    /// Unless the canvas overrides sorting, this and `SortingLayer` return the values of the parent canvas.
    int SortingOrder() const { return SortingCanvas().mSortingOrder; }
    const std::string& SortingLayer() const { return SortingCanvas().mSortingLayer; }
    void SetSortingOrder(int order);
    void SetSortingLayer(std::string name);
    /// Replaces the contents of `sorted` with the visible root canvases, and the nested ones that override sorting,
    /// back to front. If `root` is set, only includes this root canvas and its nested ones.
    static void CollectSorted(std::vector<Canvas*>& sorted, const Canvas* root = nullptr);

    /// Returns the draw calls of the root canvas, back to front. The list is only rebuilt after a change.
    const std::vector<DrawItem>& DrawList();
    /// Converts a rectangle from the units of the root canvas to pixels.
    Rect ToScreen(const Rect& rect) const;

    /// Fits a root canvas to the screen and its camera. This also happens in each frame, before layouts are rebuilt.
    void Fit();

    FIELDS(Canvas, mRenderMode, mCamera, mPlaneDistance, mOverrideSorting, mSortingOrder, mSortingLayer)
    void OnFieldsWritten() override;

protected:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override;

private:
    /// Original values of the rectangle, before `Fit` changed them. They are restored when a root canvas becomes a
    /// nested one.
    struct SavedRectangle {
        Vector2 anchorMin, anchorMax, pivot, at, size;
        Vector3 scale;
    };

    Canvas* ParentCanvas() const;
    const Canvas& SortingCanvas() const;
    bool IsShown() const;
    /// Places the canvas in front of the camera, so that it fills the camera's view. `height` is the height of the
    /// canvas in its own units.
    void FitToCamera(Camera& camera, float height);
    void RestoreRectangle();

    RenderMode mRenderMode = RenderMode::Overlay;
    Ref<Camera> mCamera;
    float mPlaneDistance = 100;
    bool mOverrideSorting = false;
    int mSortingOrder = 0;
    std::string mSortingLayer = "Default";

    std::optional<SavedRectangle> mSavedRectangle;
    std::vector<DrawItem> mDrawList;
    uint64_t mDrawListRevision = 0;
};

}  // namespace Quillory
