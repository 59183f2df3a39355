#include "battle/movement/simulation/LocalPlayerSnapshotComponent.h"

#include "battle/SyncRounding.h"
#include "battle/movement/RigibodyComponent.h"
#include "battle/movement/VelocityComponent.h"
#include "battle/movement/input/InputComponent.h"
#include "battle/movement/sync/WireVectors.h"
#include "engine/base/Format.h"
#include "engine/time/Time.h"

namespace Quillory {

void LocalPlayerSnapshotComponent::AddSyncState(float time, const GameEntity& entity) {
    const auto& body = need(entity.rigibodyComponent(), "body of the local player");
    const auto& velocity = need(entity.velocityComponent(), "velocity of the local player");
    const auto* input = entity.inputComponent();
    // Overwrite the oldest state.
    SyncStateEntry1P& oldest = m_kSyncStateHistoryBuffer[m_nCurrentSyncedFrameIdx % SyncBufferSize];
    ++m_nCurrentSyncedFrameIdx;
    oldest = {.fTimeStamp = time,
              .kPos = body.GetPosition(),
              .kVel = velocity.Velocity(),
              .kAddVel = velocity.Add_velocity(),
              .eActorSkillActionType = body.ActiveActionId,
              .eInputDirType = input ? input->MoveType : PbProtocol::Normal,
              .eActorSimState = body.ActorSimState,
              .bSimulateFreeFall = body.SimulateFreeFall};
}

int32_t LocalPlayerSnapshotComponent::_findStateIndex(int32_t milliseconds) const {
    for (size_t age = 1; age <= std::min(m_nCurrentSyncedFrameIdx, SyncBufferSize); ++age) {
        const size_t index = (m_nCurrentSyncedFrameIdx - age) % SyncBufferSize;
        if (ToMilliseconds(m_kSyncStateHistoryBuffer[index].fTimeStamp) == milliseconds) return int32_t(index);
    }
    return -1;
}

const SyncStateEntry1P* LocalPlayerSnapshotComponent::GetSyncState(int32_t milliseconds) const {
    const int32_t index = _findStateIndex(milliseconds);
    return index < 0 ? nullptr : &m_kSyncStateHistoryBuffer[index];
}

auto LocalPlayerSnapshotComponent::SearchSyncState(int32_t milliseconds, const Vector3& serverPos) const
    -> SyncStateMatchResult {
    using enum SyncStateMatchResult;
    const SyncStateEntry1P* step = GetSyncState(milliseconds);
    if (!step) return BufferOverRun;
    return Distance(step->kPos, serverPos) > 0.001f ? FoundButNotMatch : FoundMatch;
}

bool LocalPlayerSnapshotComponent::UpdateSyncState(int32_t milliseconds, const Vector3& position) {
    const int32_t index = _findStateIndex(milliseconds);
    if (index >= 0) m_kSyncStateHistoryBuffer[index].kPos = position;
    return index >= 0;
}

void LocalPlayerSnapshotComponent::UpdateLastServerProcessedFrame(float seconds) {
    LastMoveProcessedByServerTimeStamp = seconds;
    UpdateRTT(static_cast<float>(Time::Now()) - seconds);
}

std::string LocalPlayerSnapshotComponent::DiffDataLog(const PbProtocol::Battle2CMoveStateNotify& state,
                                                      uint64_t entityIndex, float time) const {
    const SyncStateEntry1P* step = GetSyncState(state.timeStamp);
    if (!step) {
        return Format(
            "<color=yellow>[DiffSyncRecv][{0}] DiffSyncRecv for Entity:{1} not find client timestamp = {2}</color>",
            time, entityIndex, time);
    }
    const Vector3 server = ToVector(FromWire(*state.pos)) * 0.001f;
    const float distance = Distance(server, step->kPos);
    if (distance <= 0.01f && state.bSimulateFreeFall == step->bSimulateFreeFall) {
        return Format("<color=green>[{0}]No Need Correction,CS Diff = {1}</color>", time, distance);
    }
    return Format(
        "<color=green>[DeSync][{0}] desync detected for entity:{1} timestamp = {2} ServerPos[ {3} , {4} , {5} ], "
        "ClientSimPos[ {6} , {7} , {8}] , ServerFreeFall = {9}, ClientFreeFall = {10}, CS diffLen = {11}</color>",
        time, entityIndex, ToSeconds(state.timeStamp), server.x, server.y, server.z, step->kPos.x, step->kPos.y,
        step->kPos.z, state.bSimulateFreeFall, step->bSimulateFreeFall, distance);
}

REGISTER_ENTITY_COMPONENT(LocalPlayerSnapshotComponent)

}  // namespace Quillory
