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
    if (mMinTime < 0.01f) mMinTime = 0.001f;
    mMaxTime = std::max(mMaxTime, frameTime);
    const float usual = (mThreeFrameTimes[0] + mThreeFrameTimes[1] + mThreeFrameTimes[2]) / 3;
    if (mTotal > 3 && frameTime >= usual * 1.5f)
        ++(frameTime >= MOVIE_FRAMETIME2 ? Jank2 : frameTime >= MOVIE_FRAMETIME1 ? Jank1 : Jank0);
    mThreeFrameTimes[mTotal++ % 3] = frameTime;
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
        mFrameCounter = 0;
        mTimeCounter = 0;
    } else {
        ++mFrameCounter;
        mTimeCounter += frameTime;
    }
    if (fpsSample().IsSampling()) fpsSample().Update(frameTime);
}

}  // namespace Quillory
