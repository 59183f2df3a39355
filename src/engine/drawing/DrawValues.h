#pragma once

#include "engine/drawing/FramePlan.h"
#include "engine/shading/ShaderForm.h"

namespace Quillory {

/// From the draw's block, else its material, else the globals; none where nobody has set it.
const ShaderValue* ValueFor(PropertyId id, const PlannedDraw& draw);
Vector4 NumbersOf(const ShaderValue* value, const Vector4& default_);
/// The settings of a shader's pass, by `PassState`. Some may be numbers of the material.
using PassStates = std::array<int, size_t(PassState::Count)>;
PassStates StatesOf(const PlannedDraw& draw, const Shader& shader, int pass);

}  // namespace Quillory
