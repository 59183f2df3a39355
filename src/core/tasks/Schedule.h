#pragma once

#include "engine/base/Delegate.h"

namespace Quillory {

enum class ScheduleType : int32_t { FrameSchedule, TimeSchedule };

/// Receives the seconds since the last call. The first call of a `TimeSchedule` receives its interval plus the duration
/// of the current frame.
using ScheduleCallback = OwnedDelegate<void(float)>;

/// A callback that is called repeatedly.
class Schedule {
public:
    virtual ~Schedule() = default;

    /// Called every frame. `deltaTime` is the frame's duration in seconds. Returns false when the schedule has ended.
    virtual bool FrameUpdate(float deltaTime) = 0;

    bool Calls(const ScheduleCallback& callback) const {
        return m_kMethodDelegate.Alive() && m_kMethodDelegate == callback;
    }

    const ScheduleType type;

protected:
    Schedule(ScheduleType ownType, const ScheduleCallback& callback, float ownDelay, int32_t loopCount)
        : type(ownType), m_kMethodDelegate(callback), delay(ownDelay), loop_count(loopCount) {}

    bool IsDelayed(float deltaTime) { return (delay -= deltaTime) > 0; }
    /// Calls the callback. If no calls are left, returns false instead.
    bool Fire();

    float elapsedTime = 0;

private:
    ScheduleCallback m_kMethodDelegate;
    float delay;
    int32_t loop_count;
};

/// Calls its callback as soon as the delay is over, then every `interval` seconds.
class TimeSchedule final : public Schedule {
public:
    TimeSchedule(const ScheduleCallback& callback, float ownInterval, float delay, int32_t loopCount);
    bool FrameUpdate(float deltaTime) override;

private:
    float interval;
};

/// Calls its callback as soon as the delay is over, then every `interval` frames.
class FrameSchedule final : public Schedule {
public:
    FrameSchedule(const ScheduleCallback& callback, uint32_t ownInterval, float delay, int32_t loopCount);
    bool FrameUpdate(float deltaTime) override;

private:
    uint32_t interval;
    uint32_t elapsedFrame;
};

}  // namespace Quillory
