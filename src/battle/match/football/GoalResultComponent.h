#pragma once

#include "battle/match/Announceable.h"
#include "ecs/world/GameComponents.h"

namespace Quillory {

/// Attached to the football. `IsNew` is true if the ball has become free, for example after the server has rejected a
/// goal. In the next step, a player standing next to the ball then requests it.
class GoalResultComponent final : public IComponent, public Announceable {
public:
    /// Game time at which a goal is considered rejected if the server hasn't answered. 0 if no answer is expected.
    double deadline = 0;
};

}  // namespace Quillory
