#pragma once

#include <array>

#include "core/profiling/WeightedTimedMovingAverage.h"
#include "ecs/world/GameComponents.h"
#include "engine/math/Quaternion.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// The local player after a step, as the client or the server has simulated it.
struct SyncStateEntry1P {
    float fTimeStamp = 0;
    Vector3 kPos;
    Quaternion kRot;
    Vector3 kVel, kAddVel;
    float jumpInAirTime = 0;
    PbProtocol::ESkillActionType eActorSkillActionType = PbProtocol::ESAT_NONE;
    PbProtocol::EInputDirType eInputDirType = PbProtocol::Normal;
    PbProtocol::EActorSimStateType eActorSimState = PbProtocol::EASST_Normal;
    bool bSimulateFreeFall = false;
};

/// The last steps of the local player, and what the server has said of them. A step is named by the milliseconds that
/// are sent for it.
class LocalPlayerSnapshotComponent final : public IComponent {
public:
    enum class SyncStateMatchResult { FoundMatch = 1, FoundButNotMatch = 2, BufferOverRun = 3 };
    static constexpr size_t SyncBufferSize = 16;

    /// The last state of the server that disagreed with ours.
    SyncStateEntry1P SyncedServerActorState;
    /// Whether a correction is due.
    bool Dirty = false;
    float LastMoveProcessedByServerTimeStamp = 0;
    /// How many reports of the server needed no correction.
    int32_t SkipCorrectionCount = 0;

    /// Notes the player's state after a step at this many seconds.
    void AddSyncState(float time, const GameEntity& entity);
    /// The newest state of that time; none when it is not among the last ones.
    const SyncStateEntry1P* GetSyncState(int32_t milliseconds) const;
    SyncStateMatchResult SearchSyncState(int32_t milliseconds, const Vector3& serverPos) const;
    bool UpdateSyncState(int32_t milliseconds, const Vector3& position);

    /// Notes how far the server has come, and takes the age of that step for a round trip.
    void UpdateLastServerProcessedFrame(float seconds);
    void UpdateRTT(float seconds) { m_kAvgRttTime.Update(seconds); }
    float AvgRoundTripTime() const { return m_kAvgRttTime.GetValue(); }
    /// A line on how a state of the server, which has a position, compares with ours.
    std::string DiffDataLog(const PbProtocol::Battle2CMoveStateNotify& state, uint64_t entityIndex, float time) const;

private:
    /// The place of the state of that time; -1 for none.
    int32_t _findStateIndex(int32_t milliseconds) const;

    WeightedTimedMovingAverage m_kAvgRttTime{1};
    /// The number of all steps so far; the ring keeps the last.
    size_t m_nCurrentSyncedFrameIdx = 0;
    std::array<SyncStateEntry1P, SyncBufferSize> m_kSyncStateHistoryBuffer;
};

}  // namespace Quillory
