#include "battle/pve/PVE2MonsterDataComponent.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(PVE2MonsterDataComponent)

}  // namespace Quillory
