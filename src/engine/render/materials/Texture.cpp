/*
 * Holds the pixels of a texture and computes the memory that they need in each format. Pixels are
 * made on first access: `Pixels` decodes the image file if there is one, and otherwise allocates
 * zeros. While `mFile` is set, the pixels can be recreated from the file, so `DropPixels` may free
 * them. Writing goes through `WritePixels`, which detaches the texture from its file.
 */
#include "engine/render/materials/Texture.h"

#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"
#include "engine/render/materials/PngDecoder.h"

namespace Quillory {

size_t BytesPerPixel(GraphicsFormat format) {
    switch (format) {
        case GraphicsFormat::R8_UNorm: return 1;
        case GraphicsFormat::R8G8_UNorm:
        case GraphicsFormat::R16_SFloat: return 2;
        case GraphicsFormat::R8G8B8_UNorm: return 3;
        case GraphicsFormat::R16G16B16A16_SFloat: return 8;
        default: return 4;
    }
}

PixelBlock BlockOf(GraphicsFormat format) {
    using enum GraphicsFormat;
    switch (format) {
        case BC1:
        case ETC1_RGB:
        case ETC2_RGB: return {.side = 4, .bytes = 8};
        case BC3:
        case ETC2_RGBA8:
        case ASTC_4x4: return {.side = 4, .bytes = 16};
        case ASTC_5x5: return {.side = 5, .bytes = 16};
        case ASTC_6x6: return {.side = 6, .bytes = 16};
        case ASTC_8x8: return {.side = 8, .bytes = 16};
        default: return {.side = 1, .bytes = BytesPerPixel(format)};
    }
}

size_t LevelBytes(GraphicsFormat format, int width, int height) {
    const auto [side, bytes] = BlockOf(format);
    // Sides are rounded up to whole blocks. A 10 x 10 level in BC1 takes 3 x 3 blocks of 8 bytes,
    // which is 72 bytes.
    return (width + side - 1) / side * ((height + side - 1) / side) * bytes;
}

Texture::Texture(const AssetSource& source) : SharedAsset(source.title), mFile(source.file), mBytes(source.bytes) {
    const auto header = TakeHeader<Header>(mBytes);
    // Only the upper limit is checked here. An image with a side of zero is accepted, and has no
    // pixels.
    if (header.width > kMaxSide || header.height > kMaxSide) throw Error("the image is too large");
    mWidth = static_cast<int>(header.width);
    mHeight = static_cast<int>(header.height);
}

Texture::Texture(int width, int height, GraphicsFormat format, int mipCount)
    : mMipCount(std::clamp(mipCount, 1, 17)), mFormat(format) {
    Resize(width, height);
}

const std::shared_ptr<Texture>& Texture::White() {
    struct WhiteTexture {
        WhiteTexture() { texture->SetPixel(0, 0, {255, 255, 255, 255}); }
        std::shared_ptr<Texture> texture = std::make_shared<Texture>(1, 1);
    };
    return Runtime::State<WhiteTexture>().texture;
}

void Texture::Resize(int width, int height) {
    // A side is at least 1 here, unlike in a file. The old contents are discarded, and the next
    // access allocates zeros.
    mWidth = std::clamp<int>(width, 1, kMaxSide);
    mHeight = std::clamp<int>(height, 1, kMaxSide);
    mPixels.clear();
    mBytes = {};
    mFile = nullptr;
    Touch();
}

void Texture::Decode() const {
    // This fails if the file isn't a PNG or if its size differs from the header. The magenta
    // pixels then count as decoded, so the error isn't logged with every access.
    mPixels = DecodePng(mBytes, mWidth, mHeight);
    if (!mPixels.empty()) return;
    Debug::LogError("The image {0} is malformed", Name());

    // Magenta is white without green. A pixel consists of red, green, blue and alpha.
    mPixels.assign(size_t(mWidth) * mHeight * 4, 255);
    for (size_t green = 1; green < mPixels.size(); green += 4) mPixels[green] = 0;
}

size_t Texture::ByteCount() const {
    size_t bytes = 0;
    for (int level = 0; level < mMipCount; ++level)
        bytes += LevelBytes(mFormat, std::max(1, mWidth >> level), std::max(1, mHeight >> level));
    return bytes;
}

std::span<const uint8_t> Texture::Pixels() const {
    const size_t count = size_t(mWidth) * mHeight;
    // Callers must expect an empty span: textures without area or with too many pixels don't get
    // any memory.
    const bool canHavePixels = count > 0 && count <= kMaxPixels;
    if (mPixels.empty() && canHavePixels) {
        if (mFile) Decode();
        else mPixels.resize(ByteCount());
    }
    return mPixels;
}

std::span<uint8_t> Texture::WritePixels() {
    // Decode the file first, then drop it: from now on, the pixels differ from it.
    Pixels();
    mBytes = {};
    mFile = nullptr;
    Touch();
    return mPixels;
}

bool Texture::LoadRawData(std::span<const uint8_t> pixels) {
    // The data must contain all mip levels, because `Pixels` covers them too. The check comes
    // before `WritePixels`, so data of the wrong size leaves the texture attached to its file.
    if (pixels.size() != Pixels().size()) {
        Debug::LogError("The texture {0} needs {1} bytes, not {2}", Name(), Pixels().size(), pixels.size());
        return false;
    }
    std::ranges::copy(pixels, WritePixels().begin());
    return true;
}

void Texture::DropPixels() const {
    // Pixels without a file couldn't be recreated, so they are kept. Assigning a new vector frees
    // the memory, which `clear` wouldn't do.
    if (mFile) mPixels = std::vector<uint8_t>();
}

Color32 Texture::GetPixel(int x, int y) const {
    Color32 color;
    if (!HasByteChannels() || Pixels().empty()) return color;
    const size_t size = BytesPerPixel(mFormat);
    // Positions outside the texture read the nearest edge: in a 1 x 2 texture, (5, 5) reads (0,
    // 1), which has the index 1.
    const size_t index = size_t(std::clamp(y, 0, mHeight - 1)) * mWidth + std::clamp(x, 0, mWidth - 1);
    // A format with fewer than four bytes fills only the first channels, and the others keep the
    // defaults of `Color32`.
    std::memcpy(static_cast<void*>(&color), &mPixels[index * size], std::min(size, sizeof color));
    return color;
}

void Texture::SetPixel(int x, int y, Color32 color) {
    // Unlike in `GetPixel`, positions outside are ignored rather than clamped. They are tested
    // before `Pixels`, so they don't cause a file to be decoded.
    if (!HasByteChannels() || x < 0 || y < 0 || x >= mWidth || y >= mHeight || Pixels().empty()) return;
    const size_t size = BytesPerPixel(mFormat);
    std::memcpy(&WritePixels()[(size_t(y) * mWidth + x) * size], &color, std::min(size, sizeof color));
}

REGISTER_ASSET(Texture)

}  // namespace Quillory
