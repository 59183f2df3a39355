#pragma once

#include "battle/match/Announced.h"
#include "ecs/world/GameComponents.h"

namespace Quillory {

/// On the ball; new when the server has refused a goal.
class GoalResultComponent final : public IComponent, public Announced {};

}  // namespace Quillory
