#include "engine/device/testing/RenderingTest.h"

#include "engine/content/ObjectTemplate.h"
#include "engine/device/gl/FrameRenderer.h"
#include "engine/device/gl/GlDevice.h"
#include "engine/device/window/DesktopWindow.h"

namespace Quillory {

RenderingTest::RenderingTest() : mRenderer(std::make_unique<FrameRenderer>(Device())) {
    Screen::SetSize(100, 100);
}

RenderingTest::~RenderingTest() = default;

void RenderingTest::TearDown() {
    mRenderer.reset();
    GameTest::TearDown();
}

GlDevice& RenderingTest::Device() {
    static DesktopWindow window(DesktopWindow::Kind::Offscreen, {16, 16});
    static GlDevice device;
    return device;
}

SceneObject& RenderingTest::Make(std::string_view json) {
    return need(ObjectTemplate::Parse(json, "test").get(), "template").Instantiate();
}

void RenderingTest::RenderFrame() {
    RunFrames(1);
    image = mRenderer->Screenshot();
}

::testing::AssertionResult RenderingTest::Shows(const Texture& image, const Rect& region, uint32_t color,
                                                int tolerance) {
    for (int y = int(region.y); y < int(region.YMax()); ++y) {
        for (int x = int(region.x); x < int(region.XMax()); ++x) {
            const Color32 pixel = image.GetPixel(x, y);
            const auto off = [&](int channel, int shift) { return std::abs(channel - int(color >> shift & 255)); };
            if (std::max({off(pixel.r, 16), off(pixel.g, 8), off(pixel.b, 0)}) <= tolerance) continue;
            return ::testing::AssertionFailure()
                   << Format("the pixel {0}, {1} is {2:X6}", x, y, pixel.r << 16 | pixel.g << 8 | pixel.b);
        }
    }
    return ::testing::AssertionSuccess();
}

}  // namespace Quillory
