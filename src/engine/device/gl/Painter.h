#pragma once

#include "engine/drawing/FrameBuilder.h"
#include "engine/render/Graphics.h"

namespace Quillory {

class GlDevice;

/// Renders the game's frames. `Graphics` uses this object as its device while it exists.
class Painter final : public RenderDevice {
public:
    explicit Painter(GlDevice& device);
    Painter(const Painter&) = delete;
    ~Painter();

    /// Whether to skip frames that nobody would see, also for cameras that render to a texture. Doesn't affect pictures
    /// that the game requests with `Camera::Render` or `Graphics::Execute`.
    bool skipsFrames = false;
    /// Whether to draw frames directly into the window, without drawing them into a texture first. A screenshot then
    /// has to draw the frame again.
    bool toWindow = false;

    /// Copies the last frame to the window, unless the frame was drawn there directly.
    void Present(int width, int height);
    /// Returns a picture of the last frame. Draws the frame now if it was skipped or only drawn into the window.
    std::shared_ptr<Texture> Screenshot();
    /// Writes a PNG file. If this fails, logs an error and returns false.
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
    /// `mDrawn`: the last frame is in the texture `FrameBuilder::ScreenTarget`. `mInWindow`: the last frame was drawn
    /// directly into the window.
    bool mDrawn = false, mInWindow = false;
};

}  // namespace Quillory
