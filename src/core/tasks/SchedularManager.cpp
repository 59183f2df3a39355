/*
 * Drives repeated callbacks from a tick per frame. Each schedule counts its own time or frames and
 * reports through `FrameUpdate` whether it continues, while the manager keeps the list and drops
 * schedules that have ended. Callbacks may add or remove schedules while `Tick` goes through the
 * list.
 */
#include "core/tasks/SchedularManager.h"

#include "engine/base/CallGuarded.h"

namespace Quillory {

bool SchedularManager::Tick(float deltaTime) {
    _schedules.ForEachIncludingNew([&](const std::shared_ptr<Schedule>& schedule) {
        // Without this guard, a callback that always throws would keep all later ones from being called.
        bool continues = true;
        // If the callback throws, the assignment is skipped, so the schedule stays in the list.
        // `Fire` has already counted the call, so a limited schedule still ends.
        CallGuarded(typeid(*schedule), "FrameUpdate", [&] { continues = schedule->FrameUpdate(deltaTime); });
        if (!continues) RemoveSchedule(schedule);
    });
    return true;  // Required by `ITickable`, but not used.
}

std::shared_ptr<Schedule> SchedularManager::AddSchedule(const ScheduleCallback& callback, float interval, float delay,
                                                        int32_t loop_count) {
    auto schedule = std::make_shared<TimeSchedule>(callback, interval, delay, loop_count);
    _schedules.Add(schedule);
    return schedule;
}

std::shared_ptr<Schedule> SchedularManager::AddFrameSchedule(const ScheduleCallback& callback, uint32_t interval,
                                                             float delay, int32_t loop_count) {
    auto schedule = std::make_shared<FrameSchedule>(callback, interval, delay, loop_count);
    _schedules.Add(schedule);
    return schedule;
}

void SchedularManager::RemoveSchedule(const ScheduleCallback& callback) {
    _schedules.RemoveFirst([&](const std::shared_ptr<Schedule>& schedule) { return schedule->Calls(callback); });
}

void SchedularManager::RemoveSchedule(const std::shared_ptr<Schedule>& schedule) {
    _schedules.Remove(schedule);
}

}  // namespace Quillory
