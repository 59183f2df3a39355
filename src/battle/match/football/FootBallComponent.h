#pragma once

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// On the ball.
class FootBallComponent final : public IComponent {
public:
    /// A holder's side, as the local player sees it.
    enum class FootballCamp { Friend = 0, Enemy = 1, None = 2 };

    bool isGround = true;
    /// It flies after a kick.
    bool isMove = false;
    /// Who holds it, and who held it last; 0 for nobody.
    int32_t curPlayerIndex = 0;
    int32_t lastPlayerIndex = 0;
    FootballCamp curFootballCamp = FootballCamp::None;
    FootballCamp preFootballCamp = FootballCamp::None;
    /// It may be caught, or score.
    bool canCatch = true;
    /// It is still to be set on the ground.
    bool isInit = true;
};

}  // namespace Quillory
