#include "battle/weapons/ParabolaComponent.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(ParabolaComponent)

}  // namespace Quillory
