#pragma once

#include "engine/math/Vector.h"

namespace Quillory {

class Material;

enum class ShaderBlendMode { Invalid = -1, Opaque, AlphaBlend, AlphaTest, Additive };

/// Reads and changes the settings of UI shaders. If the material is null, setters do nothing, and getters return false
/// or zero.
struct MaterialExtension {
    static constexpr const char* GrayKeyword = "_GRAY";
    static constexpr const char* SoftClipKeyword = "_SOFTCLIP";
    static constexpr const char* AtlasModeRGBAKeyword = "_ATLASMODE_RGBA";
    static constexpr const char* AtlasModeAlphaKeyword = "_ATLASMODE_ALPHA";
    static constexpr const char* AtlasModeMaskKeyword = "_ATLASMODE_MASK";
    static constexpr const char* kAtlasModes[] = {AtlasModeRGBAKeyword, AtlasModeAlphaKeyword, AtlasModeMaskKeyword};

    static bool IsGray(const Material* material);
    static void SetGray(Material* material, bool gray);
    static bool IsSoftClip(const Material* material);
    static void SetSoftClip(Material* material, bool softClip, const Vector4& softness);
    static Vector4 GetSoftClipSize(const Material* material);
    /// Returns the material's `ShaderBlendMode`; -1 if the material is null.
    static int GetBlendMode(const Material* material);
    static void SetBlendMode(Material* material, ShaderBlendMode mode);
    static void CopyAtlasModeFrom(Material* material, const Material* source);
};

}  // namespace Quillory
