/*
 * Registers the component that holds an object's last sent pose.
 */
#include "battle/movement/sync/DirectSyncObjectStateComponent.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(DirectSyncObjectStateComponent)

}  // namespace Quillory
