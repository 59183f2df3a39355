#pragma once

#include "engine/drawing/FrameBuilder.h"
#include "engine/render/Graphics.h"

namespace Quillory {

class GlDevice;

/// Draws the game. While it exists, `Graphics` uses it as its device.
class Painter final : public RenderDevice {
public:
    explicit Painter(GlDevice& device);
    Painter(const Painter&) = delete;
    ~Painter();

    /// Whether to skip frames that nobody would see. Doesn't affect pictures that the game requests itself, for example
    /// of a camera with its own texture.
    bool skipsFrames = false;
    /// Whether to draw frames directly into the window, without first drawing them into a texture. A screenshot then
    /// has to draw the frame again.
    bool toWindow = false;

    /// Copies the last frame to the window, unless it was drawn there directly.
    void Present(int width, int height);
    /// Returns the last frame. Draws it now if it was skipped or went directly to the window.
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
    /// Whether the last frame is in the builder's target, and whether it was drawn directly into the window.
    bool mDrawn = false, mInWindow = false;
};

}  // namespace Quillory
