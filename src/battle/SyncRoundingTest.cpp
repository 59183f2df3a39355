#include "battle/SyncRounding.h"

#include <gtest/gtest.h>

#include "protocol/messages/Common.h"

namespace Quillory {

TEST(SyncRounding, PositionsAndTimesAreRoundedToEven) {
    // Positions and velocities are rounded to three decimals. If the fourth one is a 5, the third one becomes even.
    const struct {
        float value, rounded;
    } cases[] = {{1.2345f, 1.234f}, {12.3455f, 12.346f}, {0.0025f, 0.002f}, {-0.0025f, -0.002f},
                 {0.0005f, 0},      {1.0005f, 1},        {1e12f, 1e12f},    {-7.9996f, -8}};
    for (const auto& [value, rounded] : cases) {
        EXPECT_FLOAT_EQ(RoundOffPosition({0, value, 0}).y, rounded) << value;
        // Velocities are converted to an integer, which has no room for such a large number.
        if (value < 1e6f) {
            EXPECT_FLOAT_EQ(RoundOffVelocity({0, 0, value}).z, rounded) << value;
        }
    }

    // These functions have three, two and four decimals.
    EXPECT_FLOAT_EQ(RoundTimeStamp(0.0015f), 0.002f);
    EXPECT_FLOAT_EQ(RoundTimeStamp(0.0025f), 0.002f);
    EXPECT_FLOAT_EQ(Round2EF({1.235f, 0, 0}).x, 1.24f);
    EXPECT_DOUBLE_EQ(Round4EF(0.00125), 0.0012);
}

TEST(SyncRounding, AnglesAreConvertedToOneTurn) {
    const auto both = [](float x, float y) {
        PbProtocol::vector2_uint angles;
        ConvertEulerAngleXY2UInt({x, y, 0}, angles, 100000);
        return std::pair(angles.x, angles.y);
    };
    EXPECT_EQ(both(-90, 725), std::pair(27000000u, 500000u)) << "should be 270 and 5 degrees, times 100,000";
    // By design, only x becomes 0 if it is below 0.00001 degrees. y is rounded up.
    EXPECT_EQ(both(0.000009f, 0.000009f), std::pair(0u, 1u));

    EXPECT_EQ(ConvertEulerAngleY2Int({0, -0.004f, 0}, 100), 36000)
        << "should be 359.996 degrees, rounded to hundredths";
    EXPECT_EQ(ConvertEulerAngleY2Int({0, -360, 0}, 100), 0);
    // Invalid angles must not lead to an overflow.
    EXPECT_LE(ConvertEulerAngleY2Int({0, -1e30f, 0}, 100), 36000);
    EXPECT_EQ(ConvertEulerAngleY2Int({0, -std::numeric_limits<float>::infinity(), 0}, 100), 0);
    EXPECT_EQ(ConvertFloat2Int(-1, 100), static_cast<uint32_t>(-100)) << "should wrap around";
}

}  // namespace Quillory
