/*
 * Decides in each frame whether a callback is due: `FrameUpdate` first uses up the delay, then
 * counts time or frames, and leaves the call and the number of calls left to `Fire`.
 */
#include "core/tasks/Schedule.h"

namespace Quillory {

bool Schedule::Fire() {
    // A schedule that has used up its calls ends only here, when another call would be due.
    if (loop_count == 0) return false;
    // Count the call first, because it may throw.
    if (loop_count > 0) --loop_count;
    const float elapsed = std::exchange(elapsedTime, 0.0f);
    m_kMethodDelegate(elapsed);
    return true;
}

TimeSchedule::TimeSchedule(const ScheduleCallback& callback, float ownInterval, float delay, int32_t loopCount)
    : Schedule(ScheduleType::TimeSchedule, callback, delay, loopCount), interval(ownInterval) {
    elapsedTime = interval;
}

bool TimeSchedule::FrameUpdate(float deltaTime) {
    // With a delay of 2.5 and frames of 1 second, 1.5, 0.5 and -0.5 remain, so the third frame
    // goes on.
    if (IsDelayed(deltaTime)) return true;
    elapsedTime += deltaTime;
    return elapsedTime < interval || Fire();
}

FrameSchedule::FrameSchedule(const ScheduleCallback& callback, uint32_t ownInterval, float delay, int32_t loopCount)
    : Schedule(ScheduleType::FrameSchedule, callback, delay, loopCount),
      interval(ownInterval),
      elapsedFrame(ownInterval) {}

bool FrameSchedule::FrameUpdate(float deltaTime) {
    if (IsDelayed(deltaTime)) return true;
    elapsedTime += deltaTime;
    // The count starts at `interval`, so the frame that ends the delay already calls.
    if (++elapsedFrame < interval) return true;
    elapsedFrame = 0;
    return Fire();
}

}  // namespace Quillory
