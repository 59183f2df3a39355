#include "battle/match/scenery/StaticObstacleAgent.h"

#include "engine/render/DebugDraw.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/Transform.h"

namespace Quillory {

void StaticObstacleAgent::DrawSelected() const {
    if (eType == LocalObstacleType::Line) DebugDraw::Line(WallStart, WallEnd, {0, 1, 1, 1});
    else DebugDraw::Sphere(GetTransform().Position(), Radius, {0, 0, 1, 1});
}

REGISTER_COMPONENT(StaticObstacleAgent)

}  // namespace Quillory
