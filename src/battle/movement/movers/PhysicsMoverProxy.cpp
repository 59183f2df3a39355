#include "battle/movement/movers/PhysicsMoverProxy.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

REGISTER_COMPONENT(MovePathList)
REGISTER_COMPONENT(PhysicsMoverProxy)

}  // namespace Quillory
