/*
 * Checks where a rotated camera projects points, and which characters a font can measure.
 */
#include "engine/application/Screen.h"
#include "engine/testing/GameTest.h"
#include "engine/view/Camera.h"
#include "engine/view/Font.h"

namespace Quillory {

class ViewTest : public GameTest {};

TEST_F(ViewTest, CameraFindsThePixelOfAPoint) {
    Screen::SetSize(1600, 900);
    EXPECT_EQ(Camera::Main(), nullptr);
    Camera& camera = SceneObject::Create("camera").AddComponent<Camera>();
    camera.fieldOfView = 90;
    camera.GetTransform().SetPositionAndRotation({5, 1, 5}, Quaternion::Euler(0, 90, 0));
    ASSERT_EQ(Camera::Main(), &camera);
    // 10 m ahead (along x), 5 m up and 2 m to the left (along +z when looking along +x).
    const Vector3 pixel = camera.WorldToScreenPoint({15, 6, 7});
    // With a 90 degree view, the half height of 450 pixels spans 10 m at a distance of 10 m. One
    // metre is then 45 pixels, so 2 m give 90 and 5 m give 225.
    EXPECT_LT(Distance(pixel, {800 - 90, 450 + 225, 10}), 0.01f);
    EXPECT_LT(camera.WorldToScreenPoint({0, 1, 5}).z, 0);
}

TEST_F(ViewTest, FontKnowsWhatItCanDraw) {
    // The key "-" is a single character, while the dash inside "a-z" separates the ends of a
    // range.
    const Font font{"test", {{"a-z", 50}, {"-", 30}, {"\u4e00-\u9fa5", 100}}};
    EXPECT_EQ(font.GetGlyph('m', 20)->advance, 10);
    EXPECT_EQ(font.GetGlyph(U'\u4e2d', 20)->advance, 20);
    EXPECT_EQ(font.GetGlyph('-', 20)->advance, 6);
    EXPECT_FALSE(font.GetGlyph('M', 20));
}

}  // namespace Quillory
