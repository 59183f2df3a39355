#include "render/vectorgraph/VectorGraphOperation.h"

#include "engine/base/NotBuiltYet.h"
#include "engine/render/Camera.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

void VectorGraphOperation::Init(Camera* camera) {
    m_curCamera = camera;
}

void VectorGraphOperation::SetVectorGraphActive(bool isActive) {
    if (std::exchange(isGraphShow, isActive) == isActive) return;
    if (isActive) Register(m_curCamera.Get());
    else Unregister();
}

void VectorGraphOperation::DrawShapes(Camera&) {
    NotBuiltYet("VectorGraphOperation::DrawShapes");
}

REGISTER_COMPONENT(VectorGraphDrawer)
REGISTER_COMPONENT(VectorGraphOperation)

}  // namespace Quillory
