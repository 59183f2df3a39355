#pragma once

#include "engine/ui/Graphic.h"

namespace Quillory {

/// Greys out graphics, and gives them soft edges (soft clipping). Graphics with the same look share one cached
/// material.
struct UIGraphicExtension {
    static constexpr const char* DefaultMatName = "Common-UI-Default";
    static constexpr const char* DefaultShaderName = "Quillory/UI/Default";

    /// Returns the shared material with the given look, based on the cached material `baseName`, or on the default
    /// material if `baseName` isn't cached.
    static std::shared_ptr<Material> GetMat(const std::string& baseName, bool isGray, bool isSoftClip,
                                            const Vector4& softClipSize);
    /// Changes a graphic's look. For `gray` and `softClip`, 1 enables the effect, a negative value leaves it unchanged,
    /// and any other value disables it.
    static void ReplaceMat(Graphic* graphic, int gray, int softClip, const Vector4& softClipSize);
    static void SetGray(Graphic* graphic, bool isGray) { ReplaceMat(graphic, isGray, -1, {}); }
    static void SetSoftClip(Graphic* graphic, bool isSoftClip, const Vector4& softClipSize) {
        ReplaceMat(graphic, -1, isSoftClip, softClipSize);
    }
    /// Replaces the graphic's material. Graphics that are greyed out or soft-clipped keep this effect.
    static void ChangeAtlasMaterial(Graphic* graphic, const AssetRef<Material>& newMat);
    /// Empties the cache. If `isDestroyMat` is false, graphics keep using the cached materials. If true, all materials
    /// that have ever been cached are removed from their graphics.
    static void ClearMaterialCache(bool isDestroyMat);
};

}  // namespace Quillory
