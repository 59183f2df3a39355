#include "battle/actors/skins/SkinAtlas.h"

#include "engine/base/Debug.h"
#include "engine/jobs/Jobs.h"

namespace Quillory {

namespace {

bool IsRgb8(GraphicsFormat format) {
    return format == GraphicsFormat::R8G8B8_UNorm || format == GraphicsFormat::R8G8B8A8_UNorm;
}

/// Returns whether an atlas can have this format. Formats with blocks of 5 or 6 pixels aren't possible, because the
/// width of an atlas isn't a multiple of 5 or 6.
bool IsAtlasFormat(GraphicsFormat format) {
    return IsRgb8(format) || BlockOf(format).side == 4 || BlockOf(format).side == 8;
}

/// Returns the number of bytes before the given mip level of a square texture.
size_t GetMipMapDataOffset(int32_t size, GraphicsFormat format, int32_t level) {
    size_t offset = 0;
    for (int32_t i = 0; i < level; ++i) offset += LevelBytes(format, std::max(1, size >> i), std::max(1, size >> i));
    return offset;
}

}  // namespace

template <class Call>
void CopyBaseTextureJob::ForRows(Call&& call) const {
    const auto [blockSize, blockBytes] = BlockOf(format);
    const bool beginsOutsideAtlas = xCoordinateMin >= 1 || yCoordinateMin >= 1;
    if (beginsOutsideAtlas) return;
    for (int32_t level = 0; level < mipMapCount; ++level) {
        const size_t textureSize = originalTextureSize >> level, atlasSize = targetTextureSize >> level;
        if (textureSize == 0 || atlasSize < textureSize) return;

        // Only whole textures are used: if the atlas has 1,000 pixels and the texture 300, a coordinate of 1 is pixel
        // 900.
        const size_t texturesPerRow = atlasSize / textureSize;
        const size_t usedSize = texturesPerRow * textureSize;
        const auto blocksBefore = [&](float coordinate) {
            const int32_t pixels = std::max(0, ToInt(coordinate * float(usedSize)));
            return size_t(pixels) / blockSize;
        };
        const size_t x = blocksBefore(xCoordinateMin), y = blocksBefore(yCoordinateMin);
        const size_t textureBlocks = textureSize / blockSize, atlasBlocks = atlasSize / blockSize;
        const bool isInside = x + textureBlocks <= atlasBlocks && y + textureBlocks <= atlasBlocks;

        // The blocks are stored row by row. A mip level that is smaller than a block has no rows, and isn't copied.
        const size_t source = GetMipMapDataOffset(originalTextureSize, format, level);
        const size_t target = GetMipMapDataOffset(targetTextureSize, format, level);
        for (size_t row = 0; row < textureBlocks; ++row) {
            call(BlockRow{.sourceOffset = source + row * textureBlocks * blockBytes,
                          .targetOffset = target + (x + (y + row) * atlasBlocks) * blockBytes,
                          .length = textureBlocks * blockBytes,
                          .isInside = isInside});
        }
    }
}

bool CopyBaseTextureJob::Fits() const {
    bool fits = originalTextureSize <= targetTextureSize;
    ForRows([&](const BlockRow& row) {
        if (!row.isInside || row.sourceOffset + row.length > originalTextureData.size() ||
            row.targetOffset + row.length > targetTextureData.size())
            fits = false;
    });
    return fits;
}

void CopyBaseTextureJob::Execute() const {
    ForRows([&](const BlockRow& row) {
        std::memcpy(&targetTextureData[row.targetOffset], &originalTextureData[row.sourceOffset], row.length);
    });
}

int32_t SkinAtlas::GetDataSize(GraphicsFormat format, int32_t width) {
    const auto [side, bytes] = BlockOf(format);
    if (IsAtlasFormat(format)) return ToInt(double(width) * width * double(bytes) / double(side * side));
    Debug::LogError("GetDataSize Invalid Texture Format：{0}", int32_t(format));
    return 0;
}

int32_t SkinAtlas::GetBlockSize(GraphicsFormat format) {
    if (IsAtlasFormat(format)) return static_cast<int32_t>(BlockOf(format).side);
    Debug::LogError("GetBlockSize Invalid Texture Format：{0}", int32_t(format));
    return 0;
}

void SkinAtlas::AllocBlcokBytes(const Texture& first) {
    const GraphicsFormat format = first.Format();
    if (!IsAtlasFormat(format)) return Debug::LogError("AllocBlcokBytes Invalid Texture Format：{0}", int32_t(format));
    // Uncompressed textures work, but take at least four times the memory.
    if (IsRgb8(format)) Debug::LogWarning("Invalid Texture Format：{0}", int32_t(format));

    // If the first texture is only half as wide as `mOriginSize`, the atlas is only half as wide as `mFullSize`.
    const int32_t reduction = mOriginSize / std::max(1, first.Width());
    mSize = mFullSize / std::max(1, reduction);
    mData.assign(GetMipMapDataOffset(mSize, format, first.MipCount()), 0);
}

void SkinAtlas::Add(std::shared_ptr<Texture> part, float x, float y) {
    if (mParts.empty()) AllocBlcokBytes(*part);
    mParts.push_back(part);
    // Without a supported format, `AllocBlcokBytes` hasn't allocated any pixels.
    const bool isSupported = !mData.empty();
    if (!isSupported) return;

    const Texture& first = *mParts.front();
    // Copy the pixels: a texture that was loaded from a file discards them once it is drawn.
    const auto pixels = std::make_shared<std::vector<uint8_t>>(part->Pixels().begin(), part->Pixels().end());
    const CopyBaseTextureJob job{.targetTextureData = mData,
                                 .originalTextureData = *pixels,
                                 .xCoordinateMin = x,
                                 .yCoordinateMin = y,
                                 .originalTextureSize = part->Width(),
                                 .targetTextureSize = mSize,
                                 .mipMapCount = std::min(part->MipCount(), first.MipCount()),
                                 .format = part->Format()};
    if (part->Format() != first.Format() || !job.Fits())
        return Debug::LogError("The texture {0} does not fit the atlas of its skin", part->Name());

    // Each job waits for the previous one, so that later parts cover earlier ones.
    mLastJob = Jobs::Schedule([job, pixels] { job.Execute(); }, mLastJob);
}

std::shared_ptr<Texture> SkinAtlas::Finish() {
    std::exchange(mLastJob, {}).Complete();
    const auto parts = std::exchange(mParts, {});
    const auto data = std::exchange(mData, {});
    if (data.empty()) return nullptr;
    // `data` starts with the largest mip level. The texture doesn't use the smaller ones.
    auto atlas = std::make_shared<Texture>(mSize, mSize, parts.front()->Format());
    atlas->LoadRawData(std::span(data).first(LevelBytes(atlas->Format(), mSize, mSize)));
    return atlas;
}

}  // namespace Quillory
