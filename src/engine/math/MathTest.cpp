#include <gtest/gtest.h>

#include "engine/math/Curve.h"
#include "engine/math/Frustum.h"
#include "engine/math/Random.h"

namespace Quillory {

TEST(CurveTest, FollowsTangentsAndStaysConstantBeyondEnds) {
    // Keys of x^3 - x, which a cubic curve reproduces exactly. Each has a time, a value, and the tangents on both
    // sides.
    Curve curve{{2, 6, 11, 11}, {-1, 0, 2, 2}, {0.5f, -0.375f, -0.25f, -0.25f}};
    for (float x = -1; x <= 2; x += 0.125f) EXPECT_NEAR(curve.Evaluate(x), x * x * x - x, 1e-5f);
    EXPECT_EQ(curve.AddKey(2, 9), -1) << "there is already a key at this time";
    EXPECT_EQ(curve.Evaluate(50), 6);
    EXPECT_EQ(curve.Evaluate(NAN), 0);

    // The slopes between the added keys are 4 and 0.5. The key in the middle gets their mean.
    curve.Clear();
    for (const Vector2 key : {Vector2{0, 0}, {3, 5}, {1, 4}}) curve.AddKey(key.x, key.y);
    EXPECT_EQ(curve.Keys()[0].outTangent, 4);
    EXPECT_EQ(curve.Keys()[1].inTangent, (4 + 0.5f) / 2);
}

TEST(NumbersTest, AnglesTakeShortWayWithoutWrapping) {
    EXPECT_EQ(LerpAngle(350, 20, 0.5f), 365);
    EXPECT_EQ(LerpAngle(-720, 350, 2), -730);
}

TEST(NumbersTest, SmoothDampArrivesWithoutOvershootAtAnyFrameLength) {
    for (const float length : {0.001f, 1.0f / 30, 2.0f}) {
        float value = 0, velocity = 200;
        for (float time = 0; time < 4; time += length) {
            value = SmoothDamp(value, 10, velocity, 0.3f, length);
            ASSERT_LE(value, 10);
        }
        EXPECT_NEAR(value, 10, 0.01f);
    }
}

TEST(Matrix4x4Test, AgreesWithQuaternionsAndItsInverse) {
    RandomSequence random;
    for (int round = 0; round < 50; ++round) {
        const Quaternion turn = Quaternion::Euler(random.InsideUnitSphere() * 200);
        const Vector3 move = random.InsideUnitSphere() * 9, scale{2, -0.5f, 3}, point = random.OnUnitSphere();
        const Matrix4x4 matrix = Matrix4x4::TRS(move, turn, scale);
        const Vector3 moved = move + turn * Scale(scale, point);
        EXPECT_LT(Distance(matrix.MultiplyPoint(point), moved), 1e-5f);
        EXPECT_LT(Distance(matrix.Inverse().MultiplyPoint(moved), point), 1e-5f);
        EXPECT_TRUE((Bounds{{}, Abs(point) * 1.001f}.Transformed(matrix).Contains(moved)));
    }
    EXPECT_EQ(Matrix4x4::TRS({}, {}, {1, 0, 1}).Inverse(), Matrix4x4::Zero());
}

TEST(BoundsTest, IntersectsRays) {
    const Bounds box = Bounds::MinMax({1, 0, 0}, {3, 2, 2});
    EXPECT_EQ(box.IntersectRay({{-1, 0, 1}, {5, 0, 0}}), 2) << "a ray along a face must hit";
    EXPECT_EQ(box.IntersectRay({{2, 1, 1}, {0, 1, 0}}), 0);
    EXPECT_FALSE(box.IntersectRay({{4, 1, 1}, {1, 0, 0}}));
    EXPECT_FALSE(box.IntersectRay({{0, 1.5f, 1}, {1, 1, 0}}));
}

TEST(RandomSequenceTest, SpreadsPointsEvenly) {
    RandomSequence random;
    int disc = 0, ball = 0, cap = 0;
    for (int i = 0; i < 8000; ++i) {
        disc += random.InsideUnitCircle().Length() < 0.5f;
        ball += random.InsideUnitSphere().Length() < 0.5f;
        cap += random.OnUnitSphere().x > 0.5f;
    }
    // Half the radius contains a quarter of a disc's area, and an eighth of a ball's volume. A quarter of a sphere's
    // surface is beyond x = 0.5.
    EXPECT_NEAR(disc, 2000, 150);
    EXPECT_NEAR(ball, 1000, 120);
    EXPECT_NEAR(cap, 2000, 150);
}

}  // namespace Quillory
