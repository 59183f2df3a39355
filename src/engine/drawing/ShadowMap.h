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
    /// One sub-mesh of a renderer that casts a shadow.
    struct Caster {
        const Renderer* renderer;
        const Mesh* mesh;
        size_t slot;
        const Material* material;
        /// Index of the shader pass that draws the shadow.
        int pass;
        /// Whether the shadow is drawn into `mSceneryMap`.
        bool isScenery;
    };

    /// Returns a map with the shadows of the scenery. Only redraws it if they have changed, or if the texture is new.
    RenderTexture& UpdateSceneryMap(int size, const PassValues& light);
    /// Fills `mCasters` with everything that casts a shadow on the map.
    void CollectCasters(const Camera& camera, const Matrix4x4& worldToMap);
    /// Returns a hash of everything that affects the shadows of the scenery in `mCasters`.
    size_t HashOfScenery(const Matrix4x4& worldToMap) const;
    /// Draws either the scenery or all other objects in `mCasters`.
    void DrawCasters(bool scenery);

    PlanWriter& mWriter;
    RendererDrawCalls& mRenderers;
    DrawCombiner mCombiner;
    ResizableTarget mMap{16, GraphicsFormat::D24_UNorm}, mSceneryMap{16, GraphicsFormat::D24_UNorm};
    std::vector<Caster> mCasters;
    /// Identifies the content of `mSceneryMap`: the texture's ID, and the hash returned by `HashOfScenery`.
    std::pair<int32_t, size_t> mDrawnScenery;
};

}  // namespace Quillory
