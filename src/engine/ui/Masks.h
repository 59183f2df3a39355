#pragma once

#include "engine/ui/IRaycastFilter.h"
#include "engine/ui/UIBehaviour.h"

namespace Quillory {

class Material;

/// Base class of `RectMask` and `StencilMask`. A mask clips the graphics on all descendants of its object, and rejects
/// pointer hits outside the mask. Nested canvases that override sorting aren't affected.
class MaskBase : public UIBehaviour, public IRaycastFilter {
public:
    /// Returns whether the pixel is inside the mask's rectangle.
    bool IsRaycastLocationValid(Vector2 pixel, const Camera* camera) override;

protected:
    void OnDisable() override;
};

/// A mask that clips to its own rectangle. Needs no draw call.
class RectMask : public MaskBase {
protected:
    void OnEnable() override;
};

/// A mask with the shape of the graphic on the same object, such as an image.
class StencilMask : public MaskBase {
public:
    /// Returns the number of stencil masks that clip the object. The search ends at a canvas that overrides sorting,
    /// because masks on its ancestors have no effect.
    static int DepthAbove(const Transform& transform);

    /// Returns whether the mask has an effect: both the mask and its graphic must be enabled.
    bool HasEffect() const;
    /// Whether the mask's own graphic is visible.
    bool ShowGraphic() const { return mShowGraphic; }

    FIELDS(StencilMask, mShowGraphic)
    void OnFieldsWritten() override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class DrawListBuilder;

    /// Returns the material that clears the mask's stencil bit. The mask's graphic is drawn a second time with this
    /// material, after all its descendants.
    Material& UndoMaterial(Material& base, int depth);

    bool mShowGraphic = true;
    std::shared_ptr<Material> mUndo;
};

}  // namespace Quillory
