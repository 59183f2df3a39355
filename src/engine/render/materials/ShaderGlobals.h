#pragma once

#include "engine/base/Runtime.h"
#include "engine/render/materials/ShaderValues.h"

namespace Quillory {

/// Values for all shaders. A value of the same name in a material or renderer takes precedence.
struct ShaderGlobals {
    static ShaderGlobals& Current() { return Runtime::State<ShaderGlobals>(); }
    /// Returns the global values and keywords.
    static ShaderValues& Values() { return Current().values; }

    ShaderValues values;
    /// Limits the level of detail of all shaders: 100 for the cheap version, 300 for the full one.
    int32_t maximumLOD = 300;
};

}  // namespace Quillory
