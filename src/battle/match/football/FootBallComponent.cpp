#include "battle/match/football/FootBallComponent.h"

#include "ecs/world/GameEntity.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(FootBallComponent)

}  // namespace Quillory
