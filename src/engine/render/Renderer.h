#pragma once

#include "engine/content/EnumNames.h"
#include "engine/math/Bounds.h"
#include "engine/render/materials/Material.h"

namespace Quillory {

enum class ShadowCastingMode { Off, On, TwoSided, ShadowsOnly };
ENUM_NAMES(ShadowCastingMode, "off", "on", "twoSided", "shadowsOnly")

/// Base of what cameras draw. A class that overrides `OnEnable` or `OnDisable` calls these.
class Renderer : public Component {
public:
    /// One a sub-mesh; shared with others unless `GetMaterial` has made a copy.
    std::vector<AssetRef<Material>> materials;
    ShadowCastingMode shadowCastingMode = ShadowCastingMode::On;
    bool receiveShadows = true;
    /// See `SortingLayers`.
    std::string sortingLayer;
    int32_t sortingOrder = 0;
    /// Where its second UV set lies in the light map: scale in x and y, offset in z and w.
    Vector4 lightmapScaleOffset{1, 1, 0, 0};
    MaterialPropertyBlock properties;

    FIELDS(Renderer, materials, shadowCastingMode, receiveShadows, sortingLayer, sortingOrder, lightmapScaleOffset)

    /// Those that are switched on. The order follows from the run, but is not that of creation.
    static std::span<Renderer* const> All();

    /// None when there is no such material.
    Material* SharedMaterial(size_t index = 0) const {
        return index < materials.size() ? materials[index].Get() : nullptr;
    }
    void SetSharedMaterial(AssetRef<Material> material, size_t index = 0);
    /// The same, but a copy that belongs to this renderer alone, made when it is first asked for.
    Material* GetMaterial(size_t index = 0);
    /// Takes the material as its own: `GetMaterial` gives it without a copy.
    void SetMaterial(AssetRef<Material> material, size_t index = 0);

    virtual Bounds WorldBounds() const = 0;
    /// Whether a camera saw it in the last frame.
    bool IsVisible() const { return mVisible; }

protected:
    Renderer() = default;

    void OnEnable() override;
    void OnDisable() override;

private:
    friend class LODGroup;
    friend struct RenderNotices;

    /// The instance ids of its own materials, by index.
    std::vector<int32_t> mOwnMaterials;
    size_t mPlace = 0;
    /// The culling in which its detail group has left it out.
    uint64_t mHiddenIn = 0;
    uint64_t mSeenInFrame = 0;
    bool mVisible = false;
};

}  // namespace Quillory
