#pragma once

#include "battle/movement/Move.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameEntity.h"

namespace Quillory {

/// Moves the local player in the new sync mode (see docs/movement.md) by executing the queued moves. If the player is
/// in the air and no move is queued, creates one.
class ClientSimulateMoveSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    ClientSimulateMoveSystem();

    void FixedExecute() override;

    /// Executes a move for the first time, and stores the result in it.
    static void ExecuteCmd(Move& move, GameEntity& entity);
    /// Applies the move to the player's velocity and state. Returns false if no movement has to be simulated.
    /// `bPredict` is true during a replay.
    static bool ProcessMove(Move& move, GameEntity& entity, bool bPredict);
    /// Simulates the movement. Returns whether the player moved through the air.
    static bool SimualtePlayerMovement(GameEntity& entity, float deltaTime, bool bPredict);

private:
    /// Executes the queued moves.
    static void _handlePendingMoves(GameEntity& entity);
    /// Simulates a step without input for a player in the air, and adds a move for it. `started` is true in the first
    /// step of a fall.
    static void _handleSimCmd(GameEntity& entity, bool started);
    /// Returns whether the player is in the air without having made a move, for example because the ground has
    /// disappeared.
    bool _checkPlayerOnGroundStatus(const GameEntity& entity);

    /// Position at which the ground was last checked.
    Vector3 ms_kLastPos;
};

}  // namespace Quillory
