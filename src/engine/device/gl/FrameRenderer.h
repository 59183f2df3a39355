#pragma once

#include "engine/drawing/FrameBuilder.h"
#include "engine/render/Graphics.h"

namespace Quillory {

class GlDevice;

/// Renders the game's frames. As long as it exists, `Graphics` uses it as its device.
class FrameRenderer final : public RenderDevice {
public:
    explicit FrameRenderer(GlDevice& device);
    FrameRenderer(const FrameRenderer&) = delete;
    ~FrameRenderer();

    /// Set this while nobody can see the frames. They are then not drawn, not even by cameras that render to a texture.
    /// Calls to `Camera::Render` and `Graphics::Execute` still draw.
    bool skipsFrames = false;
    /// Whether to draw frames directly into the window, without drawing them into a texture first. A screenshot then
    /// has to draw the frame again.
    bool toWindow = false;

    /// Copies the last frame to the window, unless the frame was drawn there directly.
    void Present(int width, int height);
    /// Returns an image of the last frame. Draws the frame now if it was skipped or only drawn into the window.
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
    /// Whether the last frame has been drawn into the texture `FrameBuilder::ScreenTarget`, or directly into the
    /// window. Neither is true if the frame was skipped.
    bool mIsInTexture = false, mIsInWindow = false;
};

}  // namespace Quillory
