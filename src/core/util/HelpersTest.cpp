#include <gmock/gmock.h>

#include "core/util/GeometryUtils.h"
#include "core/util/LerpFunctions.h"
#include "core/util/StringToColorArray.h"
#include "engine/base/Error.h"

namespace Quillory {

TEST(LerpFunctions, CurvesConnectTwoControlPoints) {
    const Vector3 a{0, 0, 0}, b{1, 0, 0}, c{2, 1, 0}, d{2, 2, 0};
    // Halfway, a cubic curve differs from the straight line by an eighth of the difference between its tangents.
    const Vector3 middle = (b + c) * 0.5f;
    EXPECT_EQ(LerpFunctions::Hermite2(0, a, b, c), b);
    EXPECT_EQ(LerpFunctions::Hermite2(1, a, b, c), c);
    EXPECT_EQ(LerpFunctions::Hermite2(0.5f, a, b, c), middle + ((b - a) - (c - b)) * 0.125f);
    EXPECT_EQ(LerpFunctions::Hermite3(0, a, b, c, d), b);
    EXPECT_EQ(LerpFunctions::Hermite3(1, a, b, c, d), c);
    EXPECT_EQ(LerpFunctions::Hermite3(0.5f, a, b, c, d), middle + ((c - a) * 0.5f - (d - b) * 0.5f) * 0.125f);
}

TEST(GeometryUtils, FindsClosestPointsOfLines) {
    // The lines cross at a distance of 1. On the first line, the closest point is beyond the end of the segment.
    Vector3 c0, c1;
    EXPECT_TRUE(GeometryUtils::SegmentSegmentCPA(c0, c1, {0, 0, 0}, {1, 0, 0}, {3, 1, -1}, {3, 1, 1}));
    EXPECT_EQ(c0, Vector3(3, 0, 0));
    EXPECT_EQ(c1, Vector3(3, 1, 0));
    // Parallel lines.
    EXPECT_FALSE(GeometryUtils::SegmentSegmentCPA(c0, c1, {0, 0, 0}, {1, 0, 0}, {2, 1, 0}, {3, 1, 0}));
    EXPECT_EQ(c0, Vector3(0, 0, 0));
    EXPECT_EQ(c1, Vector3(0, 1, 0));
    // The first segment has no length.
    EXPECT_FALSE(GeometryUtils::SegmentSegmentCPA(c0, c1, {5, 0, 0}, {5, 0, 0}, {2, 1, 0}, {3, 1, 0}));
    EXPECT_EQ(c0, Vector3(5, 0, 0));
    EXPECT_EQ(c1, Vector3(2, 1, 0)) << "should return the start of the other segment";
}

TEST(StringToColorArray, ReadsSixAndEightDigits) {
    using Colors = StringToColorArray;
    EXPECT_EQ(Colors::HexToColor32("FF8000"), (Color32{255, 128, 0, 255}));
    EXPECT_EQ(Colors::HexToColor32("ff800080"), (Color32{255, 128, 0, 128}));
    EXPECT_EQ(Colors::HexToColor32("FFF"), (Color32{0, 0, 15, 255}));
    EXPECT_THAT(Colors::ParseStringToColorArray("FF0000|00FF00"),
                ::testing::ElementsAre(Color32{255, 0, 0, 255}, Color32{0, 255, 0, 255}));
    for (const char* broken : {"", "FF0000|", "00FF800080", "-1", "red"}) {
        EXPECT_THROW(Colors::ParseStringToColorArray(broken), Error) << broken;
    }
}

}  // namespace Quillory
