#pragma once

#include "engine/jobs/Job.h"
#include "engine/render/materials/Texture.h"

namespace Quillory {

/// Copies a square texture into an atlas, block by block for each mip level, without decompressing it.
struct CopyBaseTextureJob {
    std::span<uint8_t> targetTextureData;
    std::span<const uint8_t> originalTextureData;
    /// Lower left corner in the atlas, from 0 to 1.
    float xCoordinateMin = 0, yCoordinateMin = 0;
    int32_t originalTextureSize = 0, targetTextureSize = 0;
    int32_t mipMapCount = 1;
    GraphicsFormat format = GraphicsFormat::R8G8B8A8_UNorm;

    /// Returns whether the texture fits into the atlas, and both buffers are large enough. Only call `Execute` if this
    /// is true.
    bool Fits() const;
    void Execute() const;

private:
    /// One row of blocks in one mip level of the texture. Offsets and lengths are in bytes.
    struct BlockRow {
        size_t sourceOffset, targetOffset, length;
        /// Whether the texture is completely inside the atlas.
        bool isInside;
    };

    /// Calls `call` with each `BlockRow` of the texture: which bytes of the texture to copy, and where in the atlas.
    /// Not called at all if the texture begins outside the atlas.
    template <class Call>
    void ForRows(Call&& call) const;
};

/// Combines the textures of a character's parts into one texture, on worker threads.
class SkinAtlas {
public:
    /// If the first texture has the width `originSize`, the atlas has the width `fullSize`. If the first texture is
    /// only half as wide, so is the atlas.
    SkinAtlas(int32_t fullSize, int32_t originSize) : mFullSize(fullSize), mOriginSize(originSize) {}
    SkinAtlas(const SkinAtlas&) = delete;
    ~SkinAtlas() { mLastJob.Complete(); }

    /// Returns the number of bytes in one mip level. Logs an error and returns 0 if an atlas can't have this format.
    static int32_t GetDataSize(GraphicsFormat format, int32_t width);
    /// Returns the width of a block in pixels. Logs an error and returns 0 if an atlas can't have this format.
    static int32_t GetBlockSize(GraphicsFormat format);

    /// Adds a copy of a part's texture, which must be square. `x` and `y` are its lower left corner in the atlas, from
    /// 0 to 1. The first part determines the size and format of the atlas. Where parts overlap, the later one is
    /// visible.
    void Add(std::shared_ptr<Texture> part, float x, float y);
    bool IsCompleted() const { return mLastJob.IsCompleted(); }
    /// Waits for the jobs, returns the atlas, and resets this object for the next one. Returns null if there were no
    /// parts, or if their format isn't supported.
    std::shared_ptr<Texture> Finish();

private:
    /// Sets the size of the atlas and allocates its pixels. If the format isn't supported, there are no pixels.
    void AllocBlcokBytes(const Texture& first);

    const int32_t mFullSize, mOriginSize;
    int32_t mSize = 0;
    std::vector<std::shared_ptr<Texture>> mParts;
    std::vector<uint8_t> mData;
    JobHandle mLastJob;
};

}  // namespace Quillory
