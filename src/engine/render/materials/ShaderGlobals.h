#pragma once

#include "engine/base/Runtime.h"
#include "engine/render/materials/ShaderValues.h"

namespace Quillory {

/// Shader values that apply everywhere. A value with the same name in a material or renderer takes precedence.
struct ShaderGlobals {
    static ShaderGlobals& Current() { return Runtime::State<ShaderGlobals>(); }
    /// Returns the global values and keywords.
    static ShaderValues& Values() { return Current().values; }

    ShaderValues values;
    /// Maximum level of detail of all shaders: 100 for the cheap version, 300 for the full one.
    int32_t maximumLOD = 300;
};

}  // namespace Quillory
