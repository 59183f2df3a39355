#pragma once

#include "engine/drawing/DrawCombiner.h"
#include "engine/drawing/RendererDrawCalls.h"
#include "engine/drawing/ResizableTarget.h"

namespace Quillory {

class Camera;

/// The sun's shadow map, which covers the ground in front of a camera. The scenery's shadows are only redrawn when the
/// scenery, the sun or the map's position changes. The position only changes in large steps.
class ShadowMap {
public:
    ShadowMap(PlanWriter& writer, RendererDrawCalls& renderers) : mWriter(writer), mRenderers(renderers) {}

    /// Adds the passes that draw the shadow map, and sets its matrix in `values`. Returns null if nothing casts a
    /// shadow.
    RenderTexture* Add(const Camera& camera, PassValues& values);

private:
    struct Caster {
        const Renderer* renderer;
        size_t slot;
        const Material* material;
        int pass;
        bool scenery;
    };

    /// Collects the objects that cast shadows. Returns a hash that changes whenever the scenery's shadows do.
    size_t Gather(const Camera& camera, const Matrix4x4& worldToMap);
    void AddCasters(bool scenery);

    PlanWriter& mWriter;
    RendererDrawCalls& mRenderers;
    DrawCombiner mCombiner;
    ResizableTarget mMap{16, GraphicsFormat::D24_UNorm}, mScenery{16, GraphicsFormat::D24_UNorm};
    std::vector<Caster> mCasters;
    /// Identifies the content of `mScenery`: the texture's ID, and the hash returned by `Gather`.
    std::pair<int32_t, size_t> mKept;
};

}  // namespace Quillory
