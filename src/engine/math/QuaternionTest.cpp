/*
 * Checks the maths types against worked values with GoogleTest: rotations, vectors, random draws
 * and number casts. Rotated vectors are compared by distance, because rounding keeps them from
 * being exact. `EXPECT_EQ` on vectors and quaternions uses their own tolerant `==`. The random
 * test draws from the shared sequence of `Random`, so it checks ranges and rough frequencies
 * instead of fixed numbers.
 */
#include "engine/math/Quaternion.h"

#include <gtest/gtest.h>

#include "engine/math/Numbers.h"
#include "engine/math/Random.h"

namespace Quillory {

TEST(Quaternion, RotatesAxesByConvention) {
    EXPECT_LT(Distance(Quaternion::Euler(0, 90, 0) * Vector3::Forward(), Vector3::Right()), 1e-6f);
    EXPECT_LT(Distance(Quaternion::Euler(90, 0, 0) * Vector3::Forward(), Vector3::Down()), 1e-6f);
    EXPECT_LT(Distance(Quaternion::Euler(0, 0, 90) * Vector3::Right(), Vector3::Up()), 1e-6f);
    // Roll is applied first, then pitch, then yaw.
    const Vector3 turned = Quaternion::Euler(90, 90, 0) * Vector3::Up();
    // Pitch tips up to forward, then yaw turns that right. In the reverse order, the result would
    // be forward.
    EXPECT_LT(Distance(turned, Vector3::Right()), 1e-6f);
}

TEST(Quaternion, ReturnsAnglesItWasMadeFrom) {
    // Pitches stay within 90 degrees of level, because a steeper one has an equivalent triple
    // inside that range.
    for (const Vector3 angles : {Vector3{10, 20, 30}, {350, 200, 5}, {89, 359, 270}, {271, 1, 180}}) {
        const Vector3 back = Quaternion::Euler(angles).EulerAngles();
        EXPECT_LT(Distance(back, angles), 0.01f) << angles.x << " " << angles.y << " " << angles.z;
    }
    // Looking straight down, yaw and roll turn about the same axis, so the whole turn is expected
    // in yaw.
    const Vector3 down = Quaternion::Euler(90, 40, 0).EulerAngles();
    EXPECT_LT(Distance(down, {90, 40, 0}), 0.1f);
}

TEST(Quaternion, LooksAlongAnyDirection) {
    for (const Vector3 way : {Vector3{0, 0, 1}, {0, 0, -1}, {1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0.3f, -0.9f, 0.1f}}) {
        for (const Vector3 up : {Vector3::Up(), Vector3::Down(), Vector3::Left(), Vector3::Forward()}) {
            const Quaternion look = Quaternion::LookRotation(way, up);
            EXPECT_LT(Distance(look * Vector3::Forward(), way.Normalized()), 1e-5f);
            EXPECT_NEAR(Dot(look * Vector3::Right(), up), 0, 1e-5f);
            // When `way` is parallel to `up`, this product is about 0, so rounding may make it
            // slightly negative.
            EXPECT_GE(Dot(look * Vector3::Up(), up), -1e-5f);
        }
    }
    EXPECT_EQ(Quaternion::LookRotation({}), Quaternion{});
}

TEST(Quaternion, SlerpTakesShortWay) {
    // The short way from 350 to 20 is 30 degrees through 0, so its middle is 5; the long way would
    // give 185.
    const Quaternion half = Slerp(Quaternion::Euler(0, 350, 0), Quaternion::Euler(0, 20, 0), 0.5f);
    EXPECT_LT(Angle(half, Quaternion::Euler(0, 5, 0)), 0.01f);
}

TEST(Vector, VectorsNearerThanHundredthOfMillimetreAreEqual) {
    const Vector3 place{100, -5, 0};
    // The offset goes into z, which is 0. Near 100, floats are about 7.6e-6 apart and would round
    // it.
    EXPECT_EQ(place, place + Vector3(0, 0, 0.9e-5f));
    EXPECT_NE(place, place + Vector3(0, 0, 1.1e-5f));
    EXPECT_EQ(Vector3(0, 0.9e-5f, 0).Normalized().Length(), 0);
    EXPECT_EQ(Vector3(0, 1.1e-5f, 0).Normalized().y, 1);
    EXPECT_NE(Quaternion::Euler(0, 0.2f, 0), Quaternion());
    EXPECT_EQ(Quaternion::Euler(0, 0.1f, 0), Quaternion());
}

TEST(Vector, MeasuresAnglesAndMoves) {
    EXPECT_FLOAT_EQ(Angle(Vector3(0, 0, 5), {-2, 0, 0}), 90);
    EXPECT_FLOAT_EQ(Angle(Vector3(1, 1, 0), {-3, -3, 0}), 180);
    EXPECT_EQ(Angle(Vector3(), {1, 0, 0}), 0);
    EXPECT_EQ(MoveTowards({1, 0, 0}, {5, 0, 0}, 3), Vector3(4, 0, 0));
    EXPECT_EQ(MoveTowards({4, 0, 0}, {5, 0, 0}, 3), Vector3(5, 0, 0));
    EXPECT_EQ(ProjectOnPlane({1, 2, 3}, {0, 4, 0}), Vector3(1, 0, 3));
    // A zero normal projects to zero, so nothing is subtracted.
    EXPECT_EQ(ProjectOnPlane({1, 2, 3}, {}), Vector3(1, 2, 3));
}

TEST(Random, IntegersStayBelowUpperLimit) {
    std::array<int, 3> drawn{};
    // `at` throws if a draw falls outside 5 to 7.
    for (int i = 0; i < 300; ++i) ++drawn.at(Random::Range(5, 8) - 5);
    EXPECT_GT(*std::ranges::min_element(drawn), 50);
    EXPECT_EQ(Random::Range(5, 5), 5);
    const float part = Random::Range(-1.5f, -1.0f);
    EXPECT_TRUE(part >= -1.5f && part <= -1) << part;
}

TEST(Numbers, CastsSaturateAndHalvesGoToEven) {
    EXPECT_EQ(ToInt(1e20), INT32_MAX);
    EXPECT_EQ(ToInt(-INFINITY), INT32_MIN);
    EXPECT_EQ(ToInt(std::nan("")), 0);
    EXPECT_EQ(ToLong(9.3e18), INT64_MAX);
    EXPECT_EQ(ToInt(-1.9), -1);
    EXPECT_EQ(RoundToInt(2.5), 2);
    EXPECT_EQ(RoundToInt(3.5), 4);
}

}  // namespace Quillory
