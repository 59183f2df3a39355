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

TEST_F(ProbeTest, CastsAndOverlapsAreAccurateToOneMillimetreOnLongShapes) {
    int met = 0, missed = 0;
    for (int i = 0; i < 3000; ++i) {
        const Vector3 size{i % 5 == 0 ? 500 : Random(1, 500), Random(0.2f, 3),
                           i % 7 == 0 ? Random(1, 500) : Random(0.2f, 3)};
        const Vector3 position = Random(100);
        const Quaternion turn = i % 4 < 2 ? Quaternion() : Quaternion::Euler(Random(180));
        Collider* form = &AddBox({}, size);
        // Replace every second box by a mesh of the same shape.
        if (i % 2) {
            std::vector<uint32_t> indices(36);
            std::iota(indices.begin(), indices.end(), 0);
            auto& mesh = form->Object().AddComponent<MeshCollider>();
            mesh.SetMesh(form->Surface(), indices);
            std::exchange(form, &mesh)->SetEnabled(false);
        }
        form->GetTransform().SetPositionAndRotation(position, turn);

        const Vector3 aim = position + turn * Scale(Random(0.5f), size);
        const Vector3 from = aim + turn * Vector3{Random(-5, 5), Random(5, 8) * (i % 11 < 5 ? 1 : -1), Random(-5, 5)};
        const Vector3 direction = (aim + Random(1.5f) - from).Normalized(), axis = i % 3 ? Random(0.6f) : Vector3();
        const float radius = i % 9 == 0 ? 0 : Random(0.05f, 0.6f);
        const Point start =
            ToLocalSpace(turn, {1.0 * from.x - position.x, 1.0 * from.y - position.y, 1.0 * from.z - position.z});
        const Point ahead = ToLocalSpace(turn, Of(direction)), along = ToLocalSpace(turn, Of(axis)),
                    half = Of(size / 2);
        // Returns the distance between the probe and the box after the given movement. Negative if they overlap.
        const auto room = [&](double travelled) {
            const auto at = [&](double part) {
                double squared = 0, inside = -1e9;
                for (int k = 0; k < 3; ++k) {
                    const double out = std::abs(start[k] + ahead[k] * travelled + along[k] * part) - half[k];
                    squared += out > 0 ? out * out : 0;
                    inside = std::max(inside, out);
                }
                return (inside < 0 ? inside : std::sqrt(squared)) - radius;
            };
            return at(FindMinimum(-1, 1, at));
        };
        const double deepest = FindMinimum(0, 30, room);
        const int count = Physics::CapsuleCastNonAlloc(from - axis, from + axis, radius, direction, hits, 30, {});
        if (room(deepest) > 0.001) {
            ++missed;
            ASSERT_EQ(count, 0) << "case " << i;
        } else if (room(deepest) < -0.001) {
            ++met;
            ASSERT_EQ(count, 1) << "case " << i;
            // Returns the movement after which the distance has fallen to `level`. Searches before the deepest point.
            const auto reached = [&](double level) {
                double before = 0, after = deepest;
                for (int k = 0; k < 40; ++k) {
                    const double middle = (before + after) / 2;
                    (room(middle) > level ? before : after) = middle;
                }
                return before;
            };
            // If the probe only grazes the box, rounding errors shift the contact by more than a millimetre, so allow a
            // larger tolerance.
            const bool steep = room(reached(0) - 0.01) > 0.001;
            ASSERT_NEAR(room(hits[0].distance), 0, 0.0002) << "case " << i;
            ASSERT_NEAR(hits[0].distance, reached(0), steep ? 0.001 : 0.05) << "case " << i;
            for (const double level : {0.0005, -0.0005}) {
                const Vector3 centre = from + direction * reached(level);
                if (radius == 0) continue;
                ASSERT_EQ(Physics::CheckCapsule(centre - axis, centre + axis, radius, {}), level < 0) << "case " << i;
            }
        }
        form->Object().DestroyImmediate();
    }
    EXPECT_GT(met, 1500);
    EXPECT_GT(missed, 200);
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
