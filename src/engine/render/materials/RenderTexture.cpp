/*
 * Hands out temporary render textures from a pool and takes them back. An entry is either in use
 * or idle since a known frame: `GetTemporary` reuses an idle entry that matches in size and
 * formats, or adds a new one, and `ReleaseTemporary` makes an entry idle again. A step in the draw
 * stage of the frame loop removes entries that stay idle too long.
 */
#include "engine/render/materials/RenderTexture.h"

#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"
#include "engine/scene/FrameLoop.h"
#include "engine/time/Time.h"

namespace Quillory {

namespace {

struct TemporaryTextures : Tracked {
    static constexpr uint64_t kIdleFrames = 15;

    struct Entry {
        std::shared_ptr<RenderTexture> texture;
        /// The frame in which the texture was released. Not set while it is in use.
        std::optional<uint64_t> idleSince;
    };

    TemporaryTextures() { FrameLoop::Add(FrameStage::Draw, Bind<void(), &TemporaryTextures::DropIdle>(this)); }
    void DropIdle() {
        std::erase_if(entries, [](const Entry& entry) {
            // A texture released in frame 100 is still kept in frame 115 and is removed in frame
            // 116. Entries in use have no frame, so they stay.
            return entry.idleSince && Time::FrameCount() > *entry.idleSince + kIdleFrames;
        });
    }

    std::vector<Entry> entries;
};

}  // namespace

RenderTexture::RenderTexture(int width, int height, int depthBits, GraphicsFormat format)
    : Texture(width, height, format), mDepthBits(depthBits) {
    wrap = TextureWrap::Clamp;
}

bool RenderTexture::Create() {
    // The width is widened before the multiplication, so that two large sides can't overflow an
    // `int`.
    return mCreated = size_t(Width()) * Height() <= kMaxPixels;
}

std::shared_ptr<RenderTexture> RenderTexture::GetTemporary(int width, int height, int depthBits,
                                                           GraphicsFormat format) {
    auto& entries = Runtime::State<TemporaryTextures>().entries;
    for (auto& [texture, idleSince] : entries) {
        const bool fits = texture->Width() == width && texture->Height() == height &&
                          texture->DepthBits() == depthBits && texture->Format() == format;
        if (!idleSince || !fits) continue;
        idleSince.reset();
        return texture;
    }
    entries.push_back({std::make_shared<RenderTexture>(width, height, depthBits, format)});
    entries.back().texture->Create();
    return entries.back().texture;
}

void RenderTexture::ReleaseTemporary(RenderTexture* texture) {
    if (!texture) return;
    for (auto& entry : Runtime::State<TemporaryTextures>().entries) {
        // An entry that is already idle is skipped, so a second release reaches the error below.
        if (entry.texture.get() != texture || entry.idleSince) continue;
        entry.idleSince = Time::FrameCount();
        return;
    }
    Debug::LogError("The render texture {0} isn't in use, or isn't a temporary one", texture->Name());
}

}  // namespace Quillory
