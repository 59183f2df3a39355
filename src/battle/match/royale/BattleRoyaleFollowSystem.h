#pragma once

#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameEntity.h"

namespace Quillory {

/// Starts the players' landing in a battle royale, and makes players who follow a teammate move in the same direction.
/// Battles don't run this system, because the server starts the landing itself, and doesn't expect clients to change
/// the velocity of followers.
class BattleRoyaleFollowSystem final : public ISystem, public IExecuteSystem {
public:
    void Execute() override;

private:
    static void StartLanding(const GameEntity& player);
    static void ApplyFollowIndex(const GameEntity& player);
    static void Follow(const GameEntity& player);
};

}  // namespace Quillory
