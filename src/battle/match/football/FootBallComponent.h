#pragma once

#include "ecs/world/GameComponents.h"

namespace Quillory {

/// State of a football. Attached to its entity.
class FootBallComponent final : public IComponent {
public:
    /// The side that has the ball, from the local player's point of view.
    enum class FootballCamp { Friend = 0, Enemy = 1, None = 2 };

    bool isGround = true;
    /// Whether the ball is flying after a kick.
    bool isMove = false;
    /// Index of the player who holds the ball, or 0.
    int32_t curPlayerIndex = 0;
    /// Index of the player who last held the ball, or 0.
    int32_t lastPlayerIndex = 0;
    FootballCamp curFootballCamp = FootballCamp::None;
    FootballCamp preFootballCamp = FootballCamp::None;
    /// Whether players can catch the ball and score with it.
    bool canCatch = true;
    /// Whether the ball still has to be placed on the ground.
    bool isInit = true;
};

}  // namespace Quillory
