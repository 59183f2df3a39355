#pragma once

#include <array>

#include "core/profiling/WeightedTimedMovingAverage.h"
#include "ecs/world/GameComponents.h"
#include "engine/math/Quaternion.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// The local player's state after a step, as simulated by the client or the server.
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

/// The local player's last steps, and what the server reported about them. Steps are identified by their timestamp in
/// milliseconds, as in the messages.
class LocalPlayerSnapshotComponent final : public IComponent {
public:
    enum class SyncStateMatchResult { FoundMatch = 1, FoundButNotMatch = 2, BufferOverRun = 3 };
    static constexpr size_t SyncBufferSize = 16;

    /// The last state from the server that differed from the client's.
    SyncStateEntry1P SyncedServerActorState;
    /// Whether a correction is pending.
    bool Dirty = false;
    float LastMoveProcessedByServerTimeStamp = 0;
    /// Number of reports from the server that didn't require a correction.
    int32_t SkipCorrectionCount = 0;

    /// Records the player's state after the step at `time`, in seconds.
    void AddSyncState(float time, const GameEntity& entity);
    /// Returns the newest state with this timestamp. Null if it is no longer in the history.
    const SyncStateEntry1P* GetSyncState(int32_t milliseconds) const;
    SyncStateMatchResult SearchSyncState(int32_t milliseconds, const Vector3& serverPos) const;
    bool UpdateSyncState(int32_t milliseconds, const Vector3& position);

    /// Records the timestamp of the last move that the server has processed, and uses its age as the round-trip time.
    void UpdateLastServerProcessedFrame(float seconds);
    void UpdateRTT(float seconds) { m_kAvgRttTime.Update(seconds); }
    float AvgRoundTripTime() const { return m_kAvgRttTime.GetValue(); }
    /// Returns a log line that compares a state from the server with the client's. The state must contain a position.
    std::string DiffDataLog(const PbProtocol::Battle2CMoveStateNotify& state, uint64_t entityIndex, float time) const;

private:
    /// Returns the index of the state with this timestamp, or -1.
    int32_t _findStateIndex(int32_t milliseconds) const;

    WeightedTimedMovingAverage m_kAvgRttTime{1};
    /// Number of steps recorded so far; the ring buffer keeps the last ones.
    size_t m_nCurrentSyncedFrameIdx = 0;
    std::array<SyncStateEntry1P, SyncBufferSize> m_kSyncStateHistoryBuffer;
};

}  // namespace Quillory
