#pragma once

#include <map>
#include <optional>

#include "engine/render/materials/ShaderValues.h"

namespace Quillory {

class Shader;

/// One variant of one pass, ready to run.
struct GlProgram {
    /// A value that the program reads by its name.
    struct Input {
        /// Who knows the value, if it is none of the material's.
        enum class From { Values, Matrix, Tint, Clip, MainTexture, ShadowMap };

        PropertyId id;
        From from = From::Values;
        unsigned type = 0;
        int location = -1;
        /// Of an array, else 1.
        int count = 1;
        /// Of a texture, an image or a buffer.
        int unit = 0;
        Vector4 default_;
        /// The numbers that the program holds, once any were sent.
        mutable std::optional<Vector4> sent;
    };

    /// 0 for one that does not compile.
    unsigned name = 0;
    std::vector<Input> inputs;
};

/// Compiles each variant of a shader when it is first needed, and keeps it as long as the device lasts: also for a
/// shader that is unloaded and comes again.
class GlPrograms {
public:
    GlPrograms() = default;
    GlPrograms(const GlPrograms&) = delete;
    ~GlPrograms();

    /// The shader's form is whole. None, and one error line a shader, when its code is not.
    const GlProgram* Get(const Shader& shader, int pass, uint32_t variant);

private:
    struct Known {
        /// For each pass, the bits of a variant that its code asks about.
        std::vector<uint32_t> telling;
        std::map<std::pair<int, uint32_t>, GlProgram> programs;
        bool reported = false;
    };

    /// By the fingerprint of the text.
    std::map<size_t, Known> mShaders;
};

}  // namespace Quillory
