/*
 * Registers the kill counter as an entity component; its methods are inline.
 */
#include "battle/pve/PVE2BattleDataComponent.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(PVE2BattleDataComponent)

}  // namespace Quillory
