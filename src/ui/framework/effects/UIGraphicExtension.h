#pragma once

#include "engine/ui/Graphic.h"

namespace Quillory {

/// Greys and soft-clips graphics. Those with the same look share one material, out of a cache.
struct UIGraphicExtension {
    static constexpr const char* DefaultMatName = "Common-UI-Default";
    static constexpr const char* DefaultShaderName = "Quillory/UI/Default";

    /// The shared material of a look, made from its base. For a base that the cache lacks, the default one is taken.
    static std::shared_ptr<Material> GetMat(const std::string& baseName, bool isGray, bool isSoftClip,
                                            const Vector4& softClipSize);
    /// Changes the look of a graphic. A state below 0 is kept, 1 is on, any other off.
    static void ReplaceMat(Graphic* graphic, int gray, int softClip, const Vector4& softClipSize);
    static void SetGray(Graphic* graphic, bool isGray) { ReplaceMat(graphic, isGray, -1, {}); }
    static void SetSoftClip(Graphic* graphic, bool isSoftClip, const Vector4& softClipSize) {
        ReplaceMat(graphic, -1, isSoftClip, softClipSize);
    }
    /// Gives the graphic another material, on which it keeps its look.
    static void ChangeAtlasMaterial(Graphic* graphic, const AssetRef<Material>& newMat);
    /// Empties the cache; a material ends with its last user. `isDestroyMat` also takes it from its users, and so all
    /// that have left the cache earlier.
    static void ClearMaterialCache(bool isDestroyMat);
};

}  // namespace Quillory
