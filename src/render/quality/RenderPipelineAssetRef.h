#pragma once

#include "engine/render/Quality.h"

namespace Quillory {

/// Sets the render pipeline for each quality level. Its object must exist before the managers start.
class RenderPipelineAssetRef final : public Component {
public:
    AssetRef<RenderPipelineAsset> RPAsset_Ultra, RPAsset_High, RPAsset_Med, RPAsset_Low;
    AssetRef<RendererData> scriptableRenderer;

    FIELDS(RenderPipelineAssetRef, RPAsset_Ultra, RPAsset_High, RPAsset_Med, RPAsset_Low, scriptableRenderer)
};

}  // namespace Quillory
