#pragma once

#include "engine/base/Runtime.h"
#include "engine/render/materials/ShaderValues.h"

namespace Quillory {

/// What every shader sees, unless its material or renderer has a value of that name.
struct ShaderGlobals {
    static ShaderGlobals& Current() { return Runtime::State<ShaderGlobals>(); }
    /// With the global keywords.
    static ShaderValues& Values() { return Current().values; }

    ShaderValues values;
    /// How fine shaders may work: 100 is the cheap form, 300 the full one.
    int32_t maximumLOD = 300;
};

}  // namespace Quillory
