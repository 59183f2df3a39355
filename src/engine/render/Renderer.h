#pragma once

#include "engine/content/EnumNames.h"
#include "engine/math/Bounds.h"
#include "engine/render/materials/Material.h"

namespace Quillory {

enum class ShadowCastingMode { Off, On, TwoSided, ShadowsOnly };
ENUM_NAMES(ShadowCastingMode, "off", "on", "twoSided", "shadowsOnly")

/// Base class for everything that cameras draw. If a derived class overrides `OnEnable` or `OnDisable`, it must also
/// call the base class version.
class Renderer : public Component {
public:
    /// One material per sub-mesh. They are shared with other renderers, unless `GetMaterial` has made a copy.
    std::vector<AssetRef<Material>> materials;
    ShadowCastingMode shadowCastingMode = ShadowCastingMode::On;
    bool receiveShadows = true;
    /// Name of the sorting layer; see `SortingLayers`.
    std::string sortingLayer;
    int32_t sortingOrder = 0;
    /// Maps the second UV set to this renderer's part of the light map: scale in x and y, offset in z and w.
    Vector4 lightmapScaleOffset{1, 1, 0, 0};
    MaterialPropertyBlock properties;

    FIELDS(Renderer, materials, shadowCastingMode, receiveShadows, sortingLayer, sortingOrder, lightmapScaleOffset)

    /// Returns all enabled renderers. Their order is the same in every run, but isn't the creation order.
    static std::span<Renderer* const> All();

    /// Returns null if there is no material with this index.
    Material* SharedMaterial(size_t index = 0) const {
        return index < materials.size() ? materials[index].Get() : nullptr;
    }
    void SetSharedMaterial(AssetRef<Material> material, size_t index = 0);
    /// Returns a copy of the shared material that only this renderer uses. The first call creates the copy.
    Material* GetMaterial(size_t index = 0);
    /// Sets a material that only this renderer uses, so that `GetMaterial` returns it without making a copy.
    void SetMaterial(AssetRef<Material> material, size_t index = 0);

    virtual Bounds WorldBounds() const = 0;
    /// Returns true if the renderer can be skipped, because it has nothing to draw at the moment. Only particle systems
    /// check this.
    virtual bool IsEmpty() const { return false; }
    /// Whether any camera saw the renderer in the last frame.
    bool IsVisible() const { return mVisible; }

protected:
    Renderer() = default;

    void OnEnable() override;
    void OnDisable() override;

private:
    friend class LODGroup;
    friend struct RenderLoop;

    /// Has the same indices as `materials`. Contains the instance ID of each material that only this renderer uses.
    std::vector<int32_t> mOwnMaterials;
    size_t mIndex = 0;
    /// Value of `RenderLoop::mCullings` when an `LODGroup` last hid this renderer.
    uint64_t mHiddenInCulling = 0;
    uint64_t mSeenInFrame = 0;
    bool mVisible = false;
};

}  // namespace Quillory
