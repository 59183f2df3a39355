#pragma once

#include <array>
#include <limits>

#include "engine/scene/Component.h"

namespace Quillory {

/// Measures the frame rate, and collects the frame statistics that are reported after a battle.
class FPS final : public Component {
public:
    /// A jank is a frame that takes much longer than the ones before it. It is counted as `Jank2` if it takes at least
    /// `MOVIE_FRAMETIME2` seconds (three frames of a movie, which has 24 per second), as `Jank1` if it takes at least
    /// `MOVIE_FRAMETIME1` seconds (one frame), otherwise as `Jank0`.
    static constexpr float MOVIE_FRAMETIME1 = 0.04167f, MOVIE_FRAMETIME2 = 0.125f;

    class FpsSample {
    public:
        int32_t Jank0 = 0, Jank1 = 0, Jank2 = 0;

        void Begin();
        /// Ends the sample. Results are kept until the next `Begin`.
        void End();
        /// If a sample is running, discards its results so far.
        void Flush();
        bool IsSampling() const { return mSampling; }
        /// Adds a frame to the sample. `frameTime` is in seconds.
        void Update(float frameTime);

        int32_t AvgFps() const { return mAvg; }
        /// Shortest frame in seconds; 0.001 if any frame was shorter than 10 ms.
        float MinFpsTime() const { return mMinTime; }
        /// Longest frame in seconds.
        float MaxFpsTime() const { return mMaxTime; }
        int32_t TotalFrame() const { return mTotal; }
        float TotalTime() const { return mTotalTime; }

    private:
        int32_t mTotal = 0, mAvg = 0;
        float mTotalTime = 0;
        float mMinTime = std::numeric_limits<float>::max(), mMaxTime = std::numeric_limits<float>::lowest();
        bool mSampling = false;
        /// Times of the last three frames.
        std::array<float, 3> mThreeFrameTimes{};
    };

    /// Returns the current frame rate, measured over a tenth of a second.
    static int32_t Value();
    static FpsSample& fpsSample();
    static void BeginSample() { fpsSample().Begin(); }
    static void EndSample() { fpsSample().End(); }
    static void FlushSample() { fpsSample().Flush(); }

protected:
    void Update() override;

private:
    static constexpr float RefreshTime = 0.1f;

    int32_t mFrameCounter = 0;
    float mTimeCounter = 0;
};

}  // namespace Quillory
