#pragma once

#include "engine/ui/IRaycastFilter.h"
#include "engine/ui/UIBehaviour.h"

namespace Quillory {

class Material;

/// Base class of `RectMask` and `StencilMask`. A mask clips all graphics below its object, and also their pointer hits.
/// Canvases that are sorted separately are not affected.
class MaskBase : public UIBehaviour, public IRaycastFilter {
public:
    /// Returns whether the pixel is inside the rectangle.
    bool IsRaycastLocationValid(Vector2 pixel, const Camera* camera) override;

protected:
    void OnDisable() override;
};

/// Clips to its rectangle. Needs no draw call.
class RectMask : public MaskBase {
protected:
    void OnEnable() override;
};

/// Clips to the shape of the graphic on its object.
class StencilMask : public MaskBase {
public:
    /// Returns the number of stencil masks above the object, up to the canvas that it is sorted with.
    static int DepthAbove(const Transform& place);

    /// Returns whether the mask has an effect: it needs an enabled graphic, and must be enabled itself.
    bool Masks() const;
    /// Whether the graphic is visible, too.
    bool ShowGraphic() const { return mShowGraphic; }

    FIELDS(StencilMask, mShowGraphic)
    void OnFieldsWritten() override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class DrawListBuilder;

    /// Returns the material for drawing the graphic again after the children, which clears the mask's stencil bit.
    Material& UndoMaterial(Material& base, int depth);

    bool mShowGraphic = true;
    std::shared_ptr<Material> mUndo;
};

}  // namespace Quillory
