#pragma once

#include <cstdint>

namespace Quillory {

/// Where the time comes from. The real one, or a fake that tests and fast runs move by hand.
class Clock {
public:
    virtual ~Clock() = default;

    /// Seconds of a clock that never jumps and goes on while the device sleeps.
    virtual double Steady() const = 0;
    /// Milliseconds since 1970, UTC.
    virtual int64_t Wall() const = 0;
    /// Lets real time pass; a fake clock moves itself.
    virtual void Sleep(double seconds) = 0;

    static Clock& Current();
    /// Null brings the real clock back. The caller keeps ownership.
    static void Use(Clock* clock);
    /// Real seconds since the program started, or since the clock was put in.
    static double SecondsSinceStart();
};

/// Moves only when told.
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
