#pragma once

#include <optional>
#include <vector>

#include "battle/TimeManager.h"
#include "battle/movement/Vector3Int.h"
#include "core/profiling/WeightedTimedMovingAverage.h"
#include "ecs/world/GameComponents.h"
#include "engine/base/Ref.h"
#include "engine/math/Quaternion.h"

namespace Quillory {

class NetPlayerDebugConfig;

/// The pose of a remote actor, with its timestamp from the server in seconds.
struct SyncStateEntry {
    Vector3 kPos;
    Quaternion kRot;
    float fTimeStamp = 0;
    /// Whether playback has passed the pose.
    bool bInterp = false;
    /// Progress of the playback towards this pose, from 0 to 1.
    float fLerpValue = 0;
    /// Simulation time at which playback started to wait at this pose; 0 if it didn't wait.
    float fClientWallClockTime = 0;
};

/// Poses of a remote player, a ball or a platform, played back with a delay of a few poses. Playback waits when it runs
/// out of poses, and speeds up when too many are waiting.
class NetPlayerSnapshotsComponent final : public IComponent {
public:
    /// The position and rotation to show now, and the direction of the movement.
    Vector3 SyncPos, SyncedRotInEulerAngle, MoveDir;
    /// Whether the last step advanced to the next pose without updating `SyncPos`. If so, another step is needed.
    bool NeedReSimulate = false;
    /// The last received pose. The next message may only contain the differences from it. The position is in
    /// centimetres, the yaw in hundredths of a degree, and the time in milliseconds. A time of 0 means that no pose has
    /// been received.
    Vector3Int LastServerPos;
    int32_t LastViewYRot = 0, LastTimeStamp = 0;
    float LastReceivedServerPacketTime = 0;
    /// Null unless a developer attaches settings.
    Ref<NetPlayerDebugConfig> m_kDebugConfig;

    /// Adds a pose. The first one, and any with a time of 0, is shown immediately.
    void AddSyncState(const Vector3& position, Quaternion rotation, float time);
    void UpdateLastSyncState(const Vector3Int& position, int32_t timeStamp, int32_t viewYRot);
    void UpdatePacketTime(float seconds) { m_kAvgTimer.Update(seconds); }
    float AvgRoundTripTime() const { return m_kAvgTimer.GetValue(); }
    /// Sets the maximum number of poses to keep, and resets everything else.
    void SetSyncBufferSize(int32_t size);
    /// `bufferCount`: number of poses by which the playback is delayed. `logicFrameDeltaTime`: usual time between two
    /// poses, in seconds.
    void SetInterpParameters(int32_t bufferCount, float logicFrameDeltaTime);

    /// Advances the playback by the frame time. Returns false if there is no position to show yet.
    bool Play();
    /// Returns the timestamp of the current pose in seconds, and the progress towards it. Leaves both unchanged if
    /// there are no poses.
    void GetCurrentLerpFrameInfo(float& time, float& fraction) const;

    void Reactivate(Entity&) override { m_fLogicFrameDeltaTime = TimeManager::LogicFrameDeltaTime(); }

private:
    /// Skips ahead if too many poses are waiting. Returns whether it did.
    bool CheckSingleFrameReceiveCount();
    /// Starts moving to the next pose, or stops the playback if there are no more poses.
    void UpdateSimFrame();
    void Interpolate();
    /// Returns the time by which the playback advances in this frame. It is longer than the frame while the playback
    /// catches up.
    float PlaybackTime(float frameTime, float duration) const;
    /// Shows the actor between the poses 1 and 2. `progress` is 0 at pose 1, and 1 at pose 2.
    void ShowBetweenPoses(float progress);
    void AdvanceSegment();
    float SegmentDuration(float frameTime);
    bool _IsInterpBufferReady() const;
    void _handle3PStopFrame();

    int32_t Count() const { return static_cast<int32_t>(m_kSyncStateHistoryBuffer.size()); }
    /// Returns where a pose is stored. `offset` is relative to the playback position: the actor is moving from pose 1
    /// to pose 2, and pose 0 is the one before them.
    size_t _getStateBufferIndex(int32_t offset) const { return size_t((m_nCurrentSimulatedFrame + offset) % Count()); }
    SyncStateEntry& Pose(int32_t offset) { return m_kSyncStateHistoryBuffer[_getStateBufferIndex(offset)]; }
    const SyncStateEntry& Pose(int32_t offset) const { return m_kSyncStateHistoryBuffer[_getStateBufferIndex(offset)]; }

    /// The received poses. Once the list is full, it is used as a ring buffer.
    std::vector<SyncStateEntry> m_kSyncStateHistoryBuffer;
    int32_t SyncBufferSize = 128;
    int32_t InterpBufferCount = 4;
    float m_fLogicFrameDeltaTime = TimeManager::LogicFrameDeltaTime();
    /// Indices of the next pose to write, and of the playback position.
    int32_t m_nCurrentSyncedFrameIdx = 0, m_nCurrentSimulatedFrame = 0;
    /// Number of poses waiting to be played.
    int32_t m_nUnInterpFrameCount = 0;
    /// Seconds for which the actor has been moving from pose 1 to pose 2.
    float ServerPlayerLerpTime = 0;
    bool m_bLerp = false, m_bCheckBufferSize = true, m_bSkipMode = false;
    /// Whether playback was ever delayed, so that the player may be shown later than necessary. This happens when poses
    /// run out, when two poses are far apart, and when a frame takes longer than the time between poses.
    bool mWasDelayed = false;
    WeightedTimedMovingAverage m_kAvgTimer{1};
};

}  // namespace Quillory
