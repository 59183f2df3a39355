#include "ui/hud/common/FPS.h"

#include "engine/base/Runtime.h"
#include "engine/math/Numbers.h"
#include "engine/time/Time.h"

namespace Quillory {

namespace {

struct FrameRate {
    int32_t value = 30;
};

}  // namespace

void FPS::FpsSample::Begin() {
    *this = {};
    mSampling = true;
}

void FPS::FpsSample::End() {
    mAvg = mTotalTime > 0 ? ToInt(static_cast<float>(mTotal) / mTotalTime + 0.5f) : 0;
    mSampling = false;
}

void FPS::FpsSample::Flush() {
    if (mSampling) Begin();
}

void FPS::FpsSample::Update(float frameTime) {
    mTotalTime += frameTime;
    mMinTime = std::min(mMinTime, frameTime);
    // In the report, a minimum of 1 ms stands for all times below 10 ms.
    if (mMinTime < 0.01f) mMinTime = 0.001f;
    mMaxTime = std::max(mMaxTime, frameTime);

    // Compare the frame with the previous three. The first four frames of a sample never count as janks.
    const float usualTime = (mThreeFrameTimes[0] + mThreeFrameTimes[1] + mThreeFrameTimes[2]) / 3;
    const bool isJank = mTotal >= 4 && frameTime >= usualTime * 1.5f;
    if (isJank) {
        // These limits are three frames of a movie, and one.
        if (frameTime >= MOVIE_FRAMETIME2) ++Jank2;
        else if (frameTime >= MOVIE_FRAMETIME1) ++Jank1;
        else ++Jank0;
    }

    // Replace the oldest of the three times.
    mThreeFrameTimes[mTotal % 3] = frameTime;
    ++mTotal;
}

int32_t FPS::Value() {
    return Runtime::State<FrameRate>().value;
}

FPS::FpsSample& FPS::fpsSample() {
    return Runtime::State<FpsSample>();
}

void FPS::Update() {
    // Don't use `Time::DeltaTime()`: it is capped at one fixed step, which would hide all long frames.
    const float frameTime = Time::UnscaledDeltaTime();
    if (mTimeCounter > RefreshTime) {
        Runtime::State<FrameRate>().value = ToInt(static_cast<float>(mFrameCounter) / mTimeCounter + 0.5f);
        // Start again with the next frame.
        mFrameCounter = 0;
        mTimeCounter = 0;
    } else {
        ++mFrameCounter;
        mTimeCounter += frameTime;
    }
    if (fpsSample().IsSampling()) fpsSample().Update(frameTime);
}

}  // namespace Quillory
