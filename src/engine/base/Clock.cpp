/*
 * Provides the current time through a replaceable clock, either the system's or one that tests
 * advance by hand. Times since the start are measured from the last call of `Use`, or from the
 * program's start.
 */
#include "engine/base/Clock.h"

#include <chrono>
#include <cmath>
#include <ctime>
#include <thread>

namespace Quillory {

namespace {

class RealClock final : public Clock {
public:
    double Steady() const override {
        timespec now{};
        // Unlike `CLOCK_MONOTONIC`, this clock also counts the time during which the system is
        // suspended.
        clock_gettime(CLOCK_BOOTTIME, &now);
        return static_cast<double>(now.tv_sec) + now.tv_nsec * 1e-9;
    }
    int64_t Wall() const override {
        using namespace std::chrono;
        return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
    }
    void Sleep(double seconds) override {
        if (seconds > 0) std::this_thread::sleep_for(std::chrono::duration<double>(seconds));
    }
};

RealClock realClock;
Clock* current = &realClock;
// Must be declared after `realClock`, because variables in a file are initialised in order.
double start = realClock.Steady();

}  // namespace

Clock& Clock::Current() {
    return *current;
}

void Clock::Use(Clock* clock) {
    current = clock ? clock : &realClock;
    // Clocks may count from different origins, so the start must come from the new clock.
    start = current->Steady();
}

double Clock::SecondsSinceStart() {
    return current->Steady() - start;
}

void FakeClock::Advance(double seconds) {
    mSteady += seconds;
    // Carries fractions of a millisecond over to the next call. Three steps of 0.0004 seconds add
    // 0, 0 and 1 to the wall time, and leave about 0.2.
    mRest += seconds * 1000;
    const double milliseconds = std::floor(mRest);
    mWall += static_cast<int64_t>(milliseconds);
    mRest -= milliseconds;
}

}  // namespace Quillory
