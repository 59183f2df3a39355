#pragma once

#include <map>
#include <optional>

#include "engine/render/materials/ShaderValues.h"

namespace Quillory {

class Shader;

/// A compiled variant of a shader pass.
struct GlProgram {
    /// An input of the shader program: a uniform, texture, image or buffer.
    struct Input {
        /// Where the value comes from. `Values` means the material's own values and the global shader values.
        enum class Source { Values, Matrix, Tint, Clip, MainTexture, ShadowMap };

        PropertyId id;
        Source source = Source::Values;
        unsigned type = 0;
        int location = -1;
        /// Length of the array; 1 if the input isn't an array.
        int count = 1;
        /// Binding unit, for textures, images and buffers.
        int unit = 0;
        Vector4 default_;
        /// The value last sent to the program. Empty if none has been sent yet.
        mutable std::optional<Vector4> sent;
    };

    /// OpenGL name; 0 if the program doesn't compile.
    unsigned name = 0;
    std::vector<Input> inputs;
};

/// Compiles shader variants when they are first needed. Keeps them as long as the device exists, because an unloaded
/// shader may be loaded again.
class GlPrograms {
public:
    GlPrograms() = default;
    GlPrograms(const GlPrograms&) = delete;
    ~GlPrograms();

    /// Returns the compiled program, or null if the code doesn't compile. Compile errors are logged once per shader.
    /// The shader file itself must be valid.
    const GlProgram* Get(const Shader& shader, int pass, uint32_t variant);

private:
    struct ShaderPrograms {
        /// For each pass, the variant bits that affect its code.
        std::vector<uint32_t> relevantBits;
        std::map<std::pair<int, uint32_t>, GlProgram> programs;
        bool reported = false;
    };

    /// The key is a hash of the shader's text.
    std::map<size_t, ShaderPrograms> mShaders;
};

}  // namespace Quillory
