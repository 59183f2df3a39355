#pragma once

#include "battle/match/Announced.h"
#include "ecs/world/GameComponents.h"

namespace Quillory {

/// New when the server has refused a goal; on the ball.
class GoalResultComponent final : public IComponent, public Announced {};

}  // namespace Quillory
