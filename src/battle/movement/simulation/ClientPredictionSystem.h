#pragma once

#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameEntity.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// New sync mode: when the server disagrees, puts the local player where it says and replays his later moves from
/// there.
class ClientPredictionSystem final : public CommonSystem<GameEntity>, public IExecuteSystem {
public:
    ClientPredictionSystem();

    void Execute() override;

    /// Makes the correction at once. There is none without a move to replay, or while a skill moves him that allows no
    /// replay.
    static void DoPrediction(GameEntity& entity);
    /// Drops the moves that the server has passed, and a correction that is due.
    static void SyncClientCmdList(const GameEntity& entity);
    /// Plots the server's place and ours, for a developer.
    static void DrawBaselineWithLocalSimPos(const Vector3& serverPos, const Vector3& predictedPos);

private:
    static void SetSyncState(const GameEntity& entity);
    /// Replays the moves, and gives the time of the last one that took a step; 0 for none.
    static float DoClientPredictionAfterSyncSnapShotFor1P(GameEntity& entity);
    static void InterpolatedClientPredictionFor1P(const Vector3& oldPos, const GameEntity& entity, float time);
};

}  // namespace Quillory
