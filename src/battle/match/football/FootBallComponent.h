#pragma once

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// The state of a ball; on its entity.
class FootBallComponent final : public IComponent {
public:
    /// A holder's side, as the local player sees it.
    enum class FootballCamp { Friend = 0, Enemy = 1, None = 2 };

    bool isGround = true;
    /// Whether the ball flies after a kick.
    bool isMove = false;
    /// The index of who holds the ball, and of who held it last; 0 for nobody.
    int32_t curPlayerIndex = 0;
    int32_t lastPlayerIndex = 0;
    FootballCamp curFootballCamp = FootballCamp::None;
    FootballCamp preFootballCamp = FootballCamp::None;
    /// Whether the ball may be caught, or score.
    bool canCatch = true;
    /// Whether the ball is still to be set on the ground.
    bool isInit = true;
};

}  // namespace Quillory
