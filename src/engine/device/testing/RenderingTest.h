#pragma once

#include "engine/math/Rect.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

class GlDevice;
class FrameRenderer;
class SceneObject;
class Texture;

/// Base class for tests that check rendered images. Renders each frame at 100 x 100 pixels, without needing a display.
class RenderingTest : public GameTest {
protected:
    RenderingTest();
    ~RenderingTest() override;
    void TearDown() override;

    /// Returns a device that all tests of the program share, so that each shader is compiled only once.
    static GlDevice& Device();
    /// Creates an object from the JSON text of an object template.
    static SceneObject& Make(std::string_view json);
    /// Runs a frame, and stores the rendered frame in `image`.
    void RenderFrame();

    /// Returns whether all pixels of the region roughly match `color`, given as 0xRRGGBB. The region is measured from
    /// the bottom left.
    static ::testing::AssertionResult Shows(const Texture& image, const Rect& region, uint32_t color,
                                            int tolerance = 4);
    /// Returns whether the 4 x 4 pixels around this point of `image` roughly match `color`.
    ::testing::AssertionResult Shows(float x, float y, uint32_t color, int tolerance = 4) const {
        return Shows(*image, {x - 2, y - 2, 4, 4}, color, tolerance);
    }

    std::shared_ptr<Texture> image;

private:
    std::unique_ptr<FrameRenderer> mRenderer;
};

}  // namespace Quillory
