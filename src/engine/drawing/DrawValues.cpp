#include "engine/drawing/DrawValues.h"

#include "engine/render/materials/ShaderGlobals.h"

namespace Quillory {

const ShaderValue* ValueFor(PropertyId id, const PlannedDraw& draw) {
    const ShaderValues* const sources[] = {draw.block, draw.material, &ShaderGlobals::Values()};
    for (const ShaderValues* source : sources) {
        if (const ShaderValue* value = source ? source->Find(id) : nullptr) return value;
    }
    return nullptr;
}

Vector4 NumbersOf(const ShaderValue* value, const Vector4& default_) {
    if (const auto* number = std::get_if<float>(value)) return {*number, *number, *number, *number};
    if (const auto* color = std::get_if<Color>(value)) return {color->r, color->g, color->b, color->a};
    const auto* vector = std::get_if<Vector4>(value);
    return vector ? *vector : default_;
}

PassStates StatesOf(const PlannedDraw& draw, const Shader& shader, int pass) {
    const ParsedShader& parsed = *shader.Parsed();
    PassStates states;
    std::ranges::transform(parsed.passes[pass].state, states.begin(), [&](const StateSource& source) {
        if (source.IsFixed()) return source.value;
        // The state is the value of a float property. `NumbersOf` returns it in each component of the vector.
        const PropertyId id = shader.PropertyIds()[source.property];
        const ShaderProperty& property = parsed.properties[source.property];
        return ToInt(NumbersOf(ValueFor(id, draw), property.default_).x);
    });
    return states;
}

}  // namespace Quillory
