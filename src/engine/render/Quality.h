#pragma once

#include "engine/content/AssetRef.h"

namespace Quillory {

/// An addition to the drawing that is switched by its name.
struct RenderFeature {
    std::string name;
    bool active = true;
    /// Whether it works at half the size.
    bool downsample = false;
    /// What it applies to, by the names of the layers, and in which colour.
    std::vector<std::string> layers;
    Color color = Color::White();

    FIELDS(RenderFeature, name, active, downsample, layers, color)
};

/// The features of a renderer, in their order; an ".asset" file.
struct RendererData {
    std::vector<RenderFeature> features;

    FIELDS(RendererData, features)

    /// The first of that name; none when there is none.
    RenderFeature* Find(std::string_view name);
};

/// How pictures are made at one level of quality; an ".asset" file.
struct RenderPipelineAsset {
    /// Samples a pixel; 1 is off.
    int32_t msaa = 1;
    /// Metres; 0 for no shadows.
    float shadowDistance = 50;
    int32_t shadowMapSize = 1024;
    AssetRef<RendererData> renderer;

    FIELDS(RenderPipelineAsset, msaa, shadowDistance, shadowMapSize, renderer)
};

/// What the engine spends on a picture.
class Quality {
public:
    static constexpr int kHighestLevel = 3;

    static Quality& Current();

    float shadowDistance = 50;
    /// 1, 2 or 4.
    int32_t bonesPerVertex = 4;
    /// Whether shaders can read the depth of the scene.
    bool depthTexture = false;

    int Level() const { return mLevel; }
    /// Brought into 0 to 3.
    void SetLevel(int level) { mLevel = std::clamp(level, 0, kHighestLevel); }

    /// The lower levels take models for smaller than they are, and so show coarser details.
    float DetailBias() const { return std::min(1.0f, 0.5f + 0.25f * float(mLevel)); }

    /// None until one is installed.
    RenderPipelineAsset* Pipeline() const { return mPipeline.Get(); }
    /// Takes over its shadow distance.
    void SetPipeline(AssetRef<RenderPipelineAsset> pipeline);

private:
    int mLevel = kHighestLevel;
    AssetRef<RenderPipelineAsset> mPipeline;
};

}  // namespace Quillory
