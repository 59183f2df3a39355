#include <gtest/gtest.h>

#include "battle/pve/orbs/CollectableItemJobs.h"
#include "battle/pve/orbs/SplineJobHelpers.h"

namespace Quillory {

using namespace SplineJobHelpers;

TEST(SplineJobHelpersTest, CurveIsSmoothAndHasStraightEnds) {
    // Each segment is a Bézier curve with the points p0 (a knot), p1, p2 (the control points) and p3 (the next knot).
    // At its ends, its second derivative is proportional to p0 - 2 * p1 + p2 and p1 - 2 * p2 + p3.
    const std::vector<Vector3> knots = {{0, 0, 0}, {1, 3, 0}, {4, 1, 2}, {5, 5, -1}, {9, 0, 0}};
    constexpr size_t kSegments = 4, kLast = kSegments - 1;
    std::array<Vector3, kSegments> p1, p2;
    ComputeSmoothControlPoints(knots, p1, p2);
    const auto tangent = [&](size_t i, float t) { return BezierTangent3(t, knots[i], p1[i], p2[i], knots[i + 1]); };
    const auto curvatureAtStart = [&](size_t i) { return knots[i] - p1[i] * 2 + p2[i]; };
    const auto curvatureAtEnd = [&](size_t i) { return p1[i] - p2[i] * 2 + knots[i + 1]; };
    for (size_t i = 0; i < kLast; ++i) {
        EXPECT_LT(Distance(tangent(i, 1), tangent(i + 1, 0)), 1e-3f) << i;
        EXPECT_LT(Distance(curvatureAtEnd(i), curvatureAtStart(i + 1)), 1e-3f) << i;
    }
    EXPECT_LT(curvatureAtStart(0).Length() + curvatureAtEnd(kLast).Length(), 1e-3f) << "the ends should be straight";
}

TEST(SplineJobHelpersTest, TangentIsDerivativeOfCurve) {
    const auto curve = [](float t) { return Bezier1(t, 1, 5, -2, 4); };
    EXPECT_NEAR(BezierTangent1(0.3f, 1, 5, -2, 4), (curve(0.31f) - curve(0.29f)) / 0.02f, 0.01f);
    EXPECT_EQ(curve(NAN), 4) << "should be treated as the end";
}

/// The path on which an item flies to the player.
class ItemPathTest : public ::testing::Test {
protected:
    const Vector3 player{-2, 0, 2};
    ItemJobData item{.position = {6, 0, 2}};

    ItemPathTest() {
        ItemInitMotionPathJob{{.midWayLerp = 0.25f, .midWayHeight = 2, .targetHeight = 1}, player}.Execute(item);
    }
};

TEST_F(ItemPathTest, PathIsSmooth) {
    EXPECT_EQ(item.wayPoints[1], Vector3(4, 0.25f + 2, 2)) << "a quarter of the way, raised by 2 m";
    std::array<Vector3, 2> control1, control2;
    ComputeSmoothControlPoints(item.wayPoints, control1, control2);
    EXPECT_EQ(item.control1, control1);
    EXPECT_EQ(item.control2, control2);
}

TEST_F(ItemPathTest, ItemArrivesAfterTwoThirdsOfMotionTime) {
    const MoveOnPathJob job{/*motionTime=*/3, /*target=*/player + Vector3::Up()};
    item.elapsedTime = 1;
    job.Execute(item);
    EXPECT_EQ(item.position, item.wayPoints[1]);
    EXPECT_FALSE(item.hit);
    item.elapsedTime = 2;
    job.Execute(item);
    EXPECT_EQ(item.position, item.wayPoints[2]);
    EXPECT_TRUE(item.hit);
}

}  // namespace Quillory
