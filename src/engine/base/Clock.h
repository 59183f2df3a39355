#pragma once

#include <cstdint>

namespace Quillory {

/// Source of time: the real clock or, in tests and with the option `--fast`, a `FakeClock`.
class Clock {
public:
    virtual ~Clock() = default;

    /// Returns the time in seconds on a monotonic clock, which keeps running while the device sleeps.
    virtual double Steady() const = 0;
    /// Returns milliseconds since 1970, UTC.
    virtual int64_t Wall() const = 0;
    /// Blocks the calling thread for the given time. A fake clock advances instead.
    virtual void Sleep(double seconds) = 0;

    static Clock& Current();
    /// Replaces the clock. Null restores the real clock. The caller keeps ownership.
    static void Use(Clock* clock);
    /// Returns the seconds since the program started or, if `Use` was called, since the last call of `Use`.
    static double SecondsSinceStart();
};

/// A clock that only advances when `Advance` or `Sleep` is called.
class FakeClock final : public Clock {
public:
    double Steady() const override { return mSteady; }
    int64_t Wall() const override { return mWall; }
    void Sleep(double seconds) override { Advance(seconds); }

    void Advance(double seconds);
    void SetWall(int64_t milliseconds) { mWall = milliseconds; }

private:
    double mSteady = 0;
    double mRest = 0;
    int64_t mWall = 1'700'000'000'000;
};

}  // namespace Quillory
