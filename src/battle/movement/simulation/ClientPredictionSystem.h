#pragma once

#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameEntity.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// Corrects the local player's position if it differs from the server's: moves the player to the server's position, and
/// replays the later moves. Only active in the new sync mode (see docs/movement.md).
class ClientPredictionSystem final : public CommonSystem<GameEntity>, public IExecuteSystem {
public:
    ClientPredictionSystem();

    void Execute() override;

    /// Corrects the player's position immediately. Does nothing if there is no move to replay, or during a skill
    /// movement that can't be replayed.
    static void DoPrediction(GameEntity& entity);
    /// Removes the moves that the server has processed, and cancels a pending correction.
    static void SyncClientCmdList(const GameEntity& entity);
    /// Plots the server's position and the predicted one, for debugging.
    static void DrawBaselineWithLocalSimPos(const Vector3& serverPos, const Vector3& predictedPos);

private:
    static void SetSyncState(const GameEntity& entity);
    /// Replays the moves that the server hasn't processed yet. Returns the timestamp of the last move that was
    /// simulated, or 0.
    static float DoClientPredictionAfterSyncSnapShotFor1P(GameEntity& entity);
    static void InterpolatedClientPredictionFor1P(const Vector3& oldPos, const GameEntity& entity, float time);
};

}  // namespace Quillory
