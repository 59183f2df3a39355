#include <gtest/gtest.h>

#include "battle/pve/orbs/CollectableItemJobs.h"
#include "battle/pve/orbs/SplineJobHelpers.h"

namespace Quillory {

using namespace SplineJobHelpers;

TEST(SplineJobHelpersTest, CurveIsSmoothAndHasStraightEnds) {
    const std::vector<Vector3> knots = {{0, 0, 0}, {1, 3, 0}, {4, 1, 2}, {5, 5, -1}, {9, 0, 0}};
    std::array<Vector3, 4> a, b;
    ComputeSmoothControlPoints(knots, a, b);
    const auto tangent = [&](size_t i, float t) { return BezierTangent3(t, knots[i], a[i], b[i], knots[i + 1]); };
    const auto bend = [&](size_t i, bool atEnd) {
        return atEnd ? a[i] - b[i] * 2 + knots[i + 1] : knots[i] - a[i] * 2 + b[i];
    };
    for (size_t i = 0; i < 3; ++i) {
        EXPECT_LT(Distance(tangent(i, 1), tangent(i + 1, 0)), 1e-3f) << i;
        EXPECT_LT(Distance(bend(i, true), bend(i + 1, false)), 1e-3f) << i;
    }
    EXPECT_LT(bend(0, false).Length() + bend(3, true).Length(), 1e-3f);
    EXPECT_NEAR(BezierTangent1(0.3f, 1, 5, -2, 4), (Bezier1(0.31f, 1, 5, -2, 4) - Bezier1(0.29f, 1, 5, -2, 4)) / 0.02f,
                0.01f);
    EXPECT_EQ(Bezier1(NAN, 1, 5, -2, 4), 4);
}

TEST(SplineJobHelpersTest, ItemPathIsSmoothAndEndsAfterTwoThirdsOfMotionTime) {
    ItemJobData item{.position = {6, 0, 2}};
    ItemInitMotionPathJob{{.midWayLerp = 0.25f, .midWayHeight = 2, .targetHeight = 1}, {-2, 0, 2}}.Execute(item);
    EXPECT_EQ(item.wayPoints[1], Vector3(4, 2.25f, 2));
    std::array<Vector3, 2> a, b;
    ComputeSmoothControlPoints(item.wayPoints, a, b);
    EXPECT_EQ(item.control1, a);
    EXPECT_EQ(item.control2, b);
    for (const auto& [seconds, knot] : {std::pair{1.0f, 1}, {2.0f, 2}}) {
        item.elapsedTime = seconds;
        MoveOnPathJob{3, {-2, 1, 2}}.Execute(item);
        EXPECT_EQ(item.position, item.wayPoints[knot]);
        EXPECT_EQ(item.hit, knot == 2);
    }
}

}  // namespace Quillory
