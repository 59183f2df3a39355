#pragma once

#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameEntity.h"

namespace Quillory {

/// Starts the players' landing, and lets each go the way of the team mate whom he follows. The battle world does not
/// run it: the server starts the landing itself, and expects none of these velocities.
class BattleRoyaleFollowSystem final : public ISystem, public IExecuteSystem {
public:
    void Execute() override;

private:
    static void StartLanding(const GameEntity& player);
    static void ApplyFollowIndex(const GameEntity& player);
    static void Follow(const GameEntity& player);
};

}  // namespace Quillory
