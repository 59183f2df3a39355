#include "devtools/testtools/OverDrawMonitor.h"

#include <numeric>

#include "battle/effects/EffectCtrl.h"
#include "engine/application/Screen.h"
#include "engine/render/Graphics.h"
#include "engine/render/materials/RenderTexture.h"
#include "engine/render/materials/Shader.h"
#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"
#include "render/effects/GlobalParticlePoolManager.h"

namespace Quillory::TestTools {

namespace {

constexpr int kBlockSide = 32;

float Average(double sum, int64_t count) {
    return count > 0 ? static_cast<float>(sum / count) : 0;
}

}  // namespace

void OverDrawMonitor::Awake() {
    camera = &Object().GetOrAddComponent<Camera>();
    camera->replacementShader = Shader::Find("Debug/OverdrawInt");
    camera->replacementTag = "OverDrawTag";
    resultBuffer = std::make_shared<ComputeBuffer>(dataSize, sizeof(int32_t));
    computeShader = Shader::FromResources("OverdrawParallelReduction");
    if (!GlobalParticlePoolManager::Instance()) GlobalParticlePoolManager::CreateSingleton();
    FollowMainCamera();
}

void OverDrawMonitor::OnDestroy() {
    if (camera) camera->target = nullptr;
}

void OverDrawMonitor::FollowMainCamera() {
    const Camera* main = Camera::Main();
    camera->SetEnabled(main != nullptr);
    if (!main) return;
    const int width = main->PixelWidth(), height = main->PixelHeight();
    if (!overdrawTexture || overdrawTexture->Width() != width || overdrawTexture->Height() != height) {
        overdrawTexture = std::make_shared<RenderTexture>(width, height, 24, GraphicsFormat::R32_SFloat);
        overdrawTexture->enableRandomWrite = true;
    }
    camera->CopyFrom(*main);
    camera->clear = CameraClear::SolidColor;
    camera->backgroundColor = Color::Black();
    camera->postProcessing = false;
    camera->target = overdrawTexture;
}

void OverDrawMonitor::LateUpdate() {
    FollowMainCamera();
    mInterval.time += Time::DeltaTime();
    if (mInterval.time > SampleTime) FinishInterval();
}

void OverDrawMonitor::FinishInterval() {
    mStatistics.IntervalShadedFragments = mInterval.fragments;
    mStatistics.framesPerSec = mInterval.frames;
    mStatistics.IntervalAverageShadedFragments = Average(mInterval.fragments, mInterval.frames);
    mStatistics.IntervalAverageOverdraw = AccumulatedAverageOverdraw();
    mInterval = {};
}

// Called after the measuring camera has drawn its texture.
void OverDrawMonitor::OnPostRender() {
    if (!overdrawTexture) return;
    const int across = overdrawTexture->Width() / kBlockSide, up = overdrawTexture->Height() / kBlockSide;
    const int blocks = std::min(across * up, dataSize);
    std::ranges::fill(resultData, 0);
    if (computeShader && blocks > 0) {
        // The shader counts the fragments drawn in each block, and writes one number per block to the buffer. It skips
        // blocks for which the buffer is too short.
        resultBuffer->SetData(std::as_bytes(std::span(resultData)));
        ShaderValues values;
        values.SetTexture("Overdraw", overdrawTexture);
        values.SetBuffer("Output", resultBuffer);
        Graphics::Dispatch(computeShader, values, across, up);
        resultBuffer->GetData(std::as_writable_bytes(std::span(resultData)));
    }
    mStatistics.TotalShadedFragments = std::accumulate(resultData.begin(), resultData.end(), int64_t{0});
    // Fragments per pixel.
    mStatistics.OverdrawRatio = Average(mStatistics.TotalShadedFragments, int64_t{blocks} * kBlockSide * kBlockSide);
    mStatistics.MaxOverdraw = std::max(mStatistics.MaxOverdraw, mStatistics.OverdrawRatio);
    mInterval.fragments += mStatistics.TotalShadedFragments;
    mInterval.overdraw += mStatistics.OverdrawRatio;
    ++mInterval.frames;
}

float OverDrawMonitor::AccumulatedAverageOverdraw() const {
    return Average(mInterval.overdraw, mInterval.frames);
}

void OverDrawMonitor::ResetSampling() {
    mInterval = {};
    mStatistics.MaxOverdraw = 0;
}

void OverDrawMonitor::PlayParticle() {
    for (const auto& effect : std::exchange(runingEffects, {})) {
        if (effect) effect->Destroy();
    }
    for (EffectCtrl* effect : SceneObject::FindObjectsOfType<EffectCtrl>()) {
        effect->Play();
        runingEffects.push_back(effect);
    }
}

void OverDrawMonitor::OnOverlay(Gui& gui) {
    const GuiStyle style{.fontSize = 40};
    const char* level = curLevel == QualityEnum::HIGH ? "高" : curLevel == QualityEnum::MIDDLE ? "中" : "低";
    gui.Label({0, 0, 300, 60}, Format("OverDraw峰值{0:F3}", mStatistics.MaxOverdraw), style);
    gui.Label({0, 50, 300, 60}, Format("OverDraw当前值:{0:F3}", mStatistics.OverdrawRatio), style);
    gui.Label({0, 100, 300, 60}, Format("当前帧率:{0}", mStatistics.framesPerSec), style);
    gui.Label({0, 150, 300, 60}, Format("当前配置:{0}", level), style);
    const float right = Screen::Width(), y = Screen::Height() - 100;
    // Buttons that restart the effects and choose the quality level.
    if (gui.Button({0, y, 300, 60}, "播放粒子")) {
        SetLevel(curLevel);
        PlayParticle();
    }
    if (gui.Button({right - 300, y, 100, 60}, "高")) curLevel = QualityEnum::HIGH;
    if (gui.Button({right - 200, y, 100, 60}, "中")) curLevel = QualityEnum::MIDDLE;
    if (gui.Button({right - 100, y, 100, 60}, "低")) curLevel = QualityEnum::LOW;
}

REGISTER_COMPONENT(OverDrawMonitor)

}  // namespace Quillory::TestTools
