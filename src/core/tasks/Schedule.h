#pragma once

#include "engine/base/Delegate.h"

namespace Quillory {

enum class ScheduleType : int32_t { FrameSchedule, TimeSchedule };

/// What a schedule calls, with the seconds since the last call.
using ScheduleCallback = OwnedDelegate<void(float)>;

/// A callback that waits for its time, again and again.
class Schedule {
public:
    virtual ~Schedule() = default;

    /// Takes in the seconds of a frame; true while the schedule goes on.
    virtual bool FrameUpdate(float deltaTime) = 0;

    bool Calls(const ScheduleCallback& callback) const {
        return m_kMethodDelegate.Alive() && m_kMethodDelegate == callback;
    }

    const ScheduleType type;

protected:
    Schedule(ScheduleType ownType, const ScheduleCallback& callback, float ownDelay, int32_t loopCount)
        : type(ownType), m_kMethodDelegate(callback), delay(ownDelay), loop_count(loopCount) {}

    bool IsDelayed(float deltaTime) { return (delay -= deltaTime) > 0; }
    /// Calls back: the time has come. Without calls left the schedule ends instead; a negative count never runs out.
    bool Fire();

    float elapsedTime = 0;

private:
    ScheduleCallback m_kMethodDelegate;
    float delay;
    int32_t loop_count;
};

/// Calls every `interval` seconds, first as soon as the delay is over.
class TimeSchedule final : public Schedule {
public:
    TimeSchedule(const ScheduleCallback& callback, float ownInterval, float delay, int32_t loopCount);
    bool FrameUpdate(float deltaTime) override;

private:
    float interval;
};

/// Calls every `interval` frames, first as soon as the delay is over.
class FrameSchedule final : public Schedule {
public:
    FrameSchedule(const ScheduleCallback& callback, uint32_t ownInterval, float delay, int32_t loopCount);
    bool FrameUpdate(float deltaTime) override;

private:
    uint32_t interval;
    uint32_t elapsedFrame;
};

}  // namespace Quillory
