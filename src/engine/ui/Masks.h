#pragma once

#include "engine/ui/IRaycastFilter.h"
#include "engine/ui/UIBehaviour.h"

namespace Quillory {

class Material;

/// Base of the two masks. They cut the pictures and the hits below their object, down to a canvas that sorts apart.
class MaskBase : public UIBehaviour, public IRaycastFilter {
public:
    /// Inside the rectangle.
    bool IsRaycastLocationValid(Vector2 pixel, const Camera* camera) override;

protected:
    void OnDisable() override;
};

/// Cuts at its rectangle; costs no draw.
class RectMask : public MaskBase {
protected:
    void OnEnable() override;
};

/// Cuts to the shape of the graphic on its object.
class StencilMask : public MaskBase {
public:
    /// How many of them lie above the object, up to its sorting canvas.
    static int DepthAbove(const Transform& place);

    /// Enabled, and with an enabled graphic.
    bool Masks() const;
    /// Whether the graphic is seen too.
    bool ShowGraphic() const { return mShowGraphic; }

    FIELDS(StencilMask, mShowGraphic)
    void OnFieldsWritten() override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class DrawListBuilder;

    /// With which the graphic is drawn once more, after the children.
    Material& UndoMaterial(Material& base, int depth);

    bool mShowGraphic = true;
    std::shared_ptr<Material> mUndo;
};

}  // namespace Quillory
