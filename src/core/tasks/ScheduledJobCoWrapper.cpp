/*
 * Hands a job to `ScheduledJobDisposer` and keeps the state that tells a coroutine, through
 * `Done`, whether to wait.
 */
#include "core/tasks/ScheduledJobCoWrapper.h"

#include "core/tasks/ScheduledJobDisposer.h"

namespace Quillory {

UntilDone ScheduledJobCoWrapper::Schedule(const JobHandle& handle) {
    jobHandle = handle;
    state = MutableState::InFlight;
    ScheduledJobDisposer::Register(shared_from_this());
    return UntilDone(shared_from_this());
}

void ScheduledJobCoWrapper::Complete() {
    jobHandle.Complete();
    state = MutableState::Completed;
}

void ScheduledJobCoWrapper::Clear() {
    // Must come before the handle is reset, because the disposer copies it to complete the job
    // later.
    if (state == MutableState::InFlight) ScheduledJobDisposer::Abort(*this);
    jobHandle = {};
    state = MutableState::Mutable;
}

}  // namespace Quillory
