#include <numeric>
#include <random>

#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/testing/PhysicsStage.h"

namespace Quillory {

/// Compares queries with results from a numeric search in double precision.
class ProbeTest : public PhysicsStage {
protected:
    using Point = std::array<double, 3>;

    float Random(float from, float to) { return std::uniform_real_distribution(from, to)(random); }
    Vector3 Random(float size) { return {Random(-size, size), Random(-size, size), Random(-size, size)}; }

    /// Returns the argument for which a function has its minimum. The function must have only one minimum.
    static double FindMinimum(double from, double to, auto&& height) {
        for (int i = 0; i < 45; ++i) {
            const double middle = (from + to) / 2;
            (height(middle + 1e-7) < height(middle - 1e-7) ? from : to) = middle;
        }
        return from;
    }

    /// Converts a direction to the local space of a rotated box.
    static Point ToLocalSpace(const Quaternion& turn, const Point& v) {
        const double x = -turn.x, y = -turn.y, z = -turn.z, w = turn.w, s = 2 / (x * x + y * y + z * z + w * w);
        const Point t{y * v[2] - z * v[1], z * v[0] - x * v[2], x * v[1] - y * v[0]};
        return {v[0] + s * (w * t[0] + y * t[2] - z * t[1]), v[1] + s * (w * t[1] + z * t[0] - x * t[2]),
                v[2] + s * (w * t[2] + x * t[1] - y * t[0])};
    }
    static Point Of(const Vector3& v) { return {v.x, v.y, v.z}; }

    std::mt19937 random{11};
    RaycastHit hits[4];
};

class ExactProbeTest : public ProbeTest {
protected:
    struct Box {
        Vector3 size, position;
        Quaternion turn;
    };
    /// A capsule that moves in a direction. `from` is its centre, `axis` half of its length.
    struct Probe {
        Vector3 from, direction, axis;
        float radius;

        bool TouchesAt(double distance) const {
            const Vector3 centre = from + direction * distance;
            return Physics::CheckCapsule(centre - axis, centre + axis, radius, {});
        }
    };

    /// The exact result, calculated in the local space of the box.
    class ExactCast {
    public:
        ExactCast(const Box& box, const Probe& probe)
            : mStart(ToLocalSpace(box.turn, {1.0 * probe.from.x - box.position.x, 1.0 * probe.from.y - box.position.y,
                                             1.0 * probe.from.z - box.position.z})),
              mAhead(ToLocalSpace(box.turn, Of(probe.direction))),
              mAxis(ToLocalSpace(box.turn, Of(probe.axis))),
              mHalf(Of(box.size / 2)),
              mRadius(probe.radius),
              mDeepest(FindMinimum(0, 30, [this](double movement) { return GapAfter(movement); })) {}

        /// Returns the distance between the probe and the box after the given movement. Negative if they overlap.
        double GapAfter(double movement) const {
            const auto gapAt = [&](double partOfAxis) {
                double squared = 0, inside = -1e9;
                for (int k = 0; k < 3; ++k) {
                    const double out = std::abs(mStart[k] + mAhead[k] * movement + mAxis[k] * partOfAxis) - mHalf[k];
                    squared += out > 0 ? out * out : 0;
                    inside = std::max(inside, out);
                }
                return (inside < 0 ? inside : std::sqrt(squared)) - mRadius;
            };
            return gapAt(FindMinimum(-1, 1, gapAt));
        }
        double SmallestGap() const { return GapAfter(mDeepest); }
        /// Returns the first movement after which the gap has fallen to this value.
        double MovementUntil(double gap) const {
            double before = 0, after = mDeepest;
            for (int k = 0; k < 40; ++k) {
                const double middle = (before + after) / 2;
                (GapAfter(middle) > gap ? before : after) = middle;
            }
            return before;
        }

    private:
        Point mStart, mAhead, mAxis, mHalf;
        double mRadius;
        /// Movement after which the gap is smallest.
        double mDeepest;
    };

    static Collider& AddSolid(const Box& box) {
        BoxCollider& solid = AddBox({}, box.size);
        solid.GetTransform().SetPositionAndRotation(box.position, box.turn);
        return solid;
    }
    /// Adds a mesh in the shape of the box.
    static Collider& AddMesh(const Box& box) {
        BoxCollider& solid = AddBox({}, box.size);
        std::vector<uint32_t> indices(36);
        std::iota(indices.begin(), indices.end(), 0);
        auto& mesh = solid.Object().AddComponent<MeshCollider>();
        mesh.SetMesh(solid.Surface(), indices);
        solid.SetEnabled(false);
        mesh.GetTransform().SetPositionAndRotation(box.position, box.turn);
        return mesh;
    }

    /// Returns a long box. Some are also wide, and half of them are rotated.
    Box RandomBox(int round) {
        const Vector3 size{round % 5 == 0 ? 500 : Random(1, 500), Random(0.2f, 3),
                           round % 7 == 0 ? Random(1, 500) : Random(0.2f, 3)};
        const Vector3 position = Random(100);
        return {size, position, round % 4 < 2 ? Quaternion() : Quaternion::Euler(Random(180))};
    }
    /// Returns a probe above or below the box that moves roughly towards it. Some are spheres, and some are rays.
    Probe RandomProbe(int round, const Box& box) {
        const Vector3 aim = box.position + box.turn * Scale(Random(0.5f), box.size);
        const float side = round % 11 < 5 ? 1 : -1;
        const Vector3 from = aim + box.turn * Vector3{Random(-5, 5), Random(5, 8) * side, Random(-5, 5)};
        const Vector3 direction = (aim + Random(1.5f) - from).Normalized();
        const Vector3 axis = round % 3 ? Random(0.6f) : Vector3();
        return {from, direction, axis, round % 9 == 0 ? 0 : Random(0.05f, 0.6f)};
    }

    static void ExpectAccurateHit(const ExactCast& exact, const Probe& probe, float distance) {
        // If the probe only grazes the box, rounding errors shift the contact by more than a millimetre, so allow a
        // larger tolerance.
        const double contact = exact.MovementUntil(0);
        const bool isSteep = exact.GapAfter(contact - 0.01) > 0.001;
        ASSERT_NEAR(exact.GapAfter(distance), 0, 0.0002);
        ASSERT_NEAR(distance, contact, isSteep ? 0.001 : 0.05);
        if (probe.radius == 0) return;
        ASSERT_FALSE(probe.TouchesAt(exact.MovementUntil(0.0005)));
        ASSERT_TRUE(probe.TouchesAt(exact.MovementUntil(-0.0005)));
    }
};

TEST_F(ExactProbeTest, CastsAndOverlapsAreAccurateToOneMillimetreOnLongShapes) {
    int hitCount = 0, missCount = 0;
    for (int round = 0; round < 3000 && !HasFatalFailure(); ++round) {
        SCOPED_TRACE(round);
        const Box box = RandomBox(round);
        Collider& collider = round % 2 == 0 ? AddSolid(box) : AddMesh(box);
        const Probe probe = RandomProbe(round, box);
        const auto& [from, direction, axis, radius] = probe;
        const int count = Physics::CapsuleCastNonAlloc(from - axis, from + axis, radius, direction, hits, 30, {});

        const ExactCast exact(box, probe);
        if (exact.SmallestGap() > 0.001) {
            ++missCount;
            ASSERT_EQ(count, 0);
        } else if (exact.SmallestGap() < -0.001) {
            ++hitCount;
            ASSERT_EQ(count, 1);
            ExpectAccurateHit(exact, probe, hits[0].distance);
        }
        collider.Object().DestroyImmediate();
    }
    EXPECT_GT(hitCount, 1500);
    EXPECT_GT(missCount, 200);
}

TEST_F(ProbeTest, GroundProbeFindsLongBeamEverywhere) {
    // A beam 200 m long, with its top at y = 0. Far from its centre, rounding errors are largest.
    AddBox({0, -0.5f, 0}, {200, 1, 1});
    for (int i = 0; i < 2000; ++i) {
        const Vector3 from{Random(-99, 99), 0.2f, Random(-0.5f, 0.5f)};
        ASSERT_EQ(Physics::SphereCastNonAlloc(from, 0.1f, Vector3::Down(), hits, 0.4f, {}), 1);
        ASSERT_LT(Distance(hits[0].point, {from.x, 0, from.z}), 0.0001f);
    }

    // A capsule that stands inside a long, thin wall, at any place. `foot` is the centre of its lower end.
    AddBox({0, 0.5f, 0}, {200, 1, 0.3f});
    const Vector3 foot{6.073f, 0.3f, -0.123f};
    EXPECT_TRUE(Physics::CheckCapsule(foot, foot + Vector3{0, 0.48f, 0}, 0.1f, {}));
}

TEST_F(ProbeTest, CapsuleOnFloorSlidesFreelyUpToWall) {
    // Two floors at y = 0: a box around the origin, and triangles around z = 300.
    AddBox({0, -0.5f, 0}, {500, 1, 200});
    AddGrid({0, 0, 300}, {.cellsPerSide = 20, .cellWidth = 2});
    // The capsule stands exactly on the floor, so its lowest sphere has its centre at this height.
    constexpr float kRadius = 0.25f;
    for (int i = 0; i < 2000; ++i) {
        const float floorZ = i % 2 == 0 ? 0 : 300;
        const Vector3 foot{Random(-15, 15), kRadius, Random(-15, 15) + floorZ};
        const Vector3 direction{Random(-1, 1), 0, Random(-1, 1)};
        const auto cast = [&](const Vector3& along) {
            return Physics::CapsuleCastNonAlloc(foot, foot + Vector3::Up(), kRadius, along, hits, 4, {});
        };
        ASSERT_EQ(cast(direction), 0) << i;
        ASSERT_EQ(cast(direction + Vector3{0, -0.01f, 0}), 1) << "moves slightly downwards, in round " << i;
    }
    AddBox({3, 0, 0}, {1, 0.01f, 9});
    EXPECT_EQ(Physics::SphereCastNonAlloc({0, kRadius, 0}, kRadius, {1, 0, 0}, hits, 4, {}), 1)
        << "a sill 5 mm high should stop the sphere";
}

TEST_F(ProbeTest, SweepStartingInsideMeshReportsIt) {
    AddGrid({}, {.cellsPerSide = 2, .cellWidth = 2});
    for (const float height : {0.0f, 0.5f}) {
        const Vector3 top{0.3f, -0.05f, 0.4f}, bottom = top - Vector3{0, height, 0};
        ASSERT_EQ(Physics::CapsuleCastNonAlloc(bottom, top, 0.25f, Vector3::Down(), hits, 1, {}), 1);
        EXPECT_EQ(hits[0].distance, 0);
        EXPECT_EQ(hits[0].point, Vector3());
    }
}

TEST_F(ProbeTest, RayLeavingSurfaceMissesIt) {
    for (const bool isMesh : {false, true}) {
        Collider* form = isMesh ? static_cast<Collider*>(&AddGrid({}, {.cellsPerSide = 20, .cellWidth = 2}))
                                : &AddBox({}, {40, 1, 40});
        form->GetTransform().SetPositionAndRotation({30, 1, 20}, Quaternion::Euler(20, 50, 10));
        for (int i = 0; i < 300; ++i) {
            const Vector3 from = Vector3{30, 9, 20} + Random(3);
            ASSERT_TRUE(Physics::Linecast(from, from - Vector3{0, 20, 0} + Random(3), {}, &hits[0]));
            // A line that ends 1 cm before the surface misses it, and so does a ray that starts on it and points away.
            ASSERT_FALSE(Physics::Linecast(from, hits[0].point + hits[0].normal * 0.01f, {}));
            ASSERT_FALSE(Physics::Raycast(hits[0].point, hits[0].normal + Random(0.5f), 10, {}));
        }
        form->Object().DestroyImmediate();
    }
}

}  // namespace Quillory
