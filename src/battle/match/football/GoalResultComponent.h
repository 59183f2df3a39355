#pragma once

#include "battle/match/Announceable.h"
#include "ecs/world/GameComponents.h"

namespace Quillory {

/// Attached to the football. If `IsNew` is true, a player standing next to the ball requests it in the next step,
/// unless somebody is holding the ball. This is used, for example, after the server has rejected a goal.
class GoalResultComponent final : public IComponent, public Announceable {
public:
    /// Game time at which a goal is considered rejected if the server hasn't answered. 0 if no answer is expected.
    double deadline = 0;
};

}  // namespace Quillory
