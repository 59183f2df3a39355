#pragma once

#include "battle/movement/Move.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameEntity.h"

namespace Quillory {

/// Moves the local player in the new sync mode: by his queued moves, or else, in the air, by moves of its own.
class ClientSimulateMoveSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    ClientSimulateMoveSystem();

    void FixedExecute() override;

    /// Takes a move for the first time, and notes in it where it has led.
    static void ExecuteCmd(Move& move, GameEntity& entity);
    /// Sets the player's velocity and state by the move. False for one that takes no step. `bPredict` is a replay.
    static bool ProcessMove(Move& move, GameEntity& entity, bool bPredict);
    /// Takes the step itself. True when it went through the air.
    static bool SimualtePlayerMovement(GameEntity& entity, float deltaTime, bool bPredict);

private:
    static void _handlePendingMoves(GameEntity& entity);
    static void _handleSimCmd(GameEntity& entity, bool started);
    /// Whether the player has lost the ground without a step of his own.
    bool _checkPlayerOnGroundStatus(const GameEntity& entity);

    /// Where the ground was last looked for.
    Vector3 ms_kLastPos;
};

}  // namespace Quillory
