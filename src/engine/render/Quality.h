#pragma once

#include "engine/content/AssetRef.h"

namespace Quillory {

/// An optional rendering step that can be switched on and off by name.
struct RenderFeature {
    std::string name;
    bool active = true;
    /// Whether this rendering step runs at half the screen's resolution.
    bool downsample = false;
    /// Names of the layers whose objects this rendering step applies to.
    std::vector<std::string> layers;
    /// Colour of the outlines, if this rendering step draws outlines.
    Color color = Color::White();

    FIELDS(RenderFeature, name, active, downsample, layers, color)
};

/// The features of a renderer, in order. Stored as an ".asset" file.
struct RendererData {
    std::vector<RenderFeature> features;

    FIELDS(RendererData, features)

    /// Returns the first feature with this name; null if there is none.
    RenderFeature* Find(std::string_view name);
};

/// Settings for drawing at one quality level. Stored as an ".asset" file.
struct RenderPipelineAsset {
    /// Samples per pixel; 1 turns multisampling off.
    int32_t msaa = 1;
    /// Distance up to which shadows are drawn, in metres; 0 turns shadows off.
    float shadowDistance = 50;
    int32_t shadowMapSize = 1024;
    AssetRef<RendererData> renderer;

    FIELDS(RenderPipelineAsset, msaa, shadowDistance, shadowMapSize, renderer)
};

/// Settings that trade image quality for speed.
class Quality {
public:
    static constexpr int kMaxLevel = 3;

    static Quality& Current();

    float shadowDistance = 50;
    /// Maximum number of bones that influence a vertex: 1, 2 or 4.
    int32_t bonesPerVertex = 4;
    /// Whether shaders can read the depth of the scene.
    bool depthTexture = false;

    int Level() const { return mLevel; }
    /// Sets the quality level, clamped to the range from 0 to 3.
    void SetLevel(int level) { mLevel = std::clamp(level, 0, kMaxLevel); }

    /// Factor applied to the apparent size of a model to choose its level of detail. Lower quality levels have a
    /// smaller factor, which leads to coarser models.
    float DetailBias() const { return std::min(1.0f, 0.5f + 0.25f * float(mLevel)); }

    /// Returns the current pipeline; null until one has been set.
    RenderPipelineAsset* Pipeline() const { return mPipeline.Get(); }
    /// Sets the pipeline, and applies its shadow distance.
    void SetPipeline(AssetRef<RenderPipelineAsset> pipeline);

private:
    int mLevel = kMaxLevel;
    AssetRef<RenderPipelineAsset> mPipeline;
};

}  // namespace Quillory
