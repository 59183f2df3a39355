#pragma once

#include "engine/render/Material.h"

namespace Quillory {

/// The switches of the UI shaders. Without a material they do nothing, or answer false or zero.
struct MaterialExtension {
    static bool IsGray(const Material* material);
    static void SetGray(Material* material, bool gray);
    static bool IsSoftClip(const Material* material);
    /// The size is only set where the material has one.
    static void SetSoftClip(Material* material, bool clips, const Vector4& softness);
    static Vector4 GetSoftClipSize(const Material* material);
};

}  // namespace Quillory
