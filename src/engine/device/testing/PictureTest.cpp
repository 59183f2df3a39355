#include "engine/device/testing/PictureTest.h"

#include "engine/content/ObjectTemplate.h"
#include "engine/device/gl/FrameRenderer.h"
#include "engine/device/gl/GlDevice.h"
#include "engine/device/window/DesktopWindow.h"

namespace Quillory {

PictureTest::PictureTest() : mRenderer(std::make_unique<FrameRenderer>(Device())) {
    Screen::SetSize(100, 100);
}

PictureTest::~PictureTest() = default;

void PictureTest::TearDown() {
    mRenderer.reset();
    GameTest::TearDown();
}

GlDevice& PictureTest::Device() {
    static DesktopWindow window(DesktopWindow::Kind::Offscreen, {16, 16});
    static GlDevice device;
    return device;
}

SceneObject& PictureTest::Make(std::string_view json) {
    return need(ObjectTemplate::Parse(json, "test").get(), "template").Instantiate();
}

void PictureTest::Shoot() {
    RunFrames(1);
    picture = mRenderer->Screenshot();
}

::testing::AssertionResult PictureTest::Shows(const Texture& picture, const Rect& region, uint32_t color,
                                              int tolerance) {
    for (int y = int(region.y); y < int(region.YMax()); ++y) {
        for (int x = int(region.x); x < int(region.XMax()); ++x) {
            const Color32 pixel = picture.GetPixel(x, y);
            const auto off = [&](int channel, int shift) { return std::abs(channel - int(color >> shift & 255)); };
            if (std::max({off(pixel.r, 16), off(pixel.g, 8), off(pixel.b, 0)}) <= tolerance) continue;
            return ::testing::AssertionFailure()
                   << Format("the pixel {0}, {1} is {2:X6}", x, y, pixel.r << 16 | pixel.g << 8 | pixel.b);
        }
    }
    return ::testing::AssertionSuccess();
}

}  // namespace Quillory
