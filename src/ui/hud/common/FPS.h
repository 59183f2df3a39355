#pragma once

#include <array>
#include <limits>

#include "engine/scene/Component.h"

namespace Quillory {

/// Counts the frames for the whole run, and samples those of a battle for its report.
class FPS final : public Component {
public:
    /// Seconds from which a frame that is much longer than those before it is a jank of the second and third class.
    static constexpr float MOVIE_FRAMETIME1 = 0.04167f, MOVIE_FRAMETIME2 = 0.125f;

    class FpsSample {
    public:
        int32_t Jank0 = 0, Jank1 = 0, Jank2 = 0;

        void Begin();
        /// Ends the sample. Its figures stay until the next one begins.
        void End();
        void Flush();
        bool IsSampling() const { return mSampling; }
        void Update(float frameTime);

        int32_t AvgFps() const { return mAvg; }
        /// The shortest and the longest frame in seconds. After one frame under 10 ms the shortest is 0.001.
        float MinFpsTime() const { return mMinTime; }
        float MaxFpsTime() const { return mMaxTime; }
        int32_t TotalFrame() const { return mTotal; }
        float TotalTime() const { return mTotalTime; }

    private:
        int32_t mTotal = 0, mAvg = 0;
        float mTotalTime = 0;
        float mMinTime = std::numeric_limits<float>::max(), mMaxTime = std::numeric_limits<float>::lowest();
        bool mSampling = false;
        std::array<float, 3> mThreeFrameTimes{};
    };

    /// The frame rate over the last tenth of a second, in frames a second.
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
