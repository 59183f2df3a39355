#pragma once

#include "engine/math/Rect.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

class GlDevice;
class Painter;
class SceneObject;
class Texture;

/// Base of tests that look at pictures: every frame is drawn, without a display, on a screen of 100 x 100 pixels.
class PictureTest : public GameTest {
protected:
    PictureTest();
    ~PictureTest() override;
    void TearDown() override;

    /// One for all tests of the program, so that each shader is compiled once.
    static GlDevice& Device();
    /// From a template.
    static SceneObject& Make(std::string_view json);
    /// Runs a frame and keeps its picture.
    void Shoot();

    /// Whether every pixel of the region, counted from the bottom left, is near this colour: 0xRRGGBB.
    static ::testing::AssertionResult Shows(const Texture& picture, const Rect& region, uint32_t color,
                                            int tolerance = 4);
    /// In the last picture: the four by four pixels around that point.
    ::testing::AssertionResult Shows(float x, float y, uint32_t color, int tolerance = 4) const {
        return Shows(*picture, {x - 2, y - 2, 4, 4}, color, tolerance);
    }

    std::shared_ptr<Texture> picture;

private:
    std::unique_ptr<Painter> mPainter;
};

}  // namespace Quillory
