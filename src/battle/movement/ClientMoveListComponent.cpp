#include "battle/movement/ClientMoveListComponent.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(ClientMoveListComponent)

}  // namespace Quillory
