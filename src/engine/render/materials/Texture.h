#pragma once

#include "engine/content/AssetRef.h"

namespace Quillory {

/// Format of a texture's pixels.
enum class GraphicsFormat : int32_t {
    R8_UNorm = 5,
    R8G8_UNorm = 6,
    R8G8B8_UNorm = 7,
    R8G8B8A8_UNorm = 8,
    R16_SFloat = 45,
    R16G16B16A16_SFloat = 48,
    R32_SFloat = 49,
    B10G11R11_UFloatPack32 = 74,
    /// Depth without a stencil.
    D24_UNorm = 91,
    /// The following formats are compressed, and consist of square blocks of pixels.
    BC1 = 97,
    BC3 = 101,
    ETC1_RGB = 114,
    ETC2_RGB = 116,
    ETC2_RGBA8 = 120,
    ASTC_4x4 = 130,
    ASTC_5x5 = 132,
    ASTC_6x6 = 134,
    ASTC_8x8 = 136,
};

/// The smallest unit of a format: a single pixel, or a compressed block. `side` is its width and height in pixels.
struct PixelBlock {
    size_t side, bytes;
};
PixelBlock BlockOf(GraphicsFormat format);
/// Returns the size of a pixel. Only for formats that aren't compressed.
size_t BytesPerPixel(GraphicsFormat format);
/// Returns the size of one mip level with this width and height, in bytes.
size_t LevelBytes(GraphicsFormat format, int width, int height);

enum class FilterMode { Point, Bilinear, Trilinear };
enum class TextureWrap { Repeat, Clamp };

/// An image. It either comes from a file, which is decoded when its pixels are first needed, or is created in code.
class Texture : public SharedAsset {
public:
    static constexpr std::string_view kAssetKind = "texture";
    /// Maximum width and height, in pixels.
    static constexpr uint32_t kMaxSide = 65536;
    /// Maximum number of pixels. `Pixels` is empty for larger images.
    static constexpr size_t kMaxPixels = 8192 * 8192;

    /// Data that precedes the image file in a bundle.
    struct Header {
        uint32_t width = 0;
        uint32_t height = 0;
    };

    explicit Texture(const AssetSource& source);
    /// Creates a texture whose bytes are all 0. `Pixels` then contains all mip levels one after another, each half as
    /// wide and high as the previous one. The graphics device only reads the first level.
    Texture(int width, int height, GraphicsFormat format = GraphicsFormat::R8G8B8A8_UNorm, int mipCount = 1);
    virtual ~Texture() = default;

    /// Returns a shared texture with a single white pixel.
    static const std::shared_ptr<Texture>& White();

    FilterMode filter = FilterMode::Bilinear;
    TextureWrap wrap = TextureWrap::Repeat;

    int Width() const { return mWidth; }
    int Height() const { return mHeight; }
    GraphicsFormat Format() const { return mFormat; }
    int MipCount() const { return mMipCount; }
    /// Increases with every change to the pixels or the size.
    uint32_t Revision() const { return mRevision; }
    /// Returns the original image file. Empty for a texture created in code.
    std::string_view File() const { return mBytes; }

    /// Returns the rows from the bottom (v = 0) up, without gaps. If the file is invalid, logs an error and returns
    /// magenta pixels.
    std::span<const uint8_t> Pixels() const;
    /// Returns the same pixels as `Pixels`, for writing. Only call this before other code uses the texture.
    std::span<uint8_t> WritePixels();
    /// Replaces all pixels. If the number of bytes is wrong, logs an error and returns false.
    bool LoadRawData(std::span<const uint8_t> pixels);
    /// Changes the size, and sets all bytes to 0.
    void Resize(int width, int height);
    /// Frees the decoded pixels of an image file, unless they were changed. They are decoded again when needed.
    void DropPixels() const;

    /// `GetPixel` and `SetPixel` only work for formats with one byte per channel. Outside the image, `GetPixel` returns
    /// the nearest pixel on the edge, and `SetPixel` does nothing.
    Color32 GetPixel(int x, int y) const;
    void SetPixel(int x, int y, Color32 color);

protected:
    void Touch() { ++mRevision; }

private:
    /// Fills `mPixels` from the image file.
    void Decode() const;
    /// Returns the size of all mip levels, in bytes.
    size_t ByteCount() const;
    bool HasByteChannels() const { return mFormat <= GraphicsFormat::R8G8B8A8_UNorm; }

    int mWidth = 0;
    int mHeight = 0;
    int mMipCount = 1;
    GraphicsFormat mFormat = GraphicsFormat::R8G8B8A8_UNorm;
    uint32_t mRevision = 1;
    /// Keeps the memory of `mBytes` alive. Null if the texture was created in code, or if its pixels were changed.
    std::shared_ptr<const void> mFile;
    /// The image file.
    std::string_view mBytes;
    /// Empty until the pixels are needed.
    mutable std::vector<uint8_t> mPixels;
};

}  // namespace Quillory
