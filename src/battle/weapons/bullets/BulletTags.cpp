#include "battle/weapons/bullets/BulletTags.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(TagMonsterBulletComponent)
REGISTER_ENTITY_COMPONENT(TagRoleBulletComponent)

}  // namespace Quillory
