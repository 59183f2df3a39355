#include "battle/match/scenery/PVE2BornPointInfo.h"

#include "engine/render/DebugDraw.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/Transform.h"

namespace Quillory {

void PVE2BornPointInfo::DrawSelected() const {
    DebugDraw::Sphere(GetTransform().Position(), Radius, {0, 1, 0, 1});
}

REGISTER_COMPONENT(PVE2BornPointInfo)

}  // namespace Quillory
