#include "engine/ui/graphics/Image.h"

#include "engine/ui/graphics/VideoPlayer.h"
#include "engine/ui/testing/UITest.h"

namespace Quillory {

namespace {

class ImageTest : public UITest {
protected:
    ImageTest() {
        const auto texture = std::make_shared<Texture>(200, 100);
        AssetPaths::Put("Plain", std::make_shared<Sprite>(texture, SpriteInfo{.rect = {0, 0, 40, 20}}));
        AssetPaths::Put("Framed", std::make_shared<Sprite>(
                                      texture, SpriteInfo{.rect = {100, 0, 80, 50}, .border = {20, 5, 30, 15}}));
    }

    /// Creates an image of 200 x 100 units whose bottom left corner is the origin, and returns its mesh.
    const VertexStream& MeshOf(const std::string& fields) {
        Image& image = *Make(R"({"rect": {"size": [200, 100], "pivot": [0, 0]}, "Image": {)" + fields + "}}")
                            .GetComponent<Image>();
        RunFrames(1);
        return image.GetMesh();
    }

    /// Returns the texture coordinates shown at a point; nothing if no triangle covers it.
    static std::optional<Vector2> UVAt(const VertexStream& mesh, Vector2 point) {
        for (size_t i = 0; i < mesh.indices.size(); i += 3) {
            const UIVertex* v[3] = {&mesh.vertices[mesh.indices[i]], &mesh.vertices[mesh.indices[i + 1]],
                                    &mesh.vertices[mesh.indices[i + 2]]};
            const Vector3 p{point.x, point.y, 0};
            float weight[3];
            for (int k = 0; k < 3; ++k)
                weight[k] = -Cross(v[(k + 1) % 3]->position - p, v[(k + 2) % 3]->position - p).z;
            const float sum = weight[0] + weight[1] + weight[2];
            // Only clockwise triangles are visible.
            if (sum <= 0 || std::ranges::min(weight) < 0) continue;
            return (v[0]->uv0 * weight[0] + v[1]->uv0 * weight[1] + v[2]->uv0 * weight[2]) / sum;
        }
        return std::nullopt;
    }
};

}  // namespace

// An image has 200 x 100 units, and the texture 200 x 100 pixels. In the texture, "Plain" covers x from 0 to 40 and y
// from 80 to 100, and "Framed" x from 100 to 180 and y from 50 to 100. The borders of "Framed" are 20 wide on the left,
// 5 at the bottom, 30 on the right, and 15 at the top.
class ImageTexelTest : public ImageTest {
protected:
    /// Expects an image with these fields to show this position of the texture, in pixels from the bottom left.
    void ExpectTexel(Vector2 expected, const std::string& fields, Vector2 point) {
        const std::optional<Vector2> uv = UVAt(MeshOf(fields), point);
        ASSERT_TRUE(uv) << fields;
        EXPECT_LT(Distance(Scale(*uv, {200, 100}), expected), 0.01f) << fields;
    }
    bool IsEmptyAt(const std::string& fields, Vector2 point) { return !UVAt(MeshOf(fields), point); }
};

TEST_F(ImageTexelTest, SimpleImageStretchesSprite) {
    ExpectTexel({10, 85}, R"("sprite": "Plain")", {50, 25});
    ExpectTexel({120, 75}, R"("sprite": "Plain", "overrideSprite": "Framed", "type": "simple")", {50, 50});
    EXPECT_TRUE(IsEmptyAt(R"("sprite": "Framed", "type": "simple", "preserveAspect": true)", {170, 50}));
}

TEST_F(ImageTexelTest, BordersKeepTheirSize) {
    ExpectTexel({110, 52}, R"("sprite": "Framed")", {10, 2});
    ExpectTexel({170, 95}, R"("sprite": "Framed")", {190, 95});
    ExpectTexel({135, 70}, R"("sprite": "Framed")", {95, 45});
    EXPECT_TRUE(IsEmptyAt(R"("sprite": "Framed", "fillCenter": false)", {95, 45}));
    ExpectTexel({110, 52}, R"("sprite": "Framed", "pixelsPerUnit": 2)", {5, 1});
}

TEST_F(ImageTexelTest, BordersShrinkIfTheyAreTooLarge) {
    const std::string tooLarge = R"("sprite": "Framed", "pixelsPerUnit": 0.1)";
    ExpectTexel({110, 52.5f}, tooLarge, {40, 12.5f});
    constexpr size_t kParts = 9, kIndicesPerPart = 6;
    EXPECT_EQ(MeshOf(tooLarge).indices.size(), kParts * kIndicesPerPart);
}

TEST_F(ImageTexelTest, TiledImageRepeatsPartBetweenBorders) {
    ExpectTexel({15, 87}, R"("sprite": "Plain", "type": "tiled")", {95, 47});
    // The repeated part of "Framed" is 30 x 30.
    ExpectTexel({125, 70}, R"("sprite": "Framed", "type": "tiled")", {55, 80});
    EXPECT_LE(MeshOf(R"("sprite": "Plain", "type": "tiled", "pixelsPerUnit": 1e9)").vertices.size(), 65536u)
        << "the number of tiny tiles should be limited";
}

TEST_F(ImageTexelTest, FilledImageShowsOnlyFilledPart) {
    const std::string filled = R"("sprite": "Plain", "type": "filled", "fillAmount": 0.3)";
    ExpectTexel({10, 85}, filled, {50, 25});
    EXPECT_TRUE(IsEmptyAt(filled, {61, 25})) << "only 30 % of the width, which is 60 units, should be filled";
    ExpectTexel({30, 85}, filled + R"(, "fillOrigin": "right")", {150, 25});
    EXPECT_TRUE(IsEmptyAt(filled + R"(, "fillMethod": "vertical", "fillOrigin": "top")", {50, 69}));
}

class RadialFillTest : public ImageTest {
protected:
    /// Expects a radial fill to cover its angle, starting at `startAngle`. Angles begin at the right, and increase
    /// counterclockwise.
    void ExpectFill(const char* origin, float startAngle, bool clockwise, float amount) {
        const VertexStream& mesh = MeshOf(Format(
            R"("type": "filled", "fillMethod": "radial", "fillOrigin": "{0}", "clockwise": {1}, "fillAmount": {2})",
            origin, clockwise ? "true" : "false", amount));
        // Check points on an ellipse that nearly touches the edges of the image. Skip the one next to the end of the
        // fill.
        const float filledAngle = amount * 360;
        for (float turned = 2; turned < 360; turned += 10) {
            if (std::abs(turned - filledAngle) < 1) continue;
            const float angle = (startAngle + (clockwise ? -turned : turned)) * kDegreesToRadians;
            const Vector2 point{100 + 99 * std::cos(angle), 50 + 49.5f * std::sin(angle)};
            const bool isFilled = UVAt(mesh, point).has_value();
            EXPECT_EQ(isFilled, turned < filledAngle) << origin << clockwise << amount << " at " << turned;
        }
    }
};

TEST_F(RadialFillTest, CoversItsAngle) {
    for (const float amount : {0.0f, 0.1f, 0.375f, 0.95f}) {
        for (const bool clockwise : {true, false}) {
            ExpectFill("right", 0, clockwise, amount);
            ExpectFill("top", 90, clockwise, amount);
            ExpectFill("left", 180, clockwise, amount);
            ExpectFill("bottom", 270, clockwise, amount);
        }
    }
}

TEST_F(ImageTest, NewSpriteUpdatesDrawListAndLayout) {
    Make(R"({"name": "a", "Image": {}, "ContentSizeFitter": {"width": "preferred"}})");
    RunFrames(1);
    EXPECT_EQ(canvas.DrawList().at(0).texture, nullptr);
    Image& image = At<Image>("a");
    image.SetOverrideSprite(AssetRef<Sprite>("Plain"));
    RunFrames(1);
    EXPECT_NE(canvas.DrawList().at(0).texture, nullptr);
    EXPECT_FALSE(image.GetSprite());
    // The sprite has 40 x 20 pixels. The fitter only sets the width; the height is still the default.
    EXPECT_EQ(image.Rectangle().Size(), (Vector2{40, 100}));
    image.SetNativeSize();
    EXPECT_EQ(image.Rectangle().Size(), (Vector2{40, 20}));
}

TEST_F(ImageTest, VideoEndsInNextFrame) {
    auto& player = *Make(R"({"VideoPlayer": {"url": "CG.mp4", "isLooping": true}})").GetComponent<VideoPlayer>();
    int ends = 0;
    player.onEnd.AddListener({this, [&] { ++ends; }});
    player.Play();
    EXPECT_TRUE(player.IsPlaying());
    RunFrames(2);
    EXPECT_FALSE(player.IsPlaying());
    EXPECT_EQ(ends, 1);
}

}  // namespace Quillory
