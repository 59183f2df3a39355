#pragma once

#include "engine/drawing/FramePlan.h"
#include "engine/shading/ParsedShader.h"

namespace Quillory {

/// Looks for a shader value in the property block of the draw call, then in its material, then in the global values.
/// Returns null if none of them has it.
const ShaderValue* ValueFor(PropertyId id, const PlannedDraw& draw);
Vector4 NumbersOf(const ShaderValue* value, const Vector4& default_);
/// The render states of a shader pass, indexed by `PassState`. Some may come from the material.
using PassStates = std::array<int, size_t(PassState::Count)>;
/// Returns the render states for a draw call with the given pass of `shader`.
PassStates StatesOf(const PlannedDraw& draw, const Shader& shader, int pass);

}  // namespace Quillory
