#pragma once

#include "engine/shapes/ShapeDrawer.h"
#include "render/vectorgraph/VectorGraphDrawer.h"

namespace Quillory {

/// Figures that are drawn together, for one camera.
class VectorGraphOperation final : public ShapeDrawer {
public:
    std::vector<Ref<VectorGraphDrawer>> vectorGraphDrawers;

    void Init(Camera* camera);
    void UnInit() { m_curCamera = nullptr; }
    /// For the camera of `Init`; nothing when it is so already.
    void SetVectorGraphActive(bool isActive);
    void DrawShapes(Camera& camera) override;

    FIELDS_AND_BASE(VectorGraphOperation, ShapeDrawer, vectorGraphDrawers)

private:
    Ref<Camera> m_curCamera;
    bool isGraphShow = false;
};

}  // namespace Quillory
