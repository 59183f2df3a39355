#include "battle/match/scenery/NavAreaCost.h"

#include "engine/physics/Collider.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

Bounds NavAreaCost::GetAABB() const {
    const auto* box = GetComponent<BoxCollider>();
    if (!box) return {};
    return Bounds::OfSize(GetTransform().TransformPoint(box->Center()),
                          Abs(Scale(box->Size(), GetTransform().LossyScale())));
}

REGISTER_COMPONENT(NavAreaCost)

}  // namespace Quillory
