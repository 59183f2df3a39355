#include "engine/device/gl/GlDevice.h"

#include <GLES3/gl31.h>
#include <GLES2/gl2ext.h>

#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"
#include "engine/drawing/PlanWriter.h"
#include "engine/render/Graphics.h"
#include "engine/render/GraphicsDeviceInfo.h"
#include "engine/render/materials/ShaderGlobals.h"

namespace Quillory {

namespace {

// clang-format off
constexpr GLenum kGlFactors[] = {
    GL_ZERO, GL_ONE, GL_DST_COLOR, GL_SRC_COLOR, GL_ONE_MINUS_DST_COLOR, GL_SRC_ALPHA, GL_ONE_MINUS_SRC_COLOR,
    GL_DST_ALPHA, GL_ONE_MINUS_DST_ALPHA, GL_SRC_ALPHA_SATURATE, GL_ONE_MINUS_SRC_ALPHA};
// Indexed by `CompareMode`.
constexpr GLenum kGlTests[] = {
    GL_ALWAYS, GL_NEVER, GL_LESS, GL_EQUAL, GL_LEQUAL, GL_GREATER, GL_NOTEQUAL, GL_GEQUAL, GL_ALWAYS};
constexpr GLenum kGlActions[] = {GL_KEEP, GL_ZERO, GL_REPLACE, GL_INCR, GL_DECR, GL_INVERT, GL_INCR_WRAP, GL_DECR_WRAP};
// clang-format on

/// Returns the choice with the given index. Materials may contain invalid indices, so the index is clamped.
GLenum ChoiceAt(std::span<const GLenum> choices, int number) {
    return choices[size_t(std::clamp(number, 0, int(choices.size()) - 1))];
}

void Switch(GLenum what, bool on) {
    on ? glEnable(what) : glDisable(what);
}

const Texture* TextureOf(const ShaderValue* value) {
    const auto* texture = std::get_if<AssetRef<Texture>>(value);
    return texture ? texture->Get() : nullptr;
}

/// Uploads an array of `count` entries, by calling `upload` with their number and their floats. Entries that `value`
/// doesn't contain are set to zero, so that no values from an earlier draw remain. `value` may be null.
template <class Entry, class Upload>
void SetArray(const ShaderValue* value, int count, Upload&& upload) {
    constexpr size_t kFloats = sizeof(Entry) / sizeof(float);
    float all[ShaderValues::kMaxArrayLength * kFloats];
    const size_t entries = std::min(size_t(count), ShaderValues::kMaxArrayLength);
    std::fill_n(all, entries * kFloats, 0.0f);
    const auto* list = std::get_if<std::vector<Entry>>(value);
    if (list && !list->empty()) std::memcpy(all, list->data(), std::min(entries, list->size()) * sizeof(Entry));
    upload(GLsizei(entries), all);
}

/// Uploads a vector, unless the program still has the same value from an earlier draw.
void SetVector(const GlProgram::Input& input, const Vector4& v) {
    if (input.sent && std::memcmp(&*input.sent, &v, sizeof v) == 0) return;
    input.sent = v;
    const GLint at = input.location;
    switch (input.type) {
        case GL_FLOAT: return glUniform1f(at, v.x);
        case GL_FLOAT_VEC2: return glUniform2f(at, v.x, v.y);
        case GL_FLOAT_VEC3: return glUniform3f(at, v.x, v.y, v.z);
        case GL_FLOAT_VEC4: return glUniform4f(at, v.x, v.y, v.z, v.w);
        case GL_BOOL:
        case GL_INT: return glUniform1i(at, ToInt(v.x));
        case GL_UNSIGNED_INT: return glUniform1ui(at, GLuint(std::max(ToInt(v.x), 0)));
    }
}

/// Uploads a number, vector or matrix, or an array of these. `value` may be null.
void SetNumbers(const GlProgram::Input& input, const ShaderValue* value) {
    const GLint at = input.location;
    if (input.count > 1) {
        if (input.type == GL_FLOAT) {
            SetArray<float>(value, input.count, [&](GLsizei count, const float* all) { glUniform1fv(at, count, all); });
        } else if (input.type == GL_FLOAT_VEC4) {
            SetArray<Vector4>(value, input.count,
                              [&](GLsizei count, const float* all) { glUniform4fv(at, count, all); });
        } else if (input.type == GL_FLOAT_MAT4) {
            SetArray<Matrix4x4>(value, input.count,
                                [&](GLsizei count, const float* all) { glUniformMatrix4fv(at, count, GL_FALSE, all); });
        }
        return;
    }
    if (input.type != GL_FLOAT_MAT4) return SetVector(input, NumbersOf(value, input.default_));
    const auto* matrix = std::get_if<Matrix4x4>(value);
    glUniformMatrix4fv(at, 1, GL_FALSE, (matrix ? *matrix : Matrix4x4()).m);
}

Rect WholeTarget(const PlannedPass& pass) {
    return {0, 0, pass.values.targetSize.x, pass.values.targetSize.y};
}

}  // namespace

static std::string DeviceText(GLenum what) {
    const auto* text = reinterpret_cast<const char*>(glGetString(what));
    return text ? text : "";
}

static bool HasExtension(std::string_view name) {
    return DeviceText(GL_EXTENSIONS).find(name) != std::string::npos;
}

static GraphicsDeviceInfo QueryDeviceInfo() {
    GraphicsDeviceInfo info{.name = DeviceText(GL_RENDERER),
                            .vendor = DeviceText(GL_VENDOR),
                            .version = DeviceText(GL_VERSION),
                            .hasDevice = true};
    info.astcTextures = HasExtension("GL_KHR_texture_compression_astc_ldr");
    info.normalized16Textures = HasExtension("GL_EXT_texture_norm16");
    info.floatTargets = HasExtension("GL_EXT_color_buffer_float");
    info.halfTargets = info.floatTargets || HasExtension("GL_EXT_color_buffer_half_float");
    glGetIntegerv(GL_MAX_DRAW_BUFFERS, &info.renderTargetCount);
    return info;
}

GlDevice::GlDevice() {
    Runtime::State<GraphicsDeviceInfo>() = QueryDeviceInfo();
    // Shaders write colours as they should appear on the screen. Some drivers create windows that expect linear colours
    // instead, and would convert them, which makes the image too bright.
    if (HasExtension("GL_EXT_sRGB_write_control")) glDisable(GL_FRAMEBUFFER_SRGB_EXT);
    glDisable(GL_DITHER);
    glPolygonOffset(1.2f, 1);
}

void GlDevice::Run(const FramePlan& plan) {
    mTextures.ReleaseDestroyed();
    mBuffers.ReleaseDestroyed();
    mBuffers.Upload(plan);
    for (size_t i = 0; i < plan.passes.size(); ++i) {
        const PlannedPass& pass = plan.passes[i];
        if (pass.command) RunCommand(*pass.command);
        const bool hasNoEffect =
            !pass.drawCount && !pass.clearColor && !pass.clearDepth && !pass.depthFrom && !pass.discardsDepth;
        if (hasNoEffect || !BeginPass(pass)) continue;
        mBuffers.BindPass(i);
        for (const PlannedDraw& draw : plan.DrawsOf(pass)) Draw(draw, pass);
        if (pass.discardsDepth) DiscardTarget(pass, Discard::Depth);
    }
}

/// Runs a `SetGlobal` or `Dispatch` command. Draw calls are planned for all other commands.
void GlDevice::RunCommand(const Command& command) {
    if (const auto* set = std::get_if<Commands::SetGlobal>(&command)) ShaderGlobals::Values().Set(set->id, set->value);

    const auto* dispatch = std::get_if<Commands::Dispatch>(&command);
    const Shader* shader = dispatch ? dispatch->shader.Get() : nullptr;
    if (!shader || !shader->Parsed()) return;
    if (std::min({dispatch->groupsX, dispatch->groupsY, dispatch->groupsZ}) < 1) return;
    // The code of a compute shader is in its first pass.
    constexpr int kPass = 0;
    if (!shader->Parsed()->passes[kPass].IsKernel())
        return Debug::LogError("The shader {0} is no kernel", shader->Name());
    const uint32_t variant = PlanWriter::KeywordBits(*shader, /*material=*/nullptr, &dispatch->values);
    const GlProgram* program = mPrograms.Get(*shader, kPass, variant);
    if (!program) return;
    UseProgram(*program);

    // `SetInput` expects a draw call and its pass. Here, they only contain the command's own values.
    const PlannedDraw onlyValues{.block = &dispatch->values};
    const PlannedPass noPass{};
    for (const GlProgram::Input& input : program->inputs) SetInput(input, onlyValues, noPass);
    glDispatchCompute(GLuint(dispatch->groupsX), GLuint(dispatch->groupsY), GLuint(dispatch->groupsZ));
    glMemoryBarrier(GL_ALL_BARRIER_BITS);
}

bool GlDevice::BeginPass(const PlannedPass& pass) {
    if (!mTextures.BindTarget(pass.target, GlTextures::Access::Draw)) return false;
    const int width = pass.target.Any().Width(), height = pass.target.Any().Height();
    glViewport(0, 0, width, height);
    // Offset the depth in shadow maps. Otherwise, slanted surfaces would cast striped shadows onto themselves.
    Switch(GL_POLYGON_OFFSET_FILL, !pass.target.color);

    // These states of the last draw call would also limit clearing.
    glDisable(GL_SCISSOR_TEST);
    mClips = false;
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glDepthMask(GL_TRUE);
    glStencilMask(255);
    mStates.reset();

    if (pass.coversAll) DiscardTarget(pass, Discard::DepthAndColor);
    if (const auto& color = pass.clearColor) glClearColor(color->r, color->g, color->b, color->a);
    glClear((pass.clearColor ? GL_COLOR_BUFFER_BIT : 0) |
            (pass.clearDepth ? GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT : 0));
    if (pass.depthFrom && mTextures.BindTarget({pass.depthFrom}, GlTextures::Access::Read)) {
        glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_DEPTH_BUFFER_BIT, GL_NEAREST);
    }
    return true;
}

void GlDevice::DiscardTarget(const PlannedPass& pass, Discard part) const {
    // OpenGL has other names for the parts of the window than for those of a texture. The colour is the last one.
    constexpr GLenum kWindowParts[] = {GL_DEPTH, GL_STENCIL, GL_COLOR};
    constexpr GLenum kTextureParts[] = {GL_DEPTH_ATTACHMENT, GL_STENCIL_ATTACHMENT, GL_COLOR_ATTACHMENT0};
    const bool isWindow = mTextures.window && pass.target.color == mTextures.window;
    const GLsizei count = part == Discard::DepthAndColor ? 3 : 2;
    glInvalidateFramebuffer(GL_DRAW_FRAMEBUFFER, count, isWindow ? kWindowParts : kTextureParts);
}

void GlDevice::Draw(const PlannedDraw& draw, const PlannedPass& pass) {
    // The variant bits that determine where the vertex shader finds its matrices.
    constexpr uint32_t kMatrixBits = VariantBits::kBones | VariantBits::kInstanced;
    const Shader* shader = draw.shader;
    int shaderPass = draw.pass;
    const GlProgram* program = mPrograms.Get(*shader, shaderPass, draw.variant);
    if (!program) {
        // The shader doesn't compile. Use one that draws everything in magenta.
        shader = Shader::FindBuiltIn("Hidden/Broken").get();
        shaderPass = 0;
        program = mPrograms.Get(*shader, shaderPass, draw.variant & kMatrixBits);
        if (!program) return;
    }

    PassStates states = StatesOf(draw, *shader, shaderPass);
    if (!pass.testsDepth) {
        states[size_t(PassState::DepthTest)] = int(CompareMode::Off);
        states[size_t(PassState::DepthWrite)] = 0;
    }
    if (draw.twoSided) states[size_t(PassState::Cull)] = int(CullSide::Off);
    SetStates(states);
    SetClip(draw, pass);
    // Mirroring reverses the order of each triangle's corners, by which OpenGL recognises front faces.
    const bool mirrors = draw.matrix.Mirrors();
    if (mMirrors != mirrors) glFrontFace(mirrors ? GL_CCW : GL_CW);
    mMirrors = mirrors;

    UseProgram(*program);
    for (const GlProgram::Input& input : program->inputs) SetInput(input, draw, pass);
    if (draw.variant & kMatrixBits) mBuffers.BindMatrices(draw.firstMatrixRow);
    mBuffers.BindMesh(draw.mesh);
    glDrawElementsInstanced(GL_TRIANGLES, GLsizei(draw.range.count), GL_UNSIGNED_INT,
                            reinterpret_cast<const void*>(draw.range.start * sizeof(uint32_t)),
                            GLsizei(draw.instanceCount));
}

void GlDevice::UseProgram(const GlProgram& program) {
    if (mProgram != program.name) glUseProgram(program.name);
    mProgram = program.name;
}

void GlDevice::SetClip(const PlannedDraw& draw, const PlannedPass& pass) {
    const bool clips = draw.clip.has_value();
    if (mClips != clips) Switch(GL_SCISSOR_TEST, clips);
    mClips = clips;
    if (!clips) return;
    const Rect clip = WholeTarget(pass).Intersection(*draw.clip);
    const int left = RoundToInt(clip.x), bottom = RoundToInt(clip.y);
    glScissor(left, bottom, std::max(RoundToInt(clip.XMax()) - left, 0), std::max(RoundToInt(clip.YMax()) - bottom, 0));
}

static int StateOf(const PassStates& states, PassState which) {
    return states[size_t(which)];
}

static void SetBlending(const PassStates& states) {
    const GLenum source = ChoiceAt(kGlFactors, StateOf(states, PassState::SrcBlend));
    const GLenum destination = ChoiceAt(kGlFactors, StateOf(states, PassState::DstBlend));
    Switch(GL_BLEND, source != GL_ONE || destination != GL_ZERO);
    // The target's alpha says how much of it is covered, so that it can be blended over other images. A surface with
    // the alpha `a` covers the part `a` of what was free: new alpha = a * 1 + old alpha * (1 - a).
    const GLenum alphaSource = source == GL_SRC_ALPHA ? GL_ONE : source;
    glBlendFuncSeparate(source, destination, alphaSource, destination);
}

static void SetDepthTest(const PassStates& states) {
    const int test = StateOf(states, PassState::DepthTest), write = StateOf(states, PassState::DepthWrite);
    // OpenGL only writes the depth if the test is enabled.
    Switch(GL_DEPTH_TEST, test != int(CompareMode::Off) || write);
    glDepthFunc(ChoiceAt(kGlTests, test));
    glDepthMask(write != 0);
}

static void SetCulling(const PassStates& states) {
    const int side = StateOf(states, PassState::Cull);
    Switch(GL_CULL_FACE, side != int(CullSide::Off));
    glCullFace(side == int(CullSide::Front) ? GL_FRONT : GL_BACK);
}

static void SetColorMask(const PassStates& states) {
    // One bit for each channel. The highest is red, the lowest is alpha.
    const int mask = StateOf(states, PassState::ColorMask);
    glColorMask(mask >> 3 & 1, mask >> 2 & 1, mask >> 1 & 1, mask & 1);
}

static void SetStencilTest(const PassStates& states) {
    const int test = StateOf(states, PassState::StencilTest);
    Switch(GL_STENCIL_TEST, test != int(CompareMode::Off));
    glStencilFunc(ChoiceAt(kGlTests, test), StateOf(states, PassState::StencilRef),
                  GLuint(StateOf(states, PassState::StencilReadMask)));
    glStencilOp(GL_KEEP, GL_KEEP, ChoiceAt(kGlActions, StateOf(states, PassState::StencilPass)));
    glStencilMask(GLuint(StateOf(states, PassState::StencilWriteMask)));
}

void GlDevice::SetStates(const PassStates& states) {
    if (mStates == states) return;
    mStates = states;
    SetBlending(states);
    SetDepthTest(states);
    SetCulling(states);
    SetColorMask(states);
    SetStencilTest(states);
}

void GlDevice::SetInput(const GlProgram::Input& input, const PlannedDraw& draw, const PlannedPass& pass) {
    using Source = GlProgram::Input::Source;
    switch (input.source) {
        case Source::Matrix: return glUniformMatrix4fv(input.location, 1, GL_FALSE, draw.matrix.m);
        case Source::Tint: return SetVector(input, {draw.tint.r, draw.tint.g, draw.tint.b, draw.tint.a});
        case Source::Clip: {
            constexpr Rect kUnlimited{-1e6f, -1e6f, 2e6f, 2e6f};
            const Rect clip = draw.clip.value_or(kUnlimited);
            return SetVector(input, {clip.x, clip.y, clip.XMax(), clip.YMax()});
        }
        case Source::ShadowMap:
            return mTextures.Bind(input.unit, pass.shadowMap, GlTextures::Use::ShadowMap, /*plain=*/{1, 1, 1, 1});
        case Source::MainTexture:
        case Source::Values: return SetMaterialInput(input, draw, pass);
    }
}

void GlDevice::SetMaterialInput(const GlProgram::Input& input, const PlannedDraw& draw, const PlannedPass& pass) {
    // Sprites and UI graphics bring their own texture, which replaces that of the material.
    const bool isReplaced = input.source == GlProgram::Input::Source::MainTexture && draw.texture;
    const ShaderValue* value = isReplaced ? nullptr : ValueFor(input.id, draw);
    if (input.type == GL_SAMPLER_2D) {
        const Texture* texture = isReplaced ? draw.texture : TextureOf(value);
        // A texture can't be read while it is being drawn into.
        if (texture == pass.target.color) texture = nullptr;
        const bool isSprite = isReplaced && !draw.repeats;
        const auto use = isSprite ? GlTextures::Use::Sprite : GlTextures::Use::Surface;
        mTextures.Bind(input.unit, texture, use, input.default_);
    } else if (input.type == GL_IMAGE_2D) {
        mTextures.BindImage(input.unit, TextureOf(value));
    } else if (input.type == GL_SHADER_STORAGE_BLOCK) {
        const auto* buffer = std::get_if<std::shared_ptr<ComputeBuffer>>(value);
        mBuffers.BindStorage(input.unit, buffer ? buffer->get() : nullptr);
    } else {
        SetNumbers(input, value);
    }
}

void GlDevice::Present(RenderTexture& image, int width, int height) {
    if (!mTextures.BindTarget({&image}, GlTextures::Access::Read)) return;
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    glDisable(GL_SCISSOR_TEST);
    mClips = false;
    glBlitFramebuffer(0, 0, image.Width(), image.Height(), 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

void GlDevice::Read(const RenderTexture& source, Texture& pixels) {
    const std::span<uint8_t> bytes = pixels.WritePixels();
    if (bytes.size() != size_t(source.Width()) * source.Height() * 4 || source.Format() == GraphicsFormat::D24_UNorm)
        return;
    if (!mTextures.BindTarget({const_cast<RenderTexture*>(&source)}, GlTextures::Access::Read)) return;

    // The formats with 8 bits per channel have the lowest numbers.
    const bool hasByteChannels = source.Format() <= GraphicsFormat::R8G8B8A8_UNorm;
    if (hasByteChannels)
        return glReadPixels(0, 0, source.Width(), source.Height(), GL_RGBA, GL_UNSIGNED_BYTE, bytes.data());

    // Read the other formats as floats, and convert each channel like the red channel of a colour.
    std::vector<float> floats(bytes.size());
    glReadPixels(0, 0, source.Width(), source.Height(), GL_RGBA, GL_FLOAT, floats.data());
    std::ranges::transform(floats, bytes.begin(), [](float value) { return Color32::Of({.r = value}).r; });
}

void GlDevice::Finish() {
    glFinish();
}

}  // namespace Quillory
