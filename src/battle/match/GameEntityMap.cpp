#include "battle/match/GameEntityMap.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

void GameEntityMap::SetEntity(GameEntity* entity) {
    mEntity = entity;
    mEntityIndex = entity ? entity->Index() : 0;
}

REGISTER_COMPONENT(GameEntityMap)

}  // namespace Quillory
