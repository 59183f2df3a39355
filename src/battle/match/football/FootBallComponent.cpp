#include "battle/match/football/FootBallComponent.h"

namespace Quillory {

REGISTER_ENTITY_COMPONENT(FootBallComponent)

}  // namespace Quillory
