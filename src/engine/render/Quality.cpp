/*
 * Finds renderer features by name and holds the current quality settings.
 */
#include "engine/render/Quality.h"

#include "engine/base/Runtime.h"

namespace Quillory {

RenderFeature* RendererData::Find(std::string_view name) {
    const auto found = std::ranges::find(features, name, &RenderFeature::name);
    return found == features.end() ? nullptr : &*found;
}

Quality& Quality::Current() {
    return Runtime::State<Quality>();
}

void Quality::SetPipeline(AssetRef<RenderPipelineAsset> pipeline) {
    mPipeline = std::move(pipeline);
    // Copies the distance, so later edits of the asset don't apply. A null pipeline keeps the old
    // value.
    if (mPipeline) shadowDistance = mPipeline->shadowDistance;
}

}  // namespace Quillory
