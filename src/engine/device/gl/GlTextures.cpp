#include "engine/device/gl/GlTextures.h"

#include <GLES3/gl31.h>

#include <bit>

#include "engine/base/Debug.h"

namespace Quillory {

namespace {

/// The texture unit for uploads. No program uses this unit, so uploads don't replace textures that are in use.
constexpr GLenum kUploadUnit = GL_TEXTURE0 + 31;

struct GlFormat {
    /// Format in GPU memory. 0 for depth textures and unsupported formats.
    GLenum stored;
    /// Format of the pixels that are uploaded. Both are 0 for compressed formats.
    GLenum channels, type;

    bool IsUncompressedColor() const { return type != 0; }
};

/// Returns the OpenGL constants for storing and uploading textures of this format.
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

/// Binds a framebuffer, and attaches the textures to it. `color` and `depth` may be 0. `stencil` says whether the depth
/// texture contains a stencil, too. Returns false if the device doesn't support this combination.
bool AttachToFrame(GLenum binding, GLuint frame, GLuint color, GLuint depth, bool stencil) {
    glBindFramebuffer(binding, frame);
    glFramebufferTexture2D(binding, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, color, 0);
    glFramebufferTexture2D(binding, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, depth, 0);
    glFramebufferTexture2D(binding, GL_STENCIL_ATTACHMENT, GL_TEXTURE_2D, stencil ? depth : 0, 0);
    return glCheckFramebufferStatus(binding) == GL_FRAMEBUFFER_COMPLETE;
}

}  // namespace

void GlTextures::Copy::Release() {
    // OpenGL ignores the name 0.
    glDeleteFramebuffers(1, &frame);
    glDeleteTextures(1, &color);
    glDeleteTextures(1, &depth);
    color = depth = frame = 0;
}

bool GlTextures::Copy::BindFrame(unsigned binding) {
    if (frame) {
        glBindFramebuffer(binding, frame);
        return true;
    }
    glGenFramebuffers(1, &frame);
    if (AttachToFrame(binding, frame, color, depth, stencil)) return true;
    glDeleteFramebuffers(1, &frame);
    frame = 0;
    return false;
}

void GlTextures::ReleaseDestroyed() {
    mCopies.ReleaseDestroyed();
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
    const int width = texture.Width(), height = texture.Height();
    copy.width = width;
    copy.height = height;
    const bool isSupportedSize = std::min(width, height) >= 1 && std::max(width, height) <= mMaxSize &&
                                 size_t(width) * height <= Texture::kMaxPixels;
    if (!isSupportedSize) {
        if (copy.reported) return;
        copy.reported = true;
        return Debug::LogError("The device cannot hold the texture {0} of {1} x {2}", texture.Name(), width, height);
    }

    const GlFormat format = FormatOf(texture.Format());
    const bool hasColor = format.stored != 0;
    const auto* target = dynamic_cast<const RenderTexture*>(&texture);
    if (target && (target->DepthBits() > 0 || !hasColor)) {
        // Only a depth of 16 bits has no stencil.
        copy.stencil = target->DepthBits() != 16;
        copy.depth = NewTexture(copy.stencil ? GL_DEPTH24_STENCIL8 : GL_DEPTH_COMPONENT16, width, height);
    }

    // Textures that were created in code only have mipmaps if they have several levels, or ask for trilinear filtering.
    const bool wantsMipmaps =
        !texture.File().empty() || texture.MipCount() > 1 || texture.filter == FilterMode::Trilinear;
    copy.mipmaps = !target && format.stored == GL_RGBA8 && wantsMipmaps;
    if (!hasColor) return;
    const int levels = copy.mipmaps ? int(std::bit_width(unsigned(std::max(width, height)))) : 1;
    copy.color = NewTexture(format.stored, width, height, levels);

    if (target && format.IsUncompressedColor()) {
        // Clear the target, which is still bound: newly allocated memory may contain anything.
        const std::vector<uint8_t> zeros(size_t(width) * height * BytesPerPixel(texture.Format()));
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, width, height, format.channels, format.type, zeros.data());
    }
}

bool GlTextures::UploadPixels(const Copy& copy, const Texture& texture) {
    const auto pixels = texture.Pixels();
    const size_t bytes = LevelBytes(texture.Format(), copy.width, copy.height);
    if (pixels.size() < bytes) return false;
    const GlFormat format = FormatOf(texture.Format());
    glActiveTexture(kUploadUnit);
    glBindTexture(GL_TEXTURE_2D, copy.color);
    if (format.IsUncompressedColor()) {
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, copy.width, copy.height, format.channels, format.type, pixels.data());
    } else {
        glCompressedTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, copy.width, copy.height, format.stored, GLsizei(bytes),
                                  pixels.data());
    }
    if (copy.mipmaps) glGenerateMipmap(GL_TEXTURE_2D);
    return true;
}

GlTextures::Copy& GlTextures::EnsureUploaded(const Texture& texture) {
    Copy& copy = mCopies.Of(texture);
    if (copy.revision == texture.Revision()) return copy;
    copy.revision = texture.Revision();

    const bool isTarget = dynamic_cast<const RenderTexture*>(&texture);
    if (isTarget || copy.width != texture.Width() || copy.height != texture.Height()) {
        Allocate(copy, texture);
        // OpenGL may have given the name of the released texture to a new one, which isn't bound yet.
        mBound.fill({});
    }
    // The content of a render target only exists on the GPU.
    if (isTarget || !copy.color) return copy;
    // Once the GPU has its own copy, the pixels are no longer needed. Textures without an image file keep them.
    if (UploadPixels(copy, texture)) texture.DropPixels();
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
    // See `Use`: sprites only use the mip levels 0 and 1.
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
    GLuint name = 0, sampler = 0;
    if (copy && (copy->color || copy->depth)) {
        name = copy->color ? copy->color : copy->depth;
        sampler = SamplerFor(*copy, *texture, use);
    } else {
        name = SolidColor(plain);
        sampler = Sampler(GL_NEAREST, GL_NEAREST, GL_CLAMP_TO_EDGE, use);
    }

    const std::pair wanted(name, sampler);
    if (mBound[size_t(unit)] == wanted) return;
    mBound[size_t(unit)] = wanted;
    glActiveTexture(GL_TEXTURE0 + unit);
    glBindTexture(GL_TEXTURE_2D, name);
    glBindSampler(unit, sampler);
}

unsigned GlTextures::SamplerFor(const Copy& copy, const Texture& texture, Use use) {
    // GPUs can't filter depth textures and 32-bit floats linearly. They can filter the results of a shadow map's depth
    // comparisons, though.
    const bool isDepth = !copy.color;
    const bool canFilter = isDepth ? use == Use::ShadowMap : texture.Format() != GraphicsFormat::R32_SFloat;
    GLint minify = GL_NEAREST, magnify = GL_NEAREST;
    if (canFilter && texture.filter != FilterMode::Point) {
        magnify = GL_LINEAR;
        if (!copy.mipmaps) minify = GL_LINEAR;
        else if (texture.filter == FilterMode::Trilinear) minify = GL_LINEAR_MIPMAP_LINEAR;
        else minify = GL_LINEAR_MIPMAP_NEAREST;
    }
    const bool repeats = texture.wrap == TextureWrap::Repeat && use != Use::Sprite;
    return Sampler(minify, magnify, repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE, use);
}

void GlTextures::BindImage(int unit, const Texture* texture) {
    const GLuint name = texture ? EnsureUploaded(*texture).color : 0;
    glBindImageTexture(unit, name, 0, GL_FALSE, 0, GL_READ_WRITE, name ? FormatOf(texture->Format()).stored : GL_RGBA8);
}

bool GlTextures::BindTarget(const PassTarget& target, Access access) {
    const GLenum binding = access == Access::Read ? GL_READ_FRAMEBUFFER : GL_DRAW_FRAMEBUFFER;
    if (window && target.color == window) {
        constexpr GLuint kWindowFrame = 0;
        glBindFramebuffer(binding, kWindowFrame);
        return true;
    }
    for (RenderTexture* texture : {target.color, target.depth}) {
        if (texture && !texture->IsCreated()) texture->Create();
    }

    // Usually, the target is a complete render texture, which has its own framebuffer. For all other targets, attach
    // the textures to a shared framebuffer: the colour of one render texture with the depth of another, or only the
    // depth.
    RenderTexture& texture = target.Any();
    Copy& copy = EnsureUploaded(texture);
    const bool hasOtherDepth = target.depth && target.depth != &texture;
    const bool isOnlyDepth = !target.color && copy.color;
    bool isSupported = false;
    if (!hasOtherDepth && !isOnlyDepth) {
        isSupported = copy.BindFrame(binding);
    } else {
        const Copy& depthCopy = hasOtherDepth ? EnsureUploaded(*target.depth) : copy;
        const GLuint sharedFrame = access == Access::Read ? mReadFrame : mDrawFrame;
        const GLuint color = isOnlyDepth ? 0 : copy.color;
        isSupported = AttachToFrame(binding, sharedFrame, color, depthCopy.depth, depthCopy.stencil);
    }
    if (isSupported) return true;

    const bool isFirstError = !std::exchange(copy.reported, true);
    if (isFirstError) Debug::LogError("The device cannot draw into the texture {0}", texture.Name());
    return false;
}

bool GlTextures::CanRenderTo(GraphicsFormat format) {
    // Every device supports this depth format.
    if (format == GraphicsFormat::D24_UNorm) return true;
    if (!FormatOf(format).IsUncompressedColor()) return false;
    // Try it with a small texture.
    const GLuint probe = NewTexture(FormatOf(format).stored, 4, 4);
    const bool complete = AttachToFrame(GL_DRAW_FRAMEBUFFER, mDrawFrame, probe, /*depth=*/0, /*stencil=*/false);
    glDeleteTextures(1, &probe);
    return complete;
}

}  // namespace Quillory
