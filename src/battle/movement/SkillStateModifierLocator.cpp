#include "battle/movement/SkillStateModifierLocator.h"

#include "engine/base/NotBuiltYet.h"

namespace Quillory {

void SkillStateModifierLocator::ExistSkillSim(GameEntity&, int32_t, bool) {
    NotBuiltYet("SkillStateModifierLocator::ExistSkillSim");
}

}  // namespace Quillory
