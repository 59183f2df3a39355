#pragma once

#include "engine/drawing/FrameBuilder.h"
#include "engine/render/Graphics.h"

namespace Quillory {

class GlDevice;

/// Draws for one run of the game: while it lives, it is the device of `Graphics`.
class Painter final : public RenderDevice {
public:
    explicit Painter(GlDevice& device);
    Painter(const Painter&) = delete;
    ~Painter();

    /// Frames that nobody would see are left out; what the game draws by itself is not.
    bool resting = false;
    /// Only the player sees the frames, so that they need not pass through a texture.
    bool toWindow = false;

    /// Brings the last frame to the window's surface.
    void Present(int width, int height);
    /// The last frame; one that was left out is drawn now.
    std::shared_ptr<Texture> Screenshot();
    /// As a PNG; false, and an error line, when it cannot be written.
    bool SaveScreenshot(const std::string& file);

    void DrawFrame() override;
    void Render(Camera& camera) override;
    void Execute(const CommandList& list) override;
    void ReadBack(const ComputeBuffer& buffer, std::span<std::byte> bytes) override;
    void ReadBack(const RenderTexture& source, Texture& pixels) override;
    bool CanRenderTo(GraphicsFormat format) const override;
    void WarmUp(const Material& material) override;

private:
    GlDevice& mDevice;
    FrameBuilder mBuilder;
    /// Whether the last frame is in the builder's target, or in the window already.
    bool mDrawn = false, mInWindow = false;
};

}  // namespace Quillory
