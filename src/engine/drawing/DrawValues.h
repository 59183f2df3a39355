#pragma once

#include "engine/drawing/FramePlan.h"
#include "engine/shading/ShaderForm.h"

namespace Quillory {

/// From the draw's block, else its material, else the globals; none where nobody has set it.
const ShaderValue* ValueFor(PropertyId id, const PlannedDraw& draw);
Vector4 NumbersOf(const ShaderValue* value, const Vector4& default_);
/// A setting of a shader's pass, which may be a number of the material.
int StateOf(const PlannedDraw& draw, const Shader& shader, int pass, PassState which);

}  // namespace Quillory
