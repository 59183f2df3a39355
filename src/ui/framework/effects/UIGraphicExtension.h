#pragma once

#include "engine/ui/Graphic.h"

namespace Quillory {

/// Greys out and soft-clips graphics. Graphics with the same look share a cached material.
struct UIGraphicExtension {
    static constexpr const char* DefaultMatName = "Common-UI-Default";
    static constexpr const char* DefaultShaderName = "Quillory/UI/Default";

    /// Returns the shared material with the given look, derived from the cached material `baseName`. If that isn't
    /// cached, uses the default material.
    static std::shared_ptr<Material> GetMat(const std::string& baseName, bool isGray, bool isSoftClip,
                                            const Vector4& softClipSize);
    /// Changes the look of a graphic. `gray` and `softClip`: 1 turns the effect on, a negative value leaves it
    /// unchanged, and any other value turns it off.
    static void ReplaceMat(Graphic* graphic, int gray, int softClip, const Vector4& softClipSize);
    static void SetGray(Graphic* graphic, bool isGray) { ReplaceMat(graphic, isGray, -1, {}); }
    static void SetSoftClip(Graphic* graphic, bool isSoftClip, const Vector4& softClipSize) {
        ReplaceMat(graphic, -1, isSoftClip, softClipSize);
    }
    /// Replaces the graphic's material. The graphic stays greyed and soft-clipped if it was.
    static void ChangeAtlasMaterial(Graphic* graphic, const AssetRef<Material>& newMat);
    /// Empties the cache. Graphics keep using its materials, unless `isDestroyMat` is set: then they lose every
    /// material that has ever been in the cache.
    static void ClearMaterialCache(bool isDestroyMat);
};

}  // namespace Quillory
