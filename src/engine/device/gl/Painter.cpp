#include "engine/device/gl/Painter.h"

#include <stb/stb_image_write.h>

#include "engine/device/gl/GlDevice.h"
#include "engine/files/Files.h"

namespace Quillory {

/// Returns whether the frame reads the texture that it draws into.
static bool ReadsBack(const FramePlan& plan, const RenderTexture& picture) {
    return std::ranges::any_of(plan.draws, [&](const PlannedDraw& draw) { return draw.texture == &picture; }) ||
           std::ranges::any_of(plan.passes, [&](const PlannedPass& pass) { return pass.depthFrom == &picture; });
}

Painter::Painter(GlDevice& device) : mDevice(device) {
    Graphics::SetDevice(this);
}

Painter::~Painter() {
    Graphics::SetDevice(nullptr);
    mDevice.DrawIntoWindow(nullptr);
}

void Painter::DrawFrame() {
    mDrawn = mInWindow = false;
    if (skipsFrames) return;
    const FramePlan& plan = mBuilder.Frame();
    const RenderTexture& picture = mBuilder.ScreenTarget();
    mInWindow = toWindow && !ReadsBack(plan, picture);
    mDrawn = !mInWindow;
    // Keep drawing into the window until `Present` is called: the game may still add something to this frame.
    mDevice.DrawIntoWindow(mInWindow ? &picture : nullptr);
    mDevice.Run(plan);
}

void Painter::Present(int width, int height) {
    if (!mInWindow) mDevice.Present(mBuilder.ScreenTarget(), width, height);
    mDevice.DrawIntoWindow(nullptr);
}

std::shared_ptr<Texture> Painter::Screenshot() {
    mDevice.DrawIntoWindow(nullptr);
    if (!std::exchange(mDrawn, true)) mDevice.Run(mBuilder.Frame());
    return Graphics::ReadPixels(mBuilder.ScreenTarget());
}

bool Painter::SaveScreenshot(const std::string& file) {
    const auto picture = Screenshot();
    std::vector<uint8_t> rows;
    rows.reserve(size_t(picture->Width()) * picture->Height() * 3);
    const uint8_t* pixels = picture->Pixels().data();
    for (int y = picture->Height() - 1; y >= 0; --y) {
        const uint8_t* row = pixels + size_t(y) * picture->Width() * 4;
        for (int i = 0; i < picture->Width() * 4; ++i) {
            if (i % 4 != 3) rows.push_back(row[i]);
        }
    }
    std::string png;
    const auto append = [](void* to, void* bytes, int count) {
        static_cast<std::string*>(to)->append(static_cast<const char*>(bytes), size_t(count));
    };
    stbi_write_png_to_func(append, &png, picture->Width(), picture->Height(), 3, rows.data(), 0);
    return Files::Write(file, png);
}

void Painter::Render(Camera& camera) {
    mDevice.Run(mBuilder.Picture(camera));
}

void Painter::Execute(const CommandList& list) {
    mDevice.Run(mBuilder.Commands(list));
}

void Painter::ReadBack(const ComputeBuffer& buffer, std::span<std::byte> bytes) {
    mDevice.Read(buffer, bytes);
}

void Painter::ReadBack(const RenderTexture& source, Texture& pixels) {
    mDevice.Read(source, pixels);
}

bool Painter::CanRenderTo(GraphicsFormat format) const {
    return mDevice.CanRenderTo(format);
}

void Painter::WarmUp(const Material& material) {
    if (!skipsFrames) mDevice.Run(mBuilder.WarmUp(material));
}

}  // namespace Quillory
