#pragma once

#include "engine/shapes/ShapeDrawer.h"
#include "render/vectorgraph/VectorGraphDrawer.h"

namespace Quillory {

/// A set of figures that are drawn together, for one camera.
class VectorGraphOperation final : public ShapeDrawer {
public:
    std::vector<Ref<VectorGraphDrawer>> vectorGraphDrawers;
    /// Number of figures to draw; 0 for all.
    int32_t updateCnt = 0;

    FIELDS_AND_BASE(VectorGraphOperation, ShapeDrawer, vectorGraphDrawers, updateCnt)

    void Init(Camera* camera);
    void UnInit() { m_curCamera = nullptr; }
    /// Shows or hides the figures, for the camera that was passed to `Init`.
    void SetVectorGraphActive(bool isActive);
    /// Updates the figures of the crosshair with the current values of the animations for shooting and moving.
    void UpdateCrossHairDrawer();
    /// Sets the colour of all figures, but keeps their alpha.
    void ChangeDrawerColor(const Color& color);
    void SetUpdateCnt(int32_t value) { updateCnt = value; }

    void DrawShapes(Camera& camera) override;
    /// Draws a preview of all figures. Works without `Init`.
    void EditorDrawShapes(Camera& camera);

private:
    Ref<Camera> m_curCamera;
    bool isGraphShow = false;
};

}  // namespace Quillory
