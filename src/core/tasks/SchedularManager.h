#pragma once

#include "core/managers/IManager.h"
#include "core/tasks/Schedule.h"
#include "engine/base/StableList.h"

namespace Quillory {

/// Calls back after a delay and then every so many seconds of game time, or frames. The first call comes when the delay
/// is used up; after `loop_count` calls a schedule ends, with a negative count never.
class SchedularManager final : public ITickable, public IManager {
public:
    bool Tick(float deltaTime) override;
    bool Init() override { return true; }
    void Terminate() override {}

    std::shared_ptr<Schedule> AddSchedule(const ScheduleCallback& callback, float interval, float delay,
                                          int32_t loop_count);
    std::shared_ptr<Schedule> AddFrameSchedule(const ScheduleCallback& callback, uint32_t interval, float delay,
                                               int32_t loop_count);

    /// Takes out the first schedule with an equal callback.
    void RemoveSchedule(const ScheduleCallback& callback);
    void RemoveSchedule(const std::shared_ptr<Schedule>& schedule);

private:
    StableList<std::shared_ptr<Schedule>> _schedules;
};

}  // namespace Quillory
