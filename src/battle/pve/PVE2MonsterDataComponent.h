#pragma once

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// What the monsters of a battle share; on the scene entity.
class PVE2MonsterDataComponent final : public IComponent {
public:
    /// The monsters of the crowd who play their death action; their `ActionV2Component` counts them.
    int32_t CurrentMonsterDeadAction = 0;
};

}  // namespace Quillory
