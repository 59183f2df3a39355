#include "engine/device/gl/FrameRenderer.h"

#include <stb/stb_image_write.h>

#include "engine/device/gl/GlDevice.h"
#include "engine/files/Files.h"

namespace Quillory {

/// Returns whether the frame reads the texture that it draws into.
static bool ReadsBack(const FramePlan& plan, const RenderTexture& image) {
    return std::ranges::any_of(plan.draws, [&](const PlannedDraw& draw) { return draw.texture == &image; }) ||
           std::ranges::any_of(plan.passes, [&](const PlannedPass& pass) { return pass.depthFrom == &image; });
}

FrameRenderer::FrameRenderer(GlDevice& device) : mDevice(device) {
    Graphics::SetDevice(this);
}

FrameRenderer::~FrameRenderer() {
    Graphics::SetDevice(nullptr);
    mDevice.DrawIntoWindow(nullptr);
}

// Called once per frame. Draws into a texture or, if `toWindow` is set and the frame allows it, directly into the
// window.
void FrameRenderer::DrawFrame() {
    mIsInTexture = mIsInWindow = false;
    if (skipsFrames) return;
    const FramePlan& plan = mBuilder.Frame();
    const RenderTexture& image = mBuilder.ScreenTarget();
    // A shader can read from a texture, but not from the window.
    mIsInWindow = toWindow && !ReadsBack(plan, image);
    mIsInTexture = !mIsInWindow;
    // Keep drawing into the window until `Present` is called: the game may still add something to this frame.
    mDevice.DrawIntoWindow(mIsInWindow ? &image : nullptr);
    mDevice.Run(plan);
}

void FrameRenderer::Present(int width, int height) {
    if (!mIsInWindow) mDevice.Present(mBuilder.ScreenTarget(), width, height);
    mDevice.DrawIntoWindow(nullptr);
}

std::shared_ptr<Texture> FrameRenderer::Screenshot() {
    mDevice.DrawIntoWindow(nullptr);
    const bool mustDraw = !mIsInTexture;
    mIsInTexture = true;
    if (mustDraw) mDevice.Run(mBuilder.Frame());
    return Graphics::ReadPixels(mBuilder.ScreenTarget());
}

bool FrameRenderer::SaveScreenshot(const std::string& file) {
    const auto image = Screenshot();
    // Reverse the order of the rows, because a PNG file starts with the top one. Leave out the alpha channel.
    constexpr int kChannels = 3;
    std::vector<uint8_t> colors;
    colors.reserve(size_t(image->Width()) * image->Height() * kChannels);
    const uint8_t* pixels = image->Pixels().data();
    for (int y = image->Height() - 1; y >= 0; --y) {
        const uint8_t* row = pixels + size_t(y) * image->Width() * 4;
        for (int x = 0; x < image->Width(); ++x) colors.insert(colors.end(), row + 4 * x, row + 4 * x + kChannels);
    }
    std::string png;
    const auto append = [](void* to, void* bytes, int count) {
        static_cast<std::string*>(to)->append(static_cast<const char*>(bytes), size_t(count));
    };
    stbi_write_png_to_func(append, &png, image->Width(), image->Height(), kChannels, colors.data(),
                           /*stride_in_bytes=*/0);
    return Files::Write(file, png);
}

void FrameRenderer::Render(Camera& camera) {
    mDevice.Run(mBuilder.CameraImage(camera));
}

void FrameRenderer::Execute(const CommandList& list) {
    mDevice.Run(mBuilder.Commands(list));
}

void FrameRenderer::ReadBack(const ComputeBuffer& buffer, std::span<std::byte> bytes) {
    mDevice.Read(buffer, bytes);
}

void FrameRenderer::ReadBack(const RenderTexture& source, Texture& pixels) {
    mDevice.Read(source, pixels);
}

bool FrameRenderer::CanRenderTo(GraphicsFormat format) const {
    return mDevice.CanRenderTo(format);
}

void FrameRenderer::WarmUp(const Material& material) {
    // A minimised window skips frames, too, but needs the shader as soon as it is restored.
    if (toWindow || !skipsFrames) mDevice.Run(mBuilder.WarmUp(material));
}

}  // namespace Quillory
