#include "battle/movement/simulation/ClientPredictionSystem.h"

#include "battle/BattleHelpers.h"
#include "battle/movement/MovementHelpers.h"
#include "battle/movement/RigibodyComponent.h"
#include "battle/movement/VelocityComponent.h"
#include "battle/movement/simulation/ClientMoveListComponent.h"
#include "battle/movement/simulation/ClientSimulateMoveSystem.h"
#include "battle/movement/simulation/LocalPlayerSnapshotComponent.h"
#include "core/log/GameDebug.h"
#include "ecs/world/GameSystems.h"
#include "engine/render/DebugDraw.h"

namespace Quillory {

namespace {

/// Returns the entity's history. Null unless the entity is the local player and alive.
LocalPlayerSnapshotComponent* HistoryOfLivingPlayer(const GameEntity& entity) {
    return entity.isLocalPlayer() && !HasState(entity, State::Dead) ? entity.localPlayerSnapshotComponent() : nullptr;
}

}  // namespace

ClientPredictionSystem::ClientPredictionSystem()
    : CommonSystem(Matcher::AllOf<ClientMoveListComponent, LocalControlComponent, LocalPlayerSnapshotComponent>()) {}

void ClientPredictionSystem::Execute() {
    if (!IsNewSyncMode()) return;
    for (GameEntity& entity : GetEntities()) {
        if (entity.localPlayerSnapshotComponent()->Dirty) DoPrediction(entity);
    }
}

void ClientPredictionSystem::SyncClientCmdList(const GameEntity& entity) {
    LocalPlayerSnapshotComponent* history = HistoryOfLivingPlayer(entity);
    if (!history) return;
    history->Dirty = false;
    if (auto* moves = entity.clientMoveListComponent())
        moves->RemoveProcessedMoves(history->LastMoveProcessedByServerTimeStamp);
}

void ClientPredictionSystem::DoPrediction(GameEntity& entity) {
    LocalPlayerSnapshotComponent* history = HistoryOfLivingPlayer(entity);
    if (!history) return;
    history->Dirty = false;
    auto* moves = entity.clientMoveListComponent();
    if (!moves) return Debug::LogError("MoveList is null for 1P!!!");
    // Only keep the moves that the server hasn't processed yet. They can't always be replayed.
    const bool canReplay = moves->RemoveProcessedMoves(history->LastMoveProcessedByServerTimeStamp);
    if (!canReplay || !moves->HasMoves()) return;
    auto* body = entity.rigibodyComponent();
    auto* velocity = entity.velocityComponent();
    if (!body || !velocity || !IsSkillEnablePredictMove(body->ActiveActionId)) return;

    const Vector3 oldPos = body->GetPosition(), oldBaseVelocity = velocity->Base_velocity();
    const PbProtocol::EActorSimStateType oldSimState = body->ActorSimState;
    // Return the player to the state that the server has reported, and replay the later moves.
    SetSyncState(entity);
    const float timeOfLastMove = DoClientPredictionAfterSyncSnapShotFor1P(entity);
    InterpolatedClientPredictionFor1P(oldPos, entity, timeOfLastMove);
    // The replay has changed these two values. Restore them, so that the current movement continues.
    body->ActorSimState = oldSimState;
    velocity->SetBase_velocity(oldBaseVelocity);
}

/// Returns the player to the state that the server has reported.
void ClientPredictionSystem::SetSyncState(const GameEntity& entity) {
    const SyncStateEntry1P& server = entity.localPlayerSnapshotComponent()->SyncedServerActorState;
    RigibodyComponent& body = *entity.rigibodyComponent();
    body.SetPosition(server.kPos);
    body.SimulateFreeFall = server.bSimulateFreeFall;
    body.ActorSimState = server.eActorSimState;
    entity.velocityComponent()->SetAdd_velocity(server.kAddVel);
    entity.velocityComponent()->InAirTime = server.jumpInAirTime;
}

float ClientPredictionSystem::DoClientPredictionAfterSyncSnapShotFor1P(GameEntity& entity) {
    const ClientMoveListComponent& moves = *entity.clientMoveListComponent();
    float time = 0;
    // The list may grow in this loop: landing from a flight adds a move.
    for (int32_t i = 0; i < moves.GetMoveCount(); ++i) {
        const SharedMove move = moves.GetMoveAt(i);
        move->PredictPlay = true;
        // Skip moves that only inform the server.
        if (!ClientSimulateMoveSystem::ProcessMove(*move, entity, /*bPredict=*/true)) continue;
        ClientSimulateMoveSystem::SimualtePlayerMovement(entity, move->DeltaTime, /*bPredict=*/true);
        time = move->Timestamp;
        // A walking move is replayed at the speed at which it was first executed (`CurrentMulVel`). Restore the current
        // speed, which `ProcessMove` has saved.
        const bool hasOwnSpeed = move->ActiveActionID == PbProtocol::ESAT_Normal && move->CurrentMulVel != Vector3();
        if (hasOwnSpeed) entity.velocityComponent()->CopyPredictTmpMultiplyVelocity();
    }
    return time;
}

/// Records the corrected position, and logs the correction if it is larger than 10 cm.
void ClientPredictionSystem::InterpolatedClientPredictionFor1P(const Vector3& oldPos, const GameEntity& entity,
                                                               float time) {
    const Vector3 position = entity.rigibodyComponent()->GetPosition();
    entity.localPlayerSnapshotComponent()->UpdateSyncState(ToMilliseconds(time), position);
    const float error = Distance(oldPos, position);
    if (error <= 0.1f) return;
    GameDebug::Log(
        Format("<color=red>[PredictMove][{0}]Prediction Error for Local Client , Diff Distance is:{1},LocalSim Pos is "
               "[ {2} , {3} , {4} ],PredictMove Pos is [{5} , {6} , {7}]</color>",
               time, error, oldPos.x, oldPos.y, oldPos.z, position.x, position.y, position.z));
    GameDebug::DumpLogBuffer();
    DebugGraph::Log("Position Prediction Error Length", error);
}

void ClientPredictionSystem::DrawBaselineWithLocalSimPos(const Vector3& serverPos, const Vector3& predictedPos) {
    DebugGraph::Log("服务器位置", serverPos);
    DebugGraph::Log("客户端本地预测位置", predictedPos);
}

REGISTER_SYSTEM(ClientPredictionSystem)

}  // namespace Quillory
