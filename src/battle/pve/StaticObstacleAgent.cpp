/*
 * Registers `StaticObstacleAgent` as a component class; the header declares it.
 */
#include "battle/pve/StaticObstacleAgent.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

REGISTER_COMPONENT(StaticObstacleAgent)

}  // namespace Quillory
