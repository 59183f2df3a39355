#pragma once

#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameEntity.h"

namespace Quillory {

/// Starts the players' landing. Players following a teammate move in the teammate's direction. The battle world doesn't
/// run this system: the server starts the landing itself, and doesn't expect these velocities.
class BattleRoyaleFollowSystem final : public ISystem, public IExecuteSystem {
public:
    void Execute() override;

private:
    static void StartLanding(const GameEntity& player);
    static void ApplyFollowIndex(const GameEntity& player);
    static void Follow(const GameEntity& player);
};

}  // namespace Quillory
