#pragma once

#include "engine/shapes/ShapeDrawer.h"
#include "render/vectorgraph/VectorGraphDrawer.h"

namespace Quillory {

/// Figures that are drawn together, for one camera.
class VectorGraphOperation final : public ShapeDrawer {
public:
    std::vector<Ref<VectorGraphDrawer>> vectorGraphDrawers;
    /// How many of the figures are drawn; 0 for all.
    int32_t updateCnt = 0;

    FIELDS_AND_BASE(VectorGraphOperation, ShapeDrawer, vectorGraphDrawers, updateCnt)

    void Init(Camera* camera);
    void UnInit() { m_curCamera = nullptr; }
    /// Shows or hides the figures for the camera of `Init`; does nothing when they are so already.
    void SetVectorGraphActive(bool isActive);
    /// Shows in the figures what the animations have done.
    void UpdateCrossHairDrawer();
    /// Colours all figures; each keeps its opacity.
    void ChangeDrawerColor(const Color& color);
    void SetUpdateCnt(int32_t value) { updateCnt = value; }

    void DrawShapes(Camera& camera) override;
    /// A preview of all figures, which needs no `Init`.
    void EditorDrawShapes(Camera& camera);

private:
    Ref<Camera> m_curCamera;
    bool isGraphShow = false;
};

}  // namespace Quillory
