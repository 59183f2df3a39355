#pragma once

#include "core/managers/GlobalConst.h"
#include "engine/gui/Overlay.h"
#include "engine/render/Camera.h"

namespace Quillory {

class ComputeBuffer;
class EffectCtrl;

namespace TestTools {

/// Measures how many fragments are shaded for each pixel of what the main camera sees, and shows it.
class OverDrawMonitor final : public Component, public Overlay {
public:
    /// What it has measured: in the last frame, in the last closed interval, and since the last reset.
    struct Figures {
        int64_t TotalShadedFragments = 0;
        float OverdrawRatio = 0;
        int64_t IntervalShadedFragments = 0;
        float IntervalAverageShadedFragments = 0;
        float IntervalAverageOverdraw = 0;
        int64_t framesPerSec = 0;
        float MaxOverdraw = 0;
    };

    OverDrawMonitor() : Overlay(this) {}

    /// Seconds.
    float SampleTime = 1;
    FIELDS(OverDrawMonitor, SampleTime)

    const Figures& Measured() const { return mFigures; }
    /// Of the interval that is still open.
    float AccumulatedAverageOverdraw() const;
    void ResetSampling();
    /// Starts every effect of the scene anew.
    void PlayParticle();
    /// Effects keep the level that they have.
    void SetLevel(QualityEnum) {}

    void OnOverlay(Gui& gui) override;

protected:
    void Awake() override;
    void LateUpdate() override;
    void OnPostRender() override;
    void OnDestroy() override;

private:
    /// Blocks of 32 x 32 pixels.
    static constexpr int dataSize = 16384;

    struct Interval {
        int64_t fragments = 0, frames = 0;
        float overdraw = 0, time = 0;
    };

    void FollowMainCamera();
    void CloseInterval();

    Ref<Camera> camera;
    std::shared_ptr<RenderTexture> overdrawTexture;
    std::shared_ptr<Shader> computeShader;
    std::shared_ptr<ComputeBuffer> resultBuffer;
    std::vector<int32_t> resultData = std::vector<int32_t>(dataSize);
    QualityEnum curLevel{};
    std::vector<Ref<EffectCtrl>> runingEffects;
    Interval mInterval;
    Figures mFigures;
};

}  // namespace TestTools

}  // namespace Quillory
