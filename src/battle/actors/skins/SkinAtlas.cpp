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

size_t GetMipMapDataOffset(int32_t size, GraphicsFormat format, int32_t level) {
    size_t offset = 0;
    for (int32_t i = 0; i < level; ++i) offset += LevelBytes(format, std::max(1, size >> i), std::max(1, size >> i));
    return offset;
}

}  // namespace

template <class Call>
void CopyBaseTextureJob::ForRows(Call&& call) const {
    const auto [side, blockBytes] = BlockOf(format);
    if (xCoordinateMin >= 1 || yCoordinateMin >= 1) return;
    for (int32_t level = 0; level < mipMapCount; ++level) {
        const size_t from = originalTextureSize >> level, to = targetTextureSize >> level;
        if (from == 0 || to < from) return;
        const auto blocksTo = [&](float corner) {
            return size_t(std::max(0, ToInt(corner * float(to / from * from)))) / side;
        };
        const size_t x = blocksTo(xCoordinateMin), y = blocksTo(yCoordinateMin), rows = from / side,
                     targetRows = to / side;
        const size_t source = GetMipMapDataOffset(originalTextureSize, format, level),
                     target = GetMipMapDataOffset(targetTextureSize, format, level);
        for (size_t row = 0; row < rows; ++row) {
            call(source + row * rows * blockBytes, target + (x + (y + row) * targetRows) * blockBytes,
                 rows * blockBytes, std::max(x, y) + rows <= targetRows);
        }
    }
}

bool CopyBaseTextureJob::Fits() const {
    bool fits = originalTextureSize <= targetTextureSize;
    ForRows([&](size_t source, size_t target, size_t bytes, bool inside) {
        fits &= inside && source + bytes <= originalTextureData.size() && target + bytes <= targetTextureData.size();
    });
    return fits;
}

void CopyBaseTextureJob::Execute() const {
    ForRows([&](size_t source, size_t target, size_t bytes, bool) {
        std::memcpy(&targetTextureData[target], &originalTextureData[source], bytes);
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
    mSize = mFullSize / std::max(1, mOriginSize / std::max(1, first.Width()));
    mData.assign(GetMipMapDataOffset(mSize, format, first.MipCount()), 0);
}

void SkinAtlas::Add(std::shared_ptr<Texture> part, float x, float y) {
    if (mParts.empty()) AllocBlcokBytes(*part);
    mParts.push_back(part);
    if (mData.empty()) return;
    const Texture& first = *mParts.front();
    // Copy the pixels: a texture that was loaded from a file discards them once it is drawn.
    const auto pixels = std::make_shared<std::vector<uint8_t>>(part->Pixels().begin(), part->Pixels().end());
    const CopyBaseTextureJob job{
        mData, *pixels, x, y, part->Width(), mSize, std::min(part->MipCount(), first.MipCount()), part->Format()};
    if (part->Format() != first.Format() || !job.Fits())
        return Debug::LogError("The texture {0} does not fit the atlas of its skin", part->Name());
    mLastJob = Jobs::Schedule([job, pixels] { job.Execute(); }, mLastJob);
}

std::shared_ptr<Texture> SkinAtlas::Finish() {
    std::exchange(mLastJob, {}).Complete();
    const auto parts = std::exchange(mParts, {});
    const auto data = std::exchange(mData, {});
    if (data.empty()) return nullptr;
    auto atlas = std::make_shared<Texture>(mSize, mSize, parts.front()->Format());
    atlas->LoadRawData(std::span(data).first(LevelBytes(atlas->Format(), mSize, mSize)));
    return atlas;
}

}  // namespace Quillory
