#include "engine/text/DistanceField.h"

#include "engine/math/Vector.h"

namespace Quillory {

TEST(DistanceFieldTest, ShowsDistancesFromEdgeOfDisc) {
    // In texels, from the top left corner. The disc is so large that the field ends before its centre.
    constexpr int kSide = 38;
    constexpr Vector2 kCentre{19.2f, 18.9f};
    constexpr float kRadius = 10;
    const auto distanceInside = [&](float x, float y) { return kRadius - (Vector2{x, y} - kCentre).Length(); };

    constexpr int kDetail = DistanceField::kDetail;
    std::vector<uint8_t> drawing;
    for (int y = 0; y < kSide * kDetail; ++y) {
        for (int x = 0; x < kSide * kDetail; ++x) {
            const float pixelsInside = distanceInside((x + 0.5f) / kDetail, (y + 0.5f) / kDetail) * kDetail;
            drawing.push_back(uint8_t(std::clamp(pixelsInside + 0.5f, 0.0f, 1.0f) * 255));
        }
    }
    uint8_t field[kSide][kSide];
    DistanceField::Paint(drawing, kSide, kSide, field[0], kSide);

    constexpr float kChangePerTexel = 128.0f / DistanceField::kSpread;
    for (int y = 0; y < kSide; ++y) {
        for (int x = 0; x < kSide; ++x) {
            const float expected = 128 + distanceInside(x + 0.5f, y + 0.5f) * kChangePerTexel;
            EXPECT_NEAR(field[y][x], std::clamp(expected, 0.0f, 255.0f), 0.1f * kChangePerTexel) << x << ", " << y;
        }
    }
}

}  // namespace Quillory
