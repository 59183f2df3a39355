#include "engine/drawing/DrawValues.h"

#include "engine/render/materials/ShaderGlobals.h"

namespace Quillory {

const ShaderValue* ValueFor(PropertyId id, const PlannedDraw& draw) {
    const ShaderValues* const places[] = {draw.block, draw.material, &ShaderGlobals::Values()};
    for (const ShaderValues* place : places) {
        if (const ShaderValue* value = place ? place->Find(id) : nullptr) return value;
    }
    return nullptr;
}

Vector4 NumbersOf(const ShaderValue* value, const Vector4& default_) {
    if (const auto* number = std::get_if<float>(value)) return {*number, *number, *number, *number};
    if (const auto* color = std::get_if<Color>(value)) return {color->r, color->g, color->b, color->a};
    const auto* vector = std::get_if<Vector4>(value);
    return vector ? *vector : default_;
}

int StateOf(const PlannedDraw& draw, const Shader& shader, int pass, PassState which) {
    const ShaderForm& form = *shader.Form();
    const auto& [value, property] = form.passes[pass].state[size_t(which)];
    if (property < 0) return value;
    return ToInt(NumbersOf(ValueFor(shader.PropertyIds()[property], draw), form.properties[property].default_).x);
}

}  // namespace Quillory
