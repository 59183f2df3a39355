#include "ui/framework/effects/UIGraphicExtension.h"

#include "engine/base/Runtime.h"
#include "engine/text/Label.h"
#include "ui/framework/effects/MaterialExtension.h"

namespace Quillory {

namespace {

/// The cached materials.
struct LookMaterials {
    /// Contains base materials, such as that of a sprite atlas, and a copy for each look with which a graphic has used
    /// them. A copy has the name `GraphicLook::MaterialNameFor`.
    std::unordered_map<std::string, std::shared_ptr<Material>> matDict;
    /// Materials that are no longer in the cache, but may still be in use.
    std::vector<Ref<Material>> lossMatLst;
};

/// The effects of a material: whether it is greyed out, and whether it has soft edges.
struct GraphicLook {
    bool gray = false;
    bool softClip = false;
    /// Size of the soft edges.
    Vector4 size;

    static GraphicLook Of(Material& material) {
        return {MaterialExtension::IsGray(&material), MaterialExtension::IsSoftClip(&material),
                MaterialExtension::GetSoftClipSize(&material)};
    }

    bool Differs(const GraphicLook& other) const {
        if (gray != other.gray || softClip != other.softClip) return true;
        const float x = size.x - other.size.x, y = size.y - other.size.y;
        const float z = size.z - other.size.z, w = size.w - other.size.w;
        return softClip && x * x + y * y + z * z + w * w >= 1e-10f;
    }

    std::string MaterialNameFor(const std::string& baseName) const {
        const std::string name = gray ? baseName + "_Gray" : baseName;
        if (!softClip) return name;
        return name + Format("_SoftClip_({0:F2}, {1:F2}, {2:F2}, {3:F2})", size.x, size.y, size.z, size.w);
    }

    /// Returns a copy of the material with this look.
    std::shared_ptr<Material> Copy(const Material& base, const std::string& name) const {
        const auto copy = std::make_shared<Material>(base);
        copy->SetName(name);
        MaterialExtension::SetGray(copy.get(), gray);
        // Create the property first, because `SetSoftClip` only changes existing ones.
        copy->SetVector("_SoftClipSize", size);
        MaterialExtension::SetSoftClip(copy.get(), softClip, size);
        return copy;
    }

    /// Adds a copy of the material with this look to the cache, and returns it.
    std::shared_ptr<Material> CacheCopy(const Material& base, const std::string& name) const {
        return Runtime::State<LookMaterials>().matDict[name] = Copy(base, name);
    }
};

/// Adds a copy of the material to the cache, without any effects. It is the base of the copies that `GetMat` makes.
void CacheBase(const Material& material, const std::string& baseName) {
    const GraphicLook noEffects{};
    noEffects.CacheCopy(material, baseName);
}

/// A greyed or clipped material is a copy of a base without these effects. Returns the name under which `GetMat` finds
/// the base of the given material in the cache. For a sprite atlas, this is the name of its texture, and the base is
/// added to the cache if necessary. For all other materials, it is `DefaultMatName`.
std::string BaseNameOf(const Material& material) {
    const Texture* texture = material.GetTexture("_MainTex");
    if (!texture) return UIGraphicExtension::DefaultMatName;

    // The material of an atlas has a name such as "atlas_icons". Its cached copies have the name of the texture, with a
    // suffix for their effects, such as "icons_Gray".
    const bool isCached = Runtime::State<LookMaterials>().matDict.contains(texture->Name());
    const bool isAtlas = material.Name().starts_with("atlas_");
    const bool isCachedCopy = isCached && material.Name().starts_with(texture->Name());
    if (!isAtlas && !isCachedCopy) return UIGraphicExtension::DefaultMatName;

    if (!isCached) CacheBase(material, texture->Name());
    return texture->Name();
}

/// Returns a material with the given look for a label. Labels need different materials than images: the default shader
/// can't draw glyphs, and a label's material may define its outline.
std::shared_ptr<Material> MaterialOfLabel(const Label& label, const GraphicLook& look) {
    const std::string baseName = "Common-UI-Text";
    const Material& current = label.GetMaterial();

    // Copy a custom material, such as one with an outline. These copies aren't cached.
    const bool isCustom = label.OwnMaterial() && !current.Name().starts_with(baseName);
    if (isCustom) return look.Copy(current, current.Name());

    // All other labels share the default material and its copies. The first label adds it to the cache, without
    // effects.
    if (!Runtime::State<LookMaterials>().matDict.contains(baseName)) CacheBase(current, baseName);
    return UIGraphicExtension::GetMat(baseName, look.gray, look.softClip, look.size);
}

}  // namespace

std::shared_ptr<Material> UIGraphicExtension::GetMat(const std::string& baseName, bool isGray, bool isSoftClip,
                                                     const Vector4& softClipSize) {
    auto& cache = Runtime::State<LookMaterials>().matDict;
    const GraphicLook look{isGray, isSoftClip, softClipSize};
    const std::string name = look.MaterialNameFor(baseName);
    if (const auto known = cache.find(name); known != cache.end()) return known->second;
    if (const auto base = cache.find(baseName); base != cache.end()) return look.CacheCopy(*base->second, name);

    // The base is unknown, so use the default material, which is created for the first call.
    if (baseName == DefaultMatName) CacheBase(Material(std::string(DefaultShaderName)), baseName);
    return GetMat(DefaultMatName, isGray, isSoftClip, softClipSize);
}

void UIGraphicExtension::ReplaceMat(Graphic* graphic, int gray, int softClip, const Vector4& softClipSize) {
    if (!graphic || (gray < 0 && softClip < 0)) return;
    const GraphicLook current = GraphicLook::Of(graphic->GetMaterial());
    GraphicLook changed = current;
    if (gray >= 0) changed.gray = gray == 1;
    if (softClip >= 0) changed = {changed.gray, softClip == 1, softClipSize};
    if (!changed.Differs(current)) return;
    if (const auto* label = dynamic_cast<Label*>(graphic))
        return graphic->SetMaterial(MaterialOfLabel(*label, changed));
    graphic->SetMaterial(GetMat(BaseNameOf(graphic->GetMaterial()), changed.gray, changed.softClip, changed.size));
}

void UIGraphicExtension::ChangeAtlasMaterial(Graphic* graphic, const AssetRef<Material>& newMat) {
    if (!graphic || !newMat) return;
    const GraphicLook look = GraphicLook::Of(graphic->GetMaterial());
    graphic->SetMaterial(newMat);
    SetGray(graphic, look.gray);
    SetSoftClip(graphic, look.softClip, look.size);
}

void UIGraphicExtension::ClearMaterialCache(bool isDestroyMat) {
    // Remember the materials, because graphics may still be using them. A later call may then remove them.
    auto& [cache, removedMaterials] = Runtime::State<LookMaterials>();
    for (const auto& [name, material] : cache) removedMaterials.emplace_back(material.get());
    cache.clear();

    if (isDestroyMat) {
        for (Graphic* graphic : SceneObject::FindObjectsOfType<Graphic>(/*withInactive=*/true)) {
            const Material* own = graphic->OwnMaterial().Get();
            const bool wasCached =
                own && std::find(removedMaterials.begin(), removedMaterials.end(), own) != removedMaterials.end();
            if (wasCached) graphic->SetMaterial(nullptr);
        }
    }
    // Forget the materials that nothing uses any longer.
    std::erase_if(removedMaterials, [](const Ref<Material>& material) { return !material; });
}

}  // namespace Quillory
