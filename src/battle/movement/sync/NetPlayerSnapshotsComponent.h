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

/// A pose of a remote actor at a time of the server, in seconds.
struct SyncStateEntry {
    Vector3 kPos;
    Quaternion kRot;
    float fTimeStamp = 0;
    /// Whether playback has passed the pose.
    bool bInterp = false;
    /// How far playback has come on the way to the pose, 0 to 1.
    float fLerpValue = 0;
    /// The simulation time at which playback began to wait at the pose; 0 when it did not.
    float fClientWallClockTime = 0;
};

/// The poses of a remote player, a ball or a platform, played back a few behind the newest. Playback waits when they
/// run out and hurries when too many wait.
class NetPlayerSnapshotsComponent final : public IComponent {
public:
    /// What is to be shown; the direction is that of the segment that is played.
    Vector3 SyncPos, SyncedRotInEulerAngle, MoveDir;
    /// Whether the last step has finished a segment and shown nothing new.
    bool NeedReSimulate = false;
    /// What the next difference is added to: hundredths and milliseconds. A time of 0 is no base.
    Vector3Int LastServerPos;
    int32_t LastViewYRot = 0, LastTimeStamp = 0;
    float LastReceivedServerPacketTime = 0;
    /// A developer's settings; none unless he attaches them.
    Ref<NetPlayerDebugConfig> m_kDebugConfig;

    /// Adds a pose. The first one, and one of time 0, is shown at once.
    void AddSyncState(const Vector3& position, Quaternion rotation, float time);
    void UpdateLastSyncState(const Vector3Int& position, int32_t timeStamp, int32_t viewYRot);
    void UpdatePacketTime(float seconds) { m_kAvgTimer.Update(seconds); }
    float AvgRoundTripTime() const { return m_kAvgTimer.GetValue(); }
    /// Sets how many poses are kept, and forgets all else.
    void SetSyncBufferSize(int32_t size);
    /// How many poses are held back, and the usual seconds between two.
    void SetInterpParameters(int32_t bufferCount, float logicFrameDeltaTime);

    /// Plays on by the frame time. False while there is no position to show.
    bool Play();
    /// The seconds of the pose that is shown, and the way to it. Leaves both alone while there is none.
    void GetCurrentLerpFrameInfo(float& time, float& fraction) const;

    void Reactivate(Entity&) override { m_fLogicFrameDeltaTime = TimeManager::LogicFrameDeltaTime(); }

private:
    /// Jumps ahead when too many poses wait, and says whether it did.
    bool CheckSingleFrameReceiveCount();
    /// Starts a segment or stops the playback.
    void UpdateSimFrame();
    void Interpolate();
    void PassSegment();
    float SegmentDuration(float frameTime);
    bool _IsInterpBufferReady() const;
    void _handle3PStopFrame();

    int32_t Count() const { return static_cast<int32_t>(m_kSyncStateHistoryBuffer.size()); }
    /// A segment runs from pose 1 to pose 2; pose 0 gives its first tangent.
    size_t _getStateBufferIndex(int32_t offset) const { return size_t((m_nCurrentSimulatedFrame + offset) % Count()); }
    SyncStateEntry& Pose(int32_t offset) { return m_kSyncStateHistoryBuffer[_getStateBufferIndex(offset)]; }
    const SyncStateEntry& Pose(int32_t offset) const { return m_kSyncStateHistoryBuffer[_getStateBufferIndex(offset)]; }

    /// The poses, a ring once it is full.
    std::vector<SyncStateEntry> m_kSyncStateHistoryBuffer;
    int32_t SyncBufferSize = 128;
    int32_t InterpBufferCount = 4;
    float m_fLogicFrameDeltaTime = TimeManager::LogicFrameDeltaTime();
    /// The places where the next pose goes, and where playback is.
    int32_t m_nCurrentSyncedFrameIdx = 0, m_nCurrentSimulatedFrame = 0;
    /// How many poses wait.
    int32_t m_nUnInterpFrameCount = 0;
    /// Seconds that playback has spent on the segment.
    float ServerPlayerLerpTime = 0;
    bool m_bLerp = false, m_bCheckBufferSize = true, m_bSkipMode = false;
    /// Whether playback was ever held up, so that he may be shown later than need be: the poses had run out, two of
    /// them lay far apart, or a frame was longer than the time between two.
    bool mWasHeldUp = false;
    WeightedTimedMovingAverage m_kAvgTimer{1};
};

}  // namespace Quillory
