#pragma once

#include "engine/render/Renderer.h"

namespace Quillory {

class Camera;

/// One level of detail.
struct LOD {
    /// It shows while the group fills at least this part of the picture's height.
    float height = 0;
    std::vector<Ref<Renderer>> renderers;

    FIELDS(LOD, height, renderers)
};

/// Lets each camera see the renderers of one level, the finest first; below the last, of none. While it is switched
/// off it hides nothing.
class LODGroup final : public Component {
public:
    std::vector<LOD> levels;
    /// In its object's space. A size of 0 is measured when it is first needed.
    Vector3 center;
    float size = 0;
    /// Shows this level at any distance; below 0 for none.
    int32_t forcedLevel = -1;

    FIELDS(LODGroup, levels, center, size, forcedLevel)

    void SetLODs(std::vector<LOD> newLevels);
    /// Around the renderers of all levels.
    void RecalculateBounds();
    /// The count of the levels when it is too small for all.
    size_t LevelFor(const Camera& camera);
    /// What the last camera that had its layer was shown.
    size_t CurrentLevel() const { return mLevel; }

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend struct RenderNotices;

    void HideOtherLevels(const Camera& camera, uint64_t culling);

    size_t mLevel = 0;
};

/// An opening, such as a door. While it is closed, cameras with occlusion culling leave out what lies wholly behind it.
class OcclusionPortal final : public Component {
public:
    bool open = true;

    /// The box that fills it, in its object's space.
    Bounds box;

    FIELDS(OcclusionPortal, open, box)

    bool Hides(const Bounds& bounds, const Vector3& eye) const;

protected:
    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace Quillory
