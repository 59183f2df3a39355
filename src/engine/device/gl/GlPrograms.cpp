#include "engine/device/gl/GlPrograms.h"

#include <GLES3/gl31.h>

#include "engine/base/Debug.h"
#include "engine/drawing/FramePlan.h"
#include "engine/shading/BuiltInShaders.h"
#include "engine/shading/ParsedShader.h"

namespace Quillory {

namespace {

constexpr std::pair<uint32_t, const char*> kEngineSwitches[] = {{VariantBits::kTextured, "TEXTURED"},
                                                                {VariantBits::kShadows, "SHADOWS"},
                                                                {VariantBits::kLamps, "LAMPS"},
                                                                {VariantBits::kInstanced, "COPIES"}};

/// Returns the variant bits that affect the code of a pass: those whose names are in the code. Variants that only
/// differ in other bits share a program.
uint32_t RelevantBits(const ParsedShader& parsed, const ShaderPass& pass) {
    const std::string code = parsed.common + pass.vertex + pass.fragment + pass.compute;
    const auto mentions = [&](std::string_view word) { return code.find(word) != code.npos; };
    // `Engine.glsl` uses these bits in every shader.
    uint32_t bits = VariantBits::kBones | VariantBits::kInstanced;
    if (mentions("DETAIL")) bits |= VariantBits::kHighDetail;
    for (const auto& [bit, word] : kEngineSwitches) {
        if (mentions(word)) bits |= bit;
    }
    // Keyword i has bit i. `VariantBits` only contains higher bits.
    for (size_t i = 0; i < parsed.keywords.size(); ++i) {
        if (mentions(parsed.keywords[i])) bits |= 1u << i;
    }
    return bits;
}

/// Returns the complete code of a stage ("VERTEX", "FRAGMENT" or "COMPUTE"). The variant's bits become definitions at
/// its start.
std::string StageText(const ParsedShader& parsed, uint32_t variant, const char* stage, const std::string& code) {
    // "DETAIL" is a level of detail, like `ShaderGlobals::maximumLOD`: 300 is high, 100 is low.
    std::string text = Format("#version 310 es\n#define {0}\n#define BONES {1}\n#define DETAIL {2}\n", stage,
                              (variant & VariantBits::kBones) >> VariantBits::kBonesShift,
                              variant & VariantBits::kHighDetail ? 300 : 100);
    for (const auto& [bit, word] : kEngineSwitches) {
        if (variant & bit) text += Format("#define {0} 1\n", word);
    }
    for (size_t i = 0; i < parsed.keywords.size(); ++i) {
        if (variant >> i & 1) text += Format("#define {0} 1\n", parsed.keywords[i]);
    }
    text += BuiltInShaders::Library("Engine");
    for (const ShaderProperty& property : parsed.properties) {
        constexpr const char* kTypes[] = {"float", "vec4", "vec4", "sampler2D"};
        text += Format("uniform {0} {1};\n", kTypes[int(property.kind)], property.name);
    }
    return text + parsed.common + code;
}

/// Returns the first line of the compiler's or linker's log.
std::string InfoLog(GLuint name, void (*ask)(GLuint, GLsizei, GLsizei*, GLchar*)) {
    char log[512] = {};
    ask(name, sizeof log - 1, nullptr, log);
    const std::string_view all = log;
    return std::string(all.substr(0, all.find('\n')));
}

/// Compiles a shader stage and attaches it to the program. Throws `Error` with the compiler's message if that fails.
void AttachStage(GLuint program, GLenum kind, const std::string& text) {
    const GLuint stage = glCreateShader(kind);
    const char* start = text.c_str();
    glShaderSource(stage, 1, &start, nullptr);
    glCompileShader(stage);
    glAttachShader(program, stage);
    glDeleteShader(stage);  // Only takes effect when the program is deleted.
    GLint compiled = 0;
    glGetShaderiv(stage, GL_COMPILE_STATUS, &compiled);
    if (!compiled) throw Error(InfoLog(stage, glGetShaderInfoLog));
}

/// Compiles the code of the pass, and links it to a program. Throws `Error` if that fails.
void LinkPass(GLuint program, const ParsedShader& parsed, const ShaderPass& pass, uint32_t variant) {
    if (!pass.IsKernel()) {
        AttachStage(program, GL_VERTEX_SHADER, StageText(parsed, variant, "VERTEX", pass.vertex));
        AttachStage(program, GL_FRAGMENT_SHADER, StageText(parsed, variant, "FRAGMENT", pass.fragment));
    } else {
        AttachStage(program, GL_COMPUTE_SHADER, StageText(parsed, variant, "COMPUTE", pass.compute));
    }
    glLinkProgram(program);
    GLint linked = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &linked);
    if (!linked) throw Error(InfoLog(program, glGetProgramInfoLog));
}

GlProgram::Input::Source SourceOfInput(std::string_view name) {
    using Source = GlProgram::Input::Source;
    constexpr std::pair<std::string_view, Source> kSources[] = {{"_ObjectToWorld", Source::Matrix},
                                                                {"_Tint", Source::Tint},
                                                                {"_ClipRect", Source::Clip},
                                                                {"_MainTex", Source::MainTexture},
                                                                {"_ShadowMap", Source::ShadowMap}};
    const auto* found = std::ranges::find(kSources, name, [](const auto& entry) { return entry.first; });
    return found == std::end(kSources) ? Source::Values : found->second;
}

/// Longer names of inputs are truncated.
constexpr GLsizei kMaxNameLength = 256;

/// Adds the program's numbers, textures and images. Assigns a texture unit to each texture.
void AddUniforms(GLuint program, const ParsedShader& parsed, std::vector<GlProgram::Input>& inputs) {
    char name[kMaxNameLength];
    GLint count = 0, units = 0;
    glGetProgramiv(program, GL_ACTIVE_UNIFORMS, &count);
    for (GLint i = 0; i < count; ++i) {
        GlProgram::Input input;
        glGetActiveUniform(program, GLuint(i), sizeof name, nullptr, &input.count, &input.type, name);
        // Members of a uniform block have no location. They are set together with the whole block.
        input.location = glGetUniformLocation(program, name);
        if (input.location < 0) continue;
        // OpenGL adds this suffix to the names of arrays.
        std::string_view plainName = name;
        if (plainName.ends_with("[0]")) plainName.remove_suffix(3);
        input.id = plainName;
        input.source = SourceOfInput(plainName);
        const auto property = std::ranges::find(parsed.properties, plainName, &ShaderProperty::name);
        if (property != parsed.properties.end()) input.default_ = property->default_;
        if (input.type == GL_SAMPLER_2D || input.type == GL_SAMPLER_2D_SHADOW) {
            input.unit = units;
            ++units;
            glProgramUniform1i(program, input.location, input.unit);
        } else if (input.type == GL_IMAGE_2D) {
            glGetUniformiv(program, input.location, &input.unit);
        }
        inputs.push_back(input);
    }
}

/// Adds the buffers of a compute shader.
void AddBuffers(GLuint program, std::vector<GlProgram::Input>& inputs) {
    char name[kMaxNameLength];
    GLint count = 0;
    glGetProgramInterfaceiv(program, GL_SHADER_STORAGE_BLOCK, GL_ACTIVE_RESOURCES, &count);
    for (GLint i = 0; i < count; ++i) {
        glGetProgramResourceName(program, GL_SHADER_STORAGE_BLOCK, GLuint(i), sizeof name, nullptr, name);
        GlProgram::Input input{.id = name, .type = GL_SHADER_STORAGE_BLOCK};
        const GLenum binding = GL_BUFFER_BINDING;
        glGetProgramResourceiv(program, GL_SHADER_STORAGE_BLOCK, GLuint(i), 1, &binding, 1, nullptr, &input.unit);
        inputs.push_back(input);
    }
}

/// Returns the program's inputs. Images and buffers have their units specified in the shader code.
std::vector<GlProgram::Input> InputsOf(GLuint program, const ParsedShader& parsed) {
    std::vector<GlProgram::Input> inputs;
    AddUniforms(program, parsed, inputs);
    AddBuffers(program, inputs);
    return inputs;
}

}  // namespace

GlPrograms::~GlPrograms() {
    for (const auto& [fingerprint, entry] : mShaders) {
        for (const auto& [key, program] : entry.programs) glDeleteProgram(program.name);
    }
}

const GlProgram* GlPrograms::Get(const Shader& shader, int pass, uint32_t variant) {
    const ParsedShader& parsed = *shader.Parsed();
    ShaderPrograms& variants = mShaders[shader.Fingerprint()];
    if (variants.relevantBits.empty()) {
        for (const ShaderPass& each : parsed.passes) variants.relevantBits.push_back(RelevantBits(parsed, each));
    }
    variant &= variants.relevantBits[pass];
    const auto [entry, isNew] = variants.programs.try_emplace({pass, variant});
    GlProgram& program = entry->second;
    if (isNew) {
        program.name = glCreateProgram();
        try {
            LinkPass(program.name, parsed, parsed.passes[pass], variant);
            program.inputs = InputsOf(program.name, parsed);
        } catch (const Error& error) {
            glDeleteProgram(program.name);
            program.name = 0;
            const bool isFirstError = !std::exchange(variants.reported, true);
            if (isFirstError) Debug::LogError("The shader {0} is broken: {1}", shader.Name(), error.what());
        }
    }
    return program.name ? &program : nullptr;
}

}  // namespace Quillory
