#pragma once

#include "core/managers/IManager.h"
#include "core/tasks/Schedule.h"
#include "engine/base/StableList.h"

namespace Quillory {

/// Calls functions repeatedly: for the first time when `delay` seconds have passed, then every `interval` seconds of
/// game time, or every `interval` frames. A schedule ends after `loop_count` calls, or never if that is negative.
class SchedularManager final : public ITickable, public IManager {
public:
    bool Tick(float deltaTime) override;
    bool Init() override { return true; }
    void Terminate() override {}

    std::shared_ptr<Schedule> AddSchedule(const ScheduleCallback& callback, float interval, float delay,
                                          int32_t loop_count);
    std::shared_ptr<Schedule> AddFrameSchedule(const ScheduleCallback& callback, uint32_t interval, float delay,
                                               int32_t loop_count);

    /// Removes the first schedule that has this callback.
    void RemoveSchedule(const ScheduleCallback& callback);
    void RemoveSchedule(const std::shared_ptr<Schedule>& schedule);

private:
    StableList<std::shared_ptr<Schedule>> _schedules;
};

}  // namespace Quillory
