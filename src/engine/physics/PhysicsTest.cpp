#include "engine/physics/Physics.h"

#include <random>

#include "engine/jobs/NativeArray.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsScene.h"
#include "engine/physics/testing/PhysicsStage.h"
#include "engine/scene/Layers.h"
#include "engine/testing/Allocations.h"

namespace Quillory {

class PhysicsTest : public PhysicsStage {
protected:
    /// A square floor of two triangles that face up.
    static MeshCollider& AddFloor(const Vector3& position, float half) {
        auto& floor = Add<MeshCollider>(position);
        floor.SetMesh({{-half, 0, -half}, {-half, 0, half}, {half, 0, half}, {half, 0, -half}}, {0, 1, 2, 0, 2, 3});
        return floor;
    }

    /// Creates a box of 1 x 1 x 1 m at the origin, below `parent`.
    static BoxCollider& AddBoxBelow(SceneObject& parent) {
        BoxCollider& box = AddBox({0, 0, 0}, {1, 1, 1});
        box.GetTransform().SetParent(&parent.GetTransform());
        return box;
    }

    static constexpr float kNoGround = -1;

    /// Drops a sphere (or casts a ray, if `radius` is 0) from y = 3. Returns the height at which it hits the ground;
    /// `kNoGround` if it hits nothing.
    static float GroundHeight(float x, float z, float radius = 0, QueryFilter filter = {}) {
        RaycastHit hit;
        if (Physics::SphereCastNonAlloc({x, 3, z}, radius, {0, -1, 0}, {&hit, 1}, 100, filter) == 0) return kNoGround;
        return hit.point.y;
    }

    RaycastHit hits[10];
    const QueryFilter all;
};

class PhysicsRoomTest : public PhysicsTest {
protected:
    /// A floor at y = 0, a wall at x = 4.5 with its top at y = 2, a ceiling at y = 3, and a ramp at x = -10.
    PhysicsRoomTest() {
        AddBox({0, -0.5f, 0}, {200, 1, 200});
        AddBox({5, 1, 0}, {1, 2, 10});
        AddBox({0, 3.5f, 0}, {4, 1, 4});
        AddBox({-10, 0, 0}, {4, 1, 4}).GetTransform().SetRotation(Quaternion::Euler(0, 0, 30));
    }

    struct Surface {
        Vector3 point, normal;
    };
    /// Casts a sphere (or a ray, if `radius` is 0), and expects it to hit this surface first.
    void ExpectHit(float radius, const Vector3& from, const Vector3& direction, const Surface& expected) {
        constexpr float kMaxDistance = 200;
        ASSERT_GT(Physics::SphereCastNonAlloc(from, radius, direction, hits, kMaxDistance, all), 0);
        EXPECT_LT(Distance(hits[0].point, expected.point), 0.001f) << hits[0].point.x << " " << hits[0].point.y;
        EXPECT_LT(Distance(hits[0].normal, expected.normal), 0.01f);
        const Vector3 centre = from + direction.Normalized() * hits[0].distance;
        EXPECT_NEAR(Distance(centre, hits[0].point), radius, 0.001f);
    }

    const Vector3 left = Vector3::Left(), up = Vector3::Up(), down = Vector3::Down();
};

TEST_F(PhysicsRoomTest, RaysHitWallFloorAndRamp) {
    const float cos30 = std::sqrt(3.0f) / 2, sin30 = 0.5f;
    ExpectHit(0, {0, 1, 0}, {7, 0, 0}, {.point = {4.5f, 1, 0}, .normal = left});
    ExpectHit(0, {90, 1, -90}, {-1, -1, 1}, {.point = {89, 0, -89}, .normal = up});
    ExpectHit(0, {-10, 5, 0}, down, {.point = {-10, 0.5f / cos30, 0}, .normal = {-sin30, cos30, 0}});
}

TEST_F(PhysicsRoomTest, SpheresHitWallCeilingAndFloor) {
    constexpr float kRadius = 0.1f;
    ExpectHit(kRadius, {0, 1, 0}, {0.01f, 0, 0}, {.point = {4.5f, 1, 0}, .normal = left});
    ExpectHit(kRadius, {1, 1, 1}, {0, 3, 0}, {.point = {1, 3, 1}, .normal = down});
    ExpectHit(kRadius, {1, 1, 1}, {0, -3, 0}, {.point = {1, 0, 1}, .normal = up});
}

TEST_F(PhysicsRoomTest, FallingSphereTouchesEdgeOrRampWithItsSide) {
    constexpr float kRadius = 0.1f;
    // The upper edge of the wall is 0.04 m to the right of the sphere's centre.
    ExpectHit(kRadius, {4.46f, 3, 0}, down, {.point = {4.5f, 2, 0}, .normal = {-0.4f, std::sqrt(0.84f), 0}});
    // The sphere touches the ramp `kRadius * sin30` to the right of its centre, where the ramp is higher.
    const float cos30 = std::sqrt(3.0f) / 2, sin30 = 0.5f;
    const Vector3 onRamp{-10 + kRadius * sin30, (0.5f + kRadius * sin30 * sin30) / cos30, 0};
    ExpectHit(kRadius, {-10, 5, 0}, down, {.point = onRamp, .normal = {-sin30, cos30, 0}});
}

TEST_F(PhysicsRoomTest, CapsuleAboveGroundFitsBelowCeiling) {
    const Vector3 low{0, 0.3f, 0}, high{0, 0.78f, 0};
    EXPECT_EQ(Physics::CapsuleCastNonAlloc(low, high, 0.1f, /*direction=*/{1, 0, 0}, hits, 10, all), 1);
    EXPECT_NEAR(hits[0].distance, 4.5f - 0.1f, 0.0001f) << "should hit the wall";
    EXPECT_EQ(Physics::CapsuleCastNonAlloc(low, high, 0.1f, /*direction=*/{0, 0, 1}, hits, 10, all), 0);
}

class RandomCastTest : public PhysicsTest {
protected:
    /// A capsule that is cast in a direction. Without a radius, it is a ray. Without an axis, it is a sphere.
    struct Probe {
        Vector3 from, direction;
        /// Half of the capsule's length.
        Vector3 axis;
        float radius = 0;

        bool TouchesAt(float distance) const {
            const Vector3 centre = from + direction * distance;
            return Physics::CheckCapsule(centre - axis, centre + axis, radius, {});
        }
    };

    float RandomBetween(float from, float to) { return std::uniform_real_distribution(from, to)(random); }
    Vector3 RandomVector(float size) {
        return {RandomBetween(-size, size), RandomBetween(-size, size), RandomBetween(-size, size)};
    }
    /// Gives the collider a random position, rotation and size. It may be mirrored.
    void Place(Collider& form) {
        form.GetTransform().SetLocalScale({RandomBetween(0.3f, 3), RandomBetween(0.3f, 3), RandomBetween(-3, 3)});
        form.GetTransform().SetPositionAndRotation(RandomVector(1), Quaternion::Euler(RandomVector(180)));
    }
    /// Casts the probe. Until the reported distance, it must not touch the collider. Shortly after it, it must. Returns
    /// whether it has hit the collider.
    bool CastEndsWhereItTouches(const Probe& probe) {
        constexpr float kMaxDistance = 20;
        const auto& [from, direction, axis, radius] = probe;
        const bool hit =
            Physics::CapsuleCastNonAlloc(from - axis, from + axis, radius, direction, hits, kMaxDistance, all) > 0;
        if (hit) {
            const bool isRay = radius == 0;
            EXPECT_TRUE(isRay || probe.TouchesAt(hits[0].distance + 0.01f));
            EXPECT_LT(Dot(hits[0].normal, direction), 0.001f);
        }
        const float freeDistance = hit ? hits[0].distance - 0.001f : kMaxDistance;
        for (float distance = 0; distance < freeDistance; distance += 0.1f) {
            EXPECT_FALSE(probe.TouchesAt(distance)) << "at " << distance;
        }
        return hit;
    }

    std::mt19937 random{7};
};

TEST_F(RandomCastTest, CastEndsWhereProbeTouches) {
    auto& tetrahedron = Add<MeshCollider>({});
    tetrahedron.SetMesh({{-1, 0, -1}, {1, 0, -1}, {0, 0, 1}, {0, 1.5f, 0}}, {0, 1, 2, 0, 3, 1, 1, 3, 2, 2, 3, 0});
    Collider* const forms[] = {&Add<BoxCollider>({}), &Add<SphereCollider>({}), &Add<CapsuleCollider>({}),
                               &tetrahedron};
    for (Collider* form : forms) form->Object().SetActive(false);
    int hitCount = 0;
    for (int round = 0; round < 333 && !HasFailure(); ++round) {
        for (Collider* form : forms) {
            SCOPED_TRACE(Format("round {0}", round));
            form->Object().SetActive(true);
            Place(*form);
            const Vector3 from = RandomVector(1).Normalized() * 8, direction = (RandomVector(2) - from).Normalized();
            const float radius = RandomBetween(0.05f, 0.6f);
            const Probe ray{from, direction},
                sphere{.from = from, .direction = direction, .axis = {}, .radius = radius};
            const Probe capsule{.from = from, .direction = direction, .axis = RandomVector(0.5f), .radius = radius};
            for (const Probe& probe : {ray, sphere, capsule}) hitCount += CastEndsWhereItTouches(probe);
            form->Object().SetActive(false);
        }
    }
    EXPECT_GT(hitCount, 1000);
}

TEST_F(PhysicsTest, CastReportsColliderThatItStartsInside) {
    BoxCollider& box = AddBox({}, {2, 2, 2});
    AddBox({0, 0, 5}, {2, 2, 2});
    // The sphere starts 5 cm deep in the front of the first box, which is at z = 1.
    for (const Vector3& direction : {Vector3{0, 0, 1}, Vector3{0, 0, -1}, Vector3{0, 1, 0}}) {
        ASSERT_GE(Physics::SphereCastNonAlloc({0, 0, 1.05f}, 0.1f, direction, hits, 1, all), 1);
        EXPECT_EQ(hits[0].distance, 0);
        EXPECT_EQ(hits[0].point, Vector3()) << "should be zero, because the sphere doesn't arrive from outside";
        EXPECT_EQ(hits[0].collider, &box);
    }
    // A sphere that only touches the box doesn't start inside it. Unlike spheres, rays ignore a collider if they start
    // inside it.
    EXPECT_EQ(Physics::SphereCastNonAlloc({0, 0, 1.1f}, 0.1f, {0, 1, 0}, hits, 1, all), 0);
    EXPECT_EQ(Physics::RaycastNonAlloc({0, 0, 0}, {0, 0, 1}, hits, 10, all), 1);
    EXPECT_EQ(hits[0].distance, 4) << "should hit the second box, which begins at z = 4";
}

TEST_F(PhysicsTest, QueriesSeeMovedScaledAndResizedBox) {
    SceneObject& parent = SceneObject::Create("parent");
    BoxCollider& box = AddBoxBelow(parent);
    EXPECT_EQ(GroundHeight(0, 0), 0.5f) << "the top of the box, which is 1 m high";

    parent.GetTransform().SetPosition({10, 1, 0});
    EXPECT_EQ(GroundHeight(0, 0), kNoGround);
    EXPECT_EQ(GroundHeight(10, 0), 1.5f);
    box.GetTransform().SetLocalScale({4, 2, 1});
    EXPECT_EQ(GroundHeight(11.9f, 0), 1 + 2 * 0.5f) << "twice as high, and 4 m wide";
    box.SetBox({}, {1, 1.5f, 1});
    EXPECT_EQ(GroundHeight(11.9f, 0), 1 + 2 * 0.75f);
}

TEST_F(PhysicsTest, FilterSelectsLayersAndIgnoresObjectWithChildren) {
    SceneObject& parent = SceneObject::Create("parent");
    SceneObject& box = AddBoxBelow(parent).Object();
    const QueryFilter decorations{Layers::Mask({"Decorate"})};
    EXPECT_EQ(GroundHeight(0, 0, /*radius=*/0, decorations), kNoGround);
    box.SetLayer(Layers::NameToLayer("Decorate"));
    EXPECT_EQ(GroundHeight(0, 0, /*radius=*/0, decorations), 0.5f);
    EXPECT_EQ(GroundHeight(0, 0, /*radius=*/0, {.ignore = &parent}), kNoGround);
}

TEST_F(PhysicsTest, QueriesFindTriggersButNoInactiveOrDestroyedObjects) {
    SceneObject& parent = SceneObject::Create("parent");
    BoxCollider& box = AddBoxBelow(parent);
    box.SetTrigger(true);
    EXPECT_EQ(GroundHeight(0, 0), 0.5f);
    parent.SetActive(false);
    EXPECT_EQ(GroundHeight(0, 0), kNoGround);
    parent.SetActive(true);
    EXPECT_EQ(GroundHeight(0, 0), 0.5f);
    parent.DestroyImmediate();
    EXPECT_EQ(GroundHeight(0, 0), kNoGround);
}

TEST_F(PhysicsTest, FullBufferContainsNearestHits) {
    // Boxes at these distances, in no particular order.
    for (const int z : {7, 3, 30, 12, 1, 25, 4, 18, 9, 15, 2, 20, 5, 11, 6}) {
        AddBox({0, 0, static_cast<float>(z)}, {1, 1, 0.5f}, "Player_Collision");
    }
    constexpr float kRadius = 0.1f, kHalfBox = 0.25f;
    EXPECT_EQ(Physics::SphereCastNonAlloc({}, kRadius, {0, 0, 1}, hits, 100, all), int(std::size(hits)));
    const int nearest[] = {1, 2, 3, 4, 5, 6, 7, 9, 11, 12};
    for (int i = 0; i < 10; ++i) EXPECT_NEAR(hits[i].distance, nearest[i] - kHalfBox - kRadius, 0.0001f);

    Ref<Collider> found[3];
    EXPECT_EQ(Physics::OverlapSphereNonAlloc({0, 0, 0.5f}, 10, found, all), 3);
    for (int i = 0; i < 3; ++i) EXPECT_EQ(found[i]->GetTransform().Position().z, i + 1);
}

TEST_F(PhysicsTest, OverlapsIncludeTouchingColliders) {
    AddBox({}, {2, 2, 2});
    AddFloor({0, 0, 10}, 1);
    for (const auto& [height, touches] : {std::pair{1.1f, true}, {1.1005f, false}, {0, true}}) {
        EXPECT_EQ(Physics::CheckCapsule({0, height, 0}, {0, height + 0.48f, 0}, 0.1f, all), touches) << height;
    }
    EXPECT_TRUE(Physics::CheckCapsule({0, -0.2f, 10}, {0, 0.3f, 10}, 0.1f, all))
        << "should find the triangles inside the capsule";
    EXPECT_FALSE(Physics::CheckCapsule({0, 0.2f, 10}, {0, 0.7f, 10}, 0.1f, all));
}

TEST_F(PhysicsTest, DeepestContactOfSphereIsWithinBand) {
    AddBox({1, 0, 0}, {1, 4, 4});
    AddBox({-0.7f, -0.6f, 0}, {1, 0.8f, 4});
    // Triggers must be ignored.
    AddBox({0, 0, 0.4f}, {4, 4, 0.1f}).SetTrigger(true);
    // The sphere is at the origin. The wall at x = 0.5 touches it at the height of its centre, and the edge of the
    // lower box, at (-0.2, -0.2), is deeper inside. `band` is the maximum distance in height between a contact and the
    // sphere's centre, so a band of 0.1 m excludes this edge.
    constexpr float kRadius = 0.6f;
    const Vector3 edge{-0.2f, -0.2f, 0};
    const auto low = Physics::DeepestContact({}, kRadius, /*band=*/0.3f, all);
    const auto level = Physics::DeepestContact({}, kRadius, /*band=*/0.1f, all);
    ASSERT_TRUE(low && level);
    EXPECT_LT(Distance(low->point, edge), 0.001f);
    EXPECT_NEAR(low->distance, edge.Length() - kRadius, 0.001f);
    EXPECT_LT(Distance(level->normal, {-1, 0, 0}), 0.001f);
    EXPECT_NEAR(level->distance, 0.5f - kRadius, 0.001f);
    EXPECT_FALSE(Physics::DeepestContact({}, 0.45f, /*band=*/0.1f, all)) << "a smaller sphere doesn't reach the wall";
}

TEST_F(PhysicsTest, TrianglesAreHitFromOutsideOnly) {
    MeshCollider& floor = AddFloor({0, 1, 0}, 50);
    for (const float radius : {0.0f, 0.1f}) {
        EXPECT_FLOAT_EQ(GroundHeight(0.3f, 0.3f, radius), 1);
        EXPECT_EQ(Physics::SphereCastNonAlloc({0, 0, 0}, radius, {0, 1, 0}, hits, 10, all), 0);
        // A mirrored floor still faces up.
        floor.GetTransform().SetLocalScale({-1, 1, 1});
        EXPECT_FLOAT_EQ(GroundHeight(0.3f, 0.3f, radius), 1);
    }
}

TEST_F(PhysicsTest, IgnoresInvalidMeshes) {
    MeshCollider& floor = AddFloor({}, 10);
    const Vector3 b{0, 0, 9}, c{9, 0, 0};
    floor.SetMesh({{0, 0, 0}, b, c}, {0, 1, 3});
    EXPECT_EQ(GroundHeight(0.1f, 0.1f, /*radius=*/0.1f), kNoGround);
    EXPECT_EQ(TakeErrors().size(), 1u) << "there is no vertex 3";
    floor.SetMesh({{std::nanf(""), 0, 0}, b, c}, {0, 1, 2});
    EXPECT_EQ(GroundHeight(0.1f, 0.1f, /*radius=*/0.1f), kNoGround);
    EXPECT_EQ(TakeErrors().size(), 1u) << "the first vertex is invalid";
}

TEST_F(PhysicsTest, InvalidSizeBecomesSmallestPossibleOne) {
    AddBox({}, {1, 1, std::nanf("")});
    EXPECT_EQ(GroundHeight(0, 0), 0.5f);
}

TEST_F(PhysicsTest, IgnoresShapesThatAreTooFarAway) {
    BoxCollider& box = AddBox({}, {1, 1, 1});
    for (const float far : {INFINITY, 1e20f}) {
        box.SetBox({0, far, 0}, {1, 1, 1});
        Add<SphereCollider>({}).SetSphere({0, far, 0}, far);
        EXPECT_EQ(GroundHeight(0, 0), kNoGround);
        EXPECT_EQ(TakeErrors().size(), 2u) << "both should be reported";
    }
    box.SetBox({}, {1, 1, 1});
    EXPECT_EQ(GroundHeight(0, 0), 0.5f);
}

TEST_F(PhysicsTest, BoundsAreValidWhileColliderIsDisabled) {
    // A new capsule is 2 m high, with a radius of 0.5 m. Its cross-section stays a circle, so the larger of the two
    // scales across its axis applies to the radius.
    auto& capsule = Add<CapsuleCollider>({1, 2, 3});
    capsule.GetTransform().SetLocalScale({1, 1, 2});
    for (const auto& [axis, extents] : {std::pair{0, Vector3{1, 1, 1}}, {1, {1, 1, 1}}, {2, {0.5f, 0.5f, 2}}}) {
        capsule.SetAxis(axis);
        EXPECT_EQ(capsule.GetBounds().extents, extents) << "axis " << axis;
    }
    EXPECT_NEAR(GroundHeight(1, 4.4f), 2.5f, 0.0001f) << "the capsule should lie along the z axis";
    BoxCollider& box = AddBox({5, 0, 0}, {2, 4, 6});
    box.SetEnabled(false);
    box.GetTransform().SetRotation(Quaternion::Euler(0, 90, 0));
    EXPECT_EQ(box.GetBounds().Max(), (Vector3{8, 2, 1}));
}

class SharedMeshTest : public PhysicsTest {
protected:
    /// Two colliders at x = 0 and x = 5 with the same mesh, a sphere with a radius of 0.5 m.
    SharedMeshTest() {
        first.SetSharedMesh(mesh);
        second.SetSharedMesh(mesh);
    }
    /// `GetBounds` needs the collider's shape. If the shape doesn't exist yet, this creates it, which allocates memory.
    static bool NeedsNewShape(MeshCollider& collider) {
        return AllocationsOf([&] { collider.GetBounds(); }) > 0;
    }

    const std::shared_ptr<Mesh> mesh = std::make_shared<Mesh>(Mesh::BuiltIn("Builtin/Sphere")->Data());
    MeshCollider &first = Add<MeshCollider>({}), &second = Add<MeshCollider>({5, 0, 0});
};

TEST_F(SharedMeshTest, CollidersShareShape) {
    EXPECT_TRUE(NeedsNewShape(first));
    EXPECT_FALSE(NeedsNewShape(second)) << "should use the shape of the first collider";
    EXPECT_NEAR(GroundHeight(5, 0), 0.5f, 0.01f);
}

TEST_F(SharedMeshTest, ChangedMeshMustBeSetAgain) {
    EXPECT_NEAR(GroundHeight(0, 0), 0.5f, 0.01f);
    mesh->Edit([](MeshData& data) {
        for (Vector3& vertex : data.vertices) vertex.y *= 2;
    });
    second.SetSharedMesh(mesh);
    EXPECT_NEAR(GroundHeight(5, 0), 1, 0.01f);
    EXPECT_NEAR(GroundHeight(0, 0), 0.5f, 0.01f) << "the first collider should keep its old shape";
}

TEST_F(SharedMeshTest, ColliderKeepsShapeWhileDisabled) {
    EXPECT_TRUE(NeedsNewShape(first));
    // Without this change, the disabled collider could take its shape from the second one.
    mesh->Edit([](MeshData& data) {
        for (Vector3& vertex : data.vertices) vertex.y *= 2;
    });
    second.SetSharedMesh(mesh);
    first.SetEnabled(false);
    EXPECT_EQ(GroundHeight(0, 0), kNoGround);
    first.SetEnabled(true);
    EXPECT_FALSE(NeedsNewShape(first));
    EXPECT_NEAR(GroundHeight(0, 0), 0.5f, 0.01f);
}

TEST_F(PhysicsTest, InvalidQueriesHitNothing) {
    AddBox({0, 0, 5}, {2, 2, 2});
    const float notANumber = std::nanf("");
    EXPECT_EQ(Physics::RaycastNonAlloc({}, {0, 0, 0}, hits, 10, all), 0) << "no direction";
    EXPECT_EQ(Physics::RaycastNonAlloc({}, {0, 0, 1}, hits, 0, all), 0) << "no length";
    EXPECT_EQ(Physics::RaycastNonAlloc({}, {0, 0, 1}, hits, notANumber, all), 0) << "invalid length";
    EXPECT_EQ(Physics::RaycastNonAlloc({notANumber, 0, 0}, {0, 0, 1}, hits, 10, all), 0) << "invalid start";
    EXPECT_EQ(Physics::RaycastNonAlloc({}, {0, 0, 1}, {}, 10, all), 0) << "no buffer";
    EXPECT_FALSE(Physics::CheckCapsule({0, notANumber, 0}, {0, 1, 0}, 1, all));
}

TEST_F(PhysicsTest, CastsMayHaveInfiniteLength) {
    AddBox({0, 0, 5}, {2, 2, 2});
    AddFloor({0, -5, 0}, 10);
    const float infinite = std::numeric_limits<float>::infinity();
    for (const float radius : {0.0f, 0.5f}) {
        EXPECT_EQ(Physics::SphereCastNonAlloc({}, radius, {0, 0, 1}, hits, infinite, all), 1) << "the box in front";
        EXPECT_EQ(Physics::SphereCastNonAlloc({}, radius, {0, -1, 0}, hits, infinite, all), 1) << "the floor below";
    }
}

TEST_F(PhysicsTest, PhysicsSceneIsSeparateFromMainWorld) {
    SceneObject& apart = SceneObject::Create("apart");
    BoxCollider& box = AddBox({}, {1, 1, 1});
    const auto& scene = apart.AddComponent<PhysicsScene>();
    const auto isBoxInMainWorld = [&] { return GroundHeight(0, 0) > 0; };
    const auto isBoxInScene = [&] { return scene.RaycastNonAlloc({0, 3, 0}, {0, -1, 0}, hits, 10, all) > 0; };
    EXPECT_TRUE(isBoxInMainWorld());
    EXPECT_FALSE(isBoxInScene());
    // The scene contains all objects below its own.
    box.GetTransform().SetParent(&apart.GetTransform());
    EXPECT_FALSE(isBoxInMainWorld());
    EXPECT_TRUE(isBoxInScene());
    SceneObject::DestroyImmediate(*apart.GetComponent<PhysicsScene>());
    EXPECT_TRUE(isBoxInMainWorld()) << "should return to the main world";
}

TEST_F(PhysicsTest, BatchCompletesWithNextFrame) {
    AddBox({}, {10, 1, 10});
    const Collider& actor = Add<CapsuleCollider>({0, 1.5f, 0}, "Player_Collision");
    // The top of the box is at y = 0.5, one metre below the start of each cast. The last one is next to the box.
    NativeArray<CastCommand> commands(3);
    commands[0] = {.origin = {0, 1.5f, 0}, .direction = Vector3::Down(), .length = 200, .radius = 0.1f};
    commands[1] = {.origin = {3, 1.5f, 0}, .direction = Vector3::Down(), .length = 200, .radius = 0};
    commands[2] = {.origin = {30, 1.5f, 0}, .direction = Vector3::Down(), .length = 200, .radius = 0.1f};
    NativeArray<RaycastHit> results(3);
    const JobHandle job = Physics::CastBatch(commands, results);
    EXPECT_FALSE(job.IsCompleted());
    RunFrames(1);
    EXPECT_TRUE(job.IsCompleted());
    EXPECT_NE(results[0].collider, &actor)
        << "unlike single casts, those of a batch should ignore colliders that they start inside";
    EXPECT_NEAR(results[0].distance, 1 - 0.1f, 0.0001f);
    EXPECT_NEAR(results[1].distance, 1, 0.0001f);
    EXPECT_FALSE(results[2].collider);
    results[0].Object()->DestroyImmediate();
    EXPECT_EQ(results[1].Object(), nullptr);
}

}  // namespace Quillory
