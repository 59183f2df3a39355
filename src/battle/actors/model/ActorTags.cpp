#include "battle/actors/model/ActorTags.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(TagCanBeHurtComponent)
REGISTER_ENTITY_COMPONENT(TagRoleTypeComponent)
REGISTER_ENTITY_COMPONENT(TagMonsterTypeComponent)
REGISTER_ENTITY_COMPONENT(TagDoorTypeComponent)
REGISTER_ENTITY_COMPONENT(RenderRotateComponent)

}  // namespace Quillory
