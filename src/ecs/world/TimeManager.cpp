#include "ecs/world/TimeManager.h"

#include "engine/base/Runtime.h"
#include "engine/math/Numbers.h"
#include "engine/time/Clock.h"
#include "engine/time/Time.h"

namespace Quillory {

namespace {

struct ServerClock {
    /// The server's time at second 0 of the steady clock; none before the first login.
    std::optional<int64_t> start;
};

int64_t SteadyMilliseconds() {
    return std::llround(Clock::Current().Steady() * 1000);
}

}  // namespace

void TimeManager::SetServerTime(int64_t serverTime) {
    Runtime::State<ServerClock>().start = serverTime - SteadyMilliseconds();
}

int64_t TimeManager::GetServerTime() {
    const auto& start = Runtime::State<ServerClock>().start;
    return start ? *start + SteadyMilliseconds() : Clock::Current().Wall();
}

int32_t TimeManager::GetServerTimeSec() {
    return static_cast<int32_t>(GetServerTime() / 1000);
}

float TimeManager::LogicFrameDeltaTime() {
    return static_cast<float>(RoundToInt(Time::FixedDeltaTime() * 100)) * 0.01f;
}

float TimeManager::RenderFrameDeltaTime() {
    return Time::DeltaTime();
}

float TimeManager::GetSimulationTime() {
    return static_cast<float>(RoundToInt(static_cast<float>(Time::FixedNow()) * 1000)) * 0.001f;
}

}  // namespace Quillory
