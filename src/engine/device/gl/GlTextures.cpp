#include "engine/device/gl/GlTextures.h"

#include <GLES3/gl31.h>

#include <bit>

#include "engine/base/Debug.h"

namespace Quillory {

namespace {

/// The texture unit for uploads. No program uses this unit, so uploads don't replace textures that are in use.
constexpr GLenum kUploadUnit = GL_TEXTURE0 + 31;

struct GlFormat {
    GLenum stored, channels, type;
};

GlFormat FormatOf(GraphicsFormat format) {
    switch (format) {
        case GraphicsFormat::R8_UNorm: return {GL_R8, GL_RED, GL_UNSIGNED_BYTE};
        case GraphicsFormat::R8G8_UNorm: return {GL_RG8, GL_RG, GL_UNSIGNED_BYTE};
        case GraphicsFormat::R8G8B8_UNorm: return {GL_RGB8, GL_RGB, GL_UNSIGNED_BYTE};
        case GraphicsFormat::R8G8B8A8_UNorm: return {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE};
        case GraphicsFormat::R16_SFloat: return {GL_R16F, GL_RED, GL_HALF_FLOAT};
        case GraphicsFormat::R16G16B16A16_SFloat: return {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT};
        case GraphicsFormat::R32_SFloat: return {GL_R32F, GL_RED, GL_FLOAT};
        case GraphicsFormat::B10G11R11_UFloatPack32:
            return {GL_R11F_G11F_B10F, GL_RGB, GL_UNSIGNED_INT_10F_11F_11F_REV};
        case GraphicsFormat::ETC1_RGB:
        case GraphicsFormat::ETC2_RGB: return {GL_COMPRESSED_RGB8_ETC2};
        case GraphicsFormat::ETC2_RGBA8: return {GL_COMPRESSED_RGBA8_ETC2_EAC};
        default: return {};
    }
}

/// Creates a texture and leaves it bound.
GLuint NewTexture(GLenum stored, int width, int height, int levels = 1) {
    GLuint name = 0;
    glGenTextures(1, &name);
    glActiveTexture(kUploadUnit);
    glBindTexture(GL_TEXTURE_2D, name);
    glTexStorage2D(GL_TEXTURE_2D, levels, stored, width, height);
    return name;
}

bool AttachToFrame(GLenum binding, GLuint frame, GLuint color, GLuint depth, bool stencil) {
    glBindFramebuffer(binding, frame);
    glFramebufferTexture2D(binding, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, color, 0);
    glFramebufferTexture2D(binding, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, depth, 0);
    glFramebufferTexture2D(binding, GL_STENCIL_ATTACHMENT, GL_TEXTURE_2D, stencil ? depth : 0, 0);
    return glCheckFramebufferStatus(binding) == GL_FRAMEBUFFER_COMPLETE;
}

}  // namespace

void GlTextures::Copy::Release() {
    const GLuint names[] = {std::exchange(color, 0), std::exchange(depth, 0)}, own = std::exchange(frame, 0);
    glDeleteFramebuffers(1, &own);
    glDeleteTextures(2, names);
}

void GlTextures::Sweep() {
    mCopies.Sweep();
    mBound.fill({});
}

GlTextures::GlTextures() {
    glGenFramebuffers(1, &mDrawFrame);
    glGenFramebuffers(1, &mReadFrame);
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &mMaxSize);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
}

GlTextures::~GlTextures() {
    glDeleteFramebuffers(1, &mDrawFrame);
    glDeleteFramebuffers(1, &mReadFrame);
    for (const auto& [key, name] : mSamplers) glDeleteSamplers(1, &name);
    for (const auto& [key, name] : mSolidColors) glDeleteTextures(1, &name);
}

void GlTextures::Allocate(Copy& copy, const Texture& texture) const {
    copy.Release();
    const int width = copy.width = texture.Width(), height = copy.height = texture.Height();
    if (std::min(width, height) < 1 || std::max(width, height) > mMaxSize ||
        size_t(width) * height > Texture::kMaxPixels) {
        if (!std::exchange(copy.reported, true)) {
            Debug::LogError("The device cannot hold the texture {0} of {1} x {2}", texture.Name(), width, height);
        }
        return;
    }
    const GLenum stored = FormatOf(texture.Format()).stored;
    const auto* target = dynamic_cast<const RenderTexture*>(&texture);
    if (target && (target->DepthBits() > 0 || !stored)) {
        copy.stencil = target->DepthBits() != 16;
        copy.depth = NewTexture(copy.stencil ? GL_DEPTH24_STENCIL8 : GL_DEPTH_COMPONENT16, width, height);
    }
    copy.levels = !target && stored == GL_RGBA8 && (!texture.File().empty() || texture.filter == FilterMode::Trilinear);
    const int levels = copy.levels ? int(std::bit_width(unsigned(std::max(width, height)))) : 1;
    if (stored) copy.color = NewTexture(stored, width, height, levels);
    if (!target || !FormatOf(texture.Format()).type) return;
    // Clear the target: newly allocated memory may contain anything.
    const std::vector<uint8_t> zeros(size_t(width) * height * BytesPerPixel(texture.Format()));
    const GlFormat format = FormatOf(texture.Format());
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, width, height, format.channels, format.type, zeros.data());
}

GlTextures::Copy& GlTextures::EnsureUploaded(const Texture& texture) {
    Copy& copy = mCopies.Of(texture);
    if (std::exchange(copy.revision, texture.Revision()) == texture.Revision()) return copy;
    const bool target = dynamic_cast<const RenderTexture*>(&texture);
    if (target || copy.width != texture.Width() || copy.height != texture.Height()) {
        Allocate(copy, texture);
        mBound.fill({});
    }
    if (target || !copy.color) return copy;

    const auto pixels = texture.Pixels();
    const size_t bytes = LevelBytes(texture.Format(), copy.width, copy.height);
    if (pixels.size() < bytes) return copy;
    const GlFormat format = FormatOf(texture.Format());
    glActiveTexture(kUploadUnit);
    glBindTexture(GL_TEXTURE_2D, copy.color);
    if (format.type) {
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, copy.width, copy.height, format.channels, format.type, pixels.data());
    } else {
        glCompressedTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, copy.width, copy.height, format.stored, GLsizei(bytes),
                                  pixels.data());
    }
    if (copy.levels) glGenerateMipmap(GL_TEXTURE_2D);
    texture.DropPixels();
    return copy;
}

unsigned GlTextures::Sampler(int minify, int magnify, int wrap, Use use) {
    GLuint& name = mSamplers[{minify, magnify, wrap, int(use)}];
    if (name) return name;
    glGenSamplers(1, &name);
    glSamplerParameteri(name, GL_TEXTURE_MIN_FILTER, minify);
    glSamplerParameteri(name, GL_TEXTURE_MAG_FILTER, magnify);
    glSamplerParameteri(name, GL_TEXTURE_WRAP_S, wrap);
    glSamplerParameteri(name, GL_TEXTURE_WRAP_T, wrap);
    if (use == Use::Sprite) glSamplerParameterf(name, GL_TEXTURE_MAX_LOD, 1);
    if (use == Use::ShadowMap) glSamplerParameteri(name, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    return name;
}

unsigned GlTextures::SolidColor(const Vector4& color) {
    const Color32 pixel = Color32::Of({color.x, color.y, color.z, color.w});
    GLuint& name = mSolidColors[std::bit_cast<uint32_t>(pixel)];
    if (!name) {
        name = NewTexture(GL_RGBA8, 1, 1);
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, &pixel);
    }
    return name;
}

void GlTextures::Bind(int unit, const Texture* texture, Use use, const Vector4& plain) {
    const Copy* copy = texture ? &EnsureUploaded(*texture) : nullptr;
    GLuint name = !copy ? 0 : copy->color ? copy->color : copy->depth;
    GLint minify = GL_NEAREST, magnify = GL_NEAREST, wrap = GL_CLAMP_TO_EDGE;
    if (!name) {
        name = SolidColor(plain);
    } else {
        // GPUs can't filter depth textures and 32-bit floats linearly. They can filter the results of a shadow map's
        // depth comparisons, though.
        const bool blends = copy->color ? texture->Format() != GraphicsFormat::R32_SFloat : use == Use::ShadowMap;
        if (blends && texture->filter != FilterMode::Point) {
            magnify = GL_LINEAR;
            minify = !copy->levels                              ? GL_LINEAR
                     : texture->filter == FilterMode::Trilinear ? GL_LINEAR_MIPMAP_LINEAR
                                                                : GL_LINEAR_MIPMAP_NEAREST;
        }
        if (texture->wrap == TextureWrap::Repeat && use != Use::Sprite) wrap = GL_REPEAT;
    }
    const std::pair wanted(name, Sampler(minify, magnify, wrap, use));
    if (std::exchange(mBound[size_t(unit)], wanted) == wanted) return;
    glActiveTexture(GL_TEXTURE0 + unit);
    glBindTexture(GL_TEXTURE_2D, name);
    glBindSampler(unit, wanted.second);
}

void GlTextures::BindImage(int unit, const Texture* texture) {
    const GLuint name = texture ? EnsureUploaded(*texture).color : 0;
    glBindImageTexture(unit, name, 0, GL_FALSE, 0, GL_READ_WRITE, name ? FormatOf(texture->Format()).stored : GL_RGBA8);
}

bool GlTextures::BindTarget(const PassTarget& target, bool toRead) {
    if (window && target.color == window) {
        glBindFramebuffer(toRead ? GL_READ_FRAMEBUFFER : GL_DRAW_FRAMEBUFFER, 0);
        return true;
    }
    for (RenderTexture* texture : {target.color, target.depth}) {
        if (texture && !texture->IsCreated()) texture->Create();
    }
    Copy& first = EnsureUploaded(target.Any());
    const Copy& deep = target.depth ? EnsureUploaded(*target.depth) : first;
    const GLenum binding = toRead ? GL_READ_FRAMEBUFFER : GL_DRAW_FRAMEBUFFER;
    const bool whole = &deep == &first && (target.color || !first.color);
    if (whole && first.frame) {
        glBindFramebuffer(binding, first.frame);
        return true;
    }
    if (whole) glGenFramebuffers(1, &first.frame);
    const GLuint frame = whole ? first.frame : toRead ? mReadFrame : mDrawFrame;
    if (AttachToFrame(binding, frame, target.color ? first.color : 0, deep.depth, deep.stencil)) return true;
    if (whole) {
        glDeleteFramebuffers(1, &first.frame);
        first.frame = 0;
    }
    if (!std::exchange(first.reported, true)) {
        Debug::LogError("The device cannot draw into the texture {0}", target.Any().Name());
    }
    return false;
}

bool GlTextures::CanRenderTo(GraphicsFormat format) {
    if (format == GraphicsFormat::D24_UNorm) return true;
    if (!FormatOf(format).type) return false;
    const GLuint probe = NewTexture(FormatOf(format).stored, 4, 4);
    const bool complete = AttachToFrame(GL_DRAW_FRAMEBUFFER, mDrawFrame, probe, 0, false);
    glDeleteTextures(1, &probe);
    return complete;
}

}  // namespace Quillory
