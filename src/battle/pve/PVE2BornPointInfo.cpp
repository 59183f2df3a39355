/*
 * Registers `PVE2BornPointInfo` as a scene component class, not an entity component.
 */
#include "battle/pve/PVE2BornPointInfo.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

REGISTER_COMPONENT(PVE2BornPointInfo)

}  // namespace Quillory
