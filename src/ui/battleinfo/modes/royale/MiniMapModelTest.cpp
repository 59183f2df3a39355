#include "ui/battleinfo/modes/royale/MiniMapModel.h"

#include <gtest/gtest.h>

#include "battle/match/royale/CircleArea.h"

namespace Quillory {

TEST(MiniMapModel, ProgressStartsAtPoisonAndEndsAtSafeZone) {
    const MapCircle red{{0, 0}, 50}, white{{20, 0}, 10};
    EXPECT_FALSE(ProgressToSafeZone({-50.1f, 0}, red, white));
    // In the last case, the straight line through the player and the centre of `white` enters `red` at (20, 45.83), and
    // `white` at (20, 10).
    const std::pair<Vector2, float> cases[] = {{{-50, 0}, 0}, {{-20, 0}, 0.5f}, {{0, 0}, 50 / 60.0f}, {{10, 0}, 1},
                                               {{20, 0}, 1},  {{40, 0}, 0.5f},  {{20, 30}, 0.4417f}};
    for (const auto& [player, progress] : cases)
        EXPECT_NEAR(ProgressToSafeZone(player, red, white).value_or(-1), progress, 1e-3f)
            << player.x << ", " << player.y;
}

TEST(MiniMapModel, AirDropsArePulledOntoMinimizedMap) {
    // By default, an air drop is at most 50 m left, right or up, 35 m down, and 64 m away in any direction.
    const MiniMapView limits;
    // In the last case, the drop is too far to the right and too far down. The offset is shortened for both reasons,
    // one after the other: by the factors 50 / 51 and 35 / 36.
    const struct {
        Vector2 offset, pulled;
    } cases[] = {{{0, 100}, {0, 50}},
                 {{10, -40}, {8.75f, -35}},
                 {{-60, 0}, {-50, 0}},
                 {{0, 0}, {0, 0}},
                 {{51, -36}, Vector2{51, -36} * (50.0f / 51 * 35 / 36)}};
    for (const auto& [offset, pulled] : cases)
        EXPECT_LT((ClampToMap(offset, limits) - pulled).Length(), 0.01f) << offset.x << ", " << offset.y;
}

TEST(MiniMapModel, GunFireFadesInSteps) {
    MiniMapModel model;
    EXPECT_EQ(model.GunFireAlpha(1), 0);
    model.gunFireTipsDistance = 10;
    model.gunFireTipLevel = 3;
    for (const auto& [squared, alpha] : {std::pair{0.f, 255.f}, {30, 255}, {50, 170}, {99, 85}, {100, 0}})
        EXPECT_EQ(model.GunFireAlpha(squared), alpha);
}

TEST(CircleArea, ContainTakesHeightIntoAccount) {
    EXPECT_TRUE(CircleArea{.radius = 5}.Contain({3, 0, 4}));
    EXPECT_FALSE(CircleArea{.radius = 5}.Contain({3, 1, 4}));
}

}  // namespace Quillory
