#pragma once

#include "core/managers/GlobalConst.h"
#include "engine/gui/Overlay.h"
#include "engine/render/Camera.h"

namespace Quillory {

class ComputeBuffer;
class EffectCtrl;

namespace TestTools {

/// Measures overdraw, that is, how many fragments are shaded per pixel of the main camera's image. Shows the results on
/// the screen.
class OverDrawMonitor final : public Component, public Overlay {
public:
    /// Results of the measurement.
    struct Statistics {
        // Values of the last frame:
        int64_t TotalShadedFragments = 0;
        float OverdrawRatio = 0;
        // Values of the last complete interval:
        int64_t IntervalShadedFragments = 0;
        float IntervalAverageShadedFragments = 0;
        float IntervalAverageOverdraw = 0;
        int64_t framesPerSec = 0;
        // Highest `OverdrawRatio` since the last reset.
        float MaxOverdraw = 0;
    };

    OverDrawMonitor() : Overlay(this) {}

    /// Length of a measuring interval in seconds.
    float SampleTime = 1;
    FIELDS(OverDrawMonitor, SampleTime)

    const Statistics& GetStatistics() const { return mStatistics; }
    /// Returns the average for the current interval, which isn't complete yet.
    float AccumulatedAverageOverdraw() const;
    void ResetSampling();
    /// Restarts all effects in the scene.
    void PlayParticle();
    /// Does nothing: effects keep their current level.
    void SetLevel(QualityEnum) {}

    void OnOverlay(Gui& gui) override;

protected:
    void Awake() override;
    void LateUpdate() override;
    void OnPostRender() override;
    void OnDestroy() override;

private:
    /// Maximum number of measured blocks, each 32 x 32 pixels in size.
    static constexpr int dataSize = 16384;

    struct Interval {
        int64_t fragments = 0, frames = 0;
        float overdraw = 0, time = 0;
    };

    /// Makes the measuring camera draw the same view as the main camera, into a texture of the same size.
    void FollowMainCamera();
    void FinishInterval();

    Ref<Camera> camera;
    std::shared_ptr<RenderTexture> overdrawTexture;
    std::shared_ptr<Shader> computeShader;
    std::shared_ptr<ComputeBuffer> resultBuffer;
    std::vector<int32_t> resultData = std::vector<int32_t>(dataSize);
    QualityEnum curLevel{};
    std::vector<Ref<EffectCtrl>> runingEffects;
    Interval mInterval;
    Statistics mStatistics;
};

}  // namespace TestTools

}  // namespace Quillory
