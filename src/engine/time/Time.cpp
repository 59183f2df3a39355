#include "engine/time/Time.h"

#include "engine/base/Clock.h"
#include "engine/time/TimeState.h"

namespace Quillory {

float Time::DeltaTime() {
    const TimeState& time = TimeState::Get();
    return time.inFixedStep ? time.fixedStep : time.delta;
}

float Time::UnscaledDeltaTime() {
    return TimeState::Get().unscaledDelta;
}

double Time::Now() {
    const TimeState& time = TimeState::Get();
    return time.inFixedStep ? time.fixedNow : time.now;
}

double Time::UnscaledNow() {
    return TimeState::Get().unscaledNow;
}

double Time::FixedNow() {
    return TimeState::Get().fixedNow;
}

uint64_t Time::FrameCount() {
    return TimeState::Get().frame;
}

double Time::RealtimeSinceStartup() {
    return Clock::SecondsSinceStart();
}

float Time::TimeScale() {
    return TimeState::Get().scale;
}

void Time::SetTimeScale(float scale) {
    if (scale >= 0 && std::isfinite(scale)) TimeState::Get().scale = scale;
}

float Time::FixedDeltaTime() {
    return TimeState::Get().fixedStep;
}

void Time::SetFixedDeltaTime(float step) {
    if (step >= 0.0001f && std::isfinite(step)) TimeState::Get().fixedStep = step;
}

float Time::MaximumDeltaTime() {
    return TimeState::Get().maximumDelta;
}

void Time::SetMaximumDeltaTime(float length) {
    if (length > 0 && std::isfinite(length)) TimeState::Get().maximumDelta = length;
}

}  // namespace Quillory
