#pragma once

#include "engine/content/AssetRef.h"

namespace Quillory {

/// What each pixel of a texture holds.
enum class GraphicsFormat : int32_t {
    R8_UNorm = 5,
    R8G8_UNorm = 6,
    R8G8B8_UNorm = 7,
    R8G8B8A8_UNorm = 8,
    R16_SFloat = 45,
    R16G16B16A16_SFloat = 48,
    R32_SFloat = 49,
    B10G11R11_UFloatPack32 = 74,
    /// Depth alone.
    D24_UNorm = 91,
    /// These are stored in square blocks of pixels.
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

/// The unit in which a format is stored: one pixel, or a compressed square of them.
struct PixelBlock {
    size_t side, bytes;
};
PixelBlock BlockOf(GraphicsFormat format);
/// For formats that are not compressed.
size_t BytesPerPixel(GraphicsFormat format);
/// Of one picture of that size.
size_t LevelBytes(GraphicsFormat format, int width, int height);

enum class FilterMode { Point, Bilinear, Trilinear };
enum class TextureWrap { Repeat, Clamp };

/// A picture: one from a file, which is decoded when its pixels are first asked for, or one made in code.
class Texture : public SharedAsset {
public:
    static constexpr std::string_view kAssetKind = "texture";
    /// In pixels.
    static constexpr uint32_t kLongest = 65536;
    /// Larger pictures have no pixels.
    static constexpr size_t kMostPixels = 8192 * 8192;

    /// What stands ahead of the picture file in a bundle.
    struct Header {
        uint32_t width = 0;
        uint32_t height = 0;
    };

    explicit Texture(const AssetSource& source);
    /// All its bytes are 0. Each further level follows in its pixels, half as wide and high; the device reads the
    /// first.
    Texture(int width, int height, GraphicsFormat format = GraphicsFormat::R8G8B8A8_UNorm, int mipCount = 1);
    virtual ~Texture() = default;

    /// One pixel, shared by all.
    static const std::shared_ptr<Texture>& White();

    FilterMode filter = FilterMode::Bilinear;
    TextureWrap wrap = TextureWrap::Repeat;

    int Width() const { return mWidth; }
    int Height() const { return mHeight; }
    GraphicsFormat Format() const { return mFormat; }
    int MipCount() const { return mMipCount; }
    /// Changes with every write.
    uint32_t Revision() const { return mRevision; }
    /// The picture file, as it was drawn; empty for a texture made in code.
    std::string_view File() const { return mBytes; }

    /// Rows from the bottom (v = 0) up, without gaps. A broken file is an error line and gives magenta.
    std::span<const uint8_t> Pixels() const;
    /// The same, to be changed before anything else uses the texture.
    std::span<uint8_t> WritePixels();
    /// False, and an error line, when the count of bytes is not that of its pixels.
    bool LoadRawData(std::span<const uint8_t> pixels);
    /// All bytes are 0 afterwards.
    void Resize(int width, int height);
    /// Frees the decoded pixels of a file that nobody has written to; they come back when asked for.
    void DropPixels() const;

    /// For the formats with a byte a channel. Places outside read as the nearest edge, and are not written.
    Color32 GetPixel(int x, int y) const;
    void SetPixel(int x, int y, Color32 color);

protected:
    void Touch() { ++mRevision; }

private:
    void Decode() const;
    bool HasByteChannels() const { return mFormat <= GraphicsFormat::R8G8B8A8_UNorm; }

    int mWidth = 0;
    int mHeight = 0;
    int mMipCount = 1;
    GraphicsFormat mFormat = GraphicsFormat::R8G8B8A8_UNorm;
    uint32_t mRevision = 1;
    std::shared_ptr<const void> mFile;
    std::string_view mBytes;
    mutable std::vector<uint8_t> mPixels;
};

}  // namespace Quillory
