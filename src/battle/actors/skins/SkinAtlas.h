#pragma once

#include "engine/jobs/Job.h"
#include "engine/render/materials/Texture.h"

namespace Quillory {

/// Copies the blocks of one square texture into an atlas as they are, level by level.
struct CopyBaseTextureJob {
    std::span<uint8_t> targetTextureData;
    std::span<const uint8_t> originalTextureData;
    /// The lower left corner in the atlas, 0 to 1.
    float xCoordinateMin = 0, yCoordinateMin = 0;
    int32_t originalTextureSize = 0, targetTextureSize = 0;
    int32_t mipMapCount = 1;
    GraphicsFormat format = GraphicsFormat::R8G8B8A8_UNorm;

    /// Whether every row lies inside both buffers and the atlas. Only then may it be executed.
    bool Fits() const;
    void Execute() const;

private:
    template <class Call>
    void ForRows(Call&& call) const;
};

/// One texture made of those of a character's parts, on the worker threads.
class SkinAtlas {
public:
    /// A first texture of `originSize` gives an atlas of `fullSize`, a smaller one a smaller.
    SkinAtlas(int32_t fullSize, int32_t originSize) : mFullSize(fullSize), mOriginSize(originSize) {}
    SkinAtlas(const SkinAtlas&) = delete;
    ~SkinAtlas() { mLastJob.Complete(); }

    /// These two give 0, and an error line, for a format that no atlas can have. The size is that of one level.
    static int32_t GetDataSize(GraphicsFormat format, int32_t width);
    static int32_t GetBlockSize(GraphicsFormat format);

    /// Adds a part, which must not change until the end. The first one sets size and format; a later one covers it.
    void Add(std::shared_ptr<Texture> part, float x, float y);
    bool IsCompleted() const { return mLastJob.IsCompleted(); }
    /// Waits for the jobs, gives the atlas and begins anew. None without a part, or for an unsupported format.
    std::shared_ptr<Texture> Finish();

private:
    void AllocBlcokBytes(const Texture& first);

    const int32_t mFullSize, mOriginSize;
    int32_t mSize = 0;
    std::vector<std::shared_ptr<Texture>> mParts;
    std::vector<uint8_t> mData;
    JobHandle mLastJob;
};

}  // namespace Quillory
