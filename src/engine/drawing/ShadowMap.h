#pragma once

#include "engine/drawing/CopyDraws.h"
#include "engine/drawing/OwnTarget.h"
#include "engine/drawing/RendererDraws.h"

namespace Quillory {

class Camera;

/// The sun's one shadow map, over the ground ahead of a camera. The scenery's part of it is kept until the scenery,
/// the sun or the map's place changes; that place moves in wide steps.
class ShadowMap {
public:
    ShadowMap(PlanWriter& writer, RendererDraws& renderers) : mWriter(writer), mRenderers(renderers) {}

    /// Adds the passes that fill it and tells `values` where it lies. None when nothing casts a shadow.
    RenderTexture* Add(const Camera& camera, PassValues& values);

private:
    struct Caster {
        const Renderer* renderer;
        size_t slot;
        const Material* material;
        int pass;
        bool scenery;
    };

    /// Gives a number that is another one when the scenery's shadows are.
    size_t Gather(const Camera& camera, const Matrix4x4& worldToMap);
    void AddCasters(bool scenery);

    PlanWriter& mWriter;
    RendererDraws& mRenderers;
    CopyDraws mCopies;
    OwnTarget mMap{16, GraphicsFormat::D24_UNorm}, mScenery{16, GraphicsFormat::D24_UNorm};
    std::vector<Caster> mCasters;
    /// What `mScenery` holds.
    std::pair<int32_t, size_t> mKept;
};

}  // namespace Quillory
