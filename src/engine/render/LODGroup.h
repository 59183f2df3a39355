#pragma once

#include "engine/render/Renderer.h"

namespace Quillory {

class Camera;

/// One level of detail.
struct LOD {
    /// The level is shown if the group covers at least this fraction of the image's height.
    float height = 0;
    std::vector<Ref<Renderer>> renderers;

    FIELDS(LOD, height, renderers)
};

/// Shows each camera only one level of detail, depending on how large the group appears. Levels are sorted from fine to
/// coarse. If the group appears too small for the last level, nothing is shown. While the component is disabled, all
/// levels are shown.
class LODGroup final : public Component {
public:
    std::vector<LOD> levels;
    /// Centre and size of the group in the object's local space. If `size` is 0, both are calculated when they are
    /// first needed.
    Vector3 center;
    float size = 0;
    /// If not negative, this level is shown at any distance.
    int32_t forcedLevel = -1;

    FIELDS(LODGroup, levels, center, size, forcedLevel)

    void SetLODs(std::vector<LOD> newLevels);
    /// Calculates `center` and `size` from the bounds of all renderers.
    void RecalculateBounds();
    /// Returns the index of the level to show, or the number of levels if the group appears too small for any of them.
    size_t LevelFor(const Camera& camera);
    /// Returns the level chosen when a camera last rendered. Ignores cameras that don't draw the group's layer.
    size_t CurrentLevel() const { return mCurrentLevel; }

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend struct RenderLoop;

    /// Hides the renderers of all levels except the one to show. Called before a camera collects its visible renderers.
    /// `culling` is the number of this pass over all renderers (see `RenderLoop::mCullings`). A renderer that is marked
    /// with this number is skipped; the mark has no effect in later passes.
    void HideOtherLevels(const Camera& camera, uint64_t culling);

    size_t mCurrentLevel = 0;
};

/// An opening, such as a door. While it is closed, cameras with occlusion culling skip everything that is completely
/// behind it.
class OcclusionPortal final : public Component {
public:
    bool open = true;

    /// Bounds of the door or other opening, in the local space of the object.
    Bounds box;

    FIELDS(OcclusionPortal, open, box)

    /// Returns whether the portal is closed, and everything inside `bounds` is behind it as seen from `eye`.
    bool Hides(const Bounds& bounds, const Vector3& eye) const;

protected:
    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace Quillory
