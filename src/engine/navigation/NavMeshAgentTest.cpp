#include "engine/navigation/NavMeshAgent.h"

#include <random>

#include "engine/content/ObjectTemplate.h"
#include "engine/navigation/Navigation.h"
#include "engine/navigation/NavigationBake.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/physics/testing/PhysicsStage.h"
#include "engine/testing/Mutations.h"

namespace Quillory {

class NavMeshAgentTest : public PhysicsStage {
protected:
    static NavigationBake& Settings() { return Add<NavigationBake>({}); }
    static NavMeshAgent& AddAgent(const Vector3& position) { return Add<NavMeshAgent>(position, "Player_Collision"); }
    /// Creates a floor of 60 by 60 m with a wall of 12 by 4 m in the centre.
    static void AddFloorWithWall() {
        AddGrid({}, {.cellsPerSide = 30, .cellWidth = 2});
        AddBox({0, 1.5f, 0}, {12, 3, 4});
    }
    /// Creates a platform 2 m high, whose ramp begins behind the wall.
    static void AddPlatformWithRamp() {
        AddBox({0, 1, 20}, {6, 2, 6});
        const Quaternion slope = Quaternion::Euler(-20, 0, 0);
        AddBox(Vector3{0, 2, 17} + slope * Vector3{0, -0.5f, -4}, {3, 1, 8}).GetTransform().SetRotation(slope);
    }
    /// Creates and bakes an even floor of 80 by 80 m.
    static NavigationBake& BakeEvenFloor() {
        AddBox({0, -0.5f, 0}, {80, 1, 80});
        NavigationBake& bake = Settings();
        EXPECT_TRUE(bake.Bake());
        return bake;
    }
    /// Creates two floors of 10 by 10 m at different heights, with a gap of 3 m between them. A link connects them: it
    /// leads from (-2, 0, 3) on the first one to (2, 1, 3) on the second.
    static NavigationLink& AddIslands() {
        AddBox({-6.5f, -0.5f, 0}, {10, 1, 10});
        AddBox({6.5f, 0.5f, 0}, {10, 1, 10});
        auto& link = Add<NavigationLink>({0, 0, 3});
        link.start = {-2, 0, 0};
        link.end = {2, 1, 0};
        return link;
    }
};

TEST_F(NavMeshAgentTest, SolidsAreNotWalkable) {
    AddFloorWithWall();
    Add<CapsuleCollider>({-20, 1, 0}).SetRadius(1);
    ASSERT_TRUE(Settings().Bake());
    EXPECT_FALSE(Navigation::SamplePosition({0, 0, 0}, 2)) << "the inside of the wall should not be walkable";
    EXPECT_FALSE(Navigation::SamplePosition({-20, 0, 0}, 1)) << "nor should that of the capsule";
}

TEST_F(NavMeshAgentTest, TriggersExcludedLayersAndBodiesDontBlockPaths) {
    AddGrid({}, {.cellsPerSide = 30, .cellWidth = 2});
    // Each of these boxes is wider than the floor, so there would be no way past it.
    AddBox({0, 1, -5}, {70, 2, 1}).SetTrigger(true);
    AddBox({0, 1, -6}, {70, 2, 1}, "Weapon");
    AddBox({0, 1, -7}, {70, 2, 1}).Object().AddComponent<Rigidbody>().SetKinematic(true);
    ASSERT_TRUE(Settings().Bake());
    NavPath path;
    ASSERT_TRUE(Navigation::CalculatePath({0, 0, -10}, {0, 0, 10}, {}, path));
    EXPECT_EQ(path.status, NavPathStatus::Complete);
}

TEST_F(NavMeshAgentTest, WalksRoundWallAndUpRampWithFeetOnGround) {
    AddFloorWithWall();
    AddPlatformWithRamp();
    ASSERT_TRUE(Settings().Bake());
    NavMeshAgent& agent = AddAgent({1, 0, -10});
    ASSERT_TRUE(agent.SetDestination({0, 2.5f, 20}));
    EXPECT_TRUE(agent.PathPending());
    RunFrames(1, kStep);
    // About 9 m to the end of the wall, 5 m past it, 10 m to the ramp, and 9 m up to the middle of the platform.
    const float length = agent.RemainingDistance();
    EXPECT_NEAR(length, 33.5f, 1.5f);

    // Follow the agent to its destination.
    int frames = 0;
    for (; agent.HasPath() && frames < 300; ++frames) {
        RunFrames(1, kStep);
        const Vector3 at = agent.GetTransform().Position();
        ASSERT_TRUE(std::abs(at.x) > 6.1f || std::abs(at.z) > 2.1f) << "must keep clear of the wall";
        // The agent's feet must be on the ground: exactly until it has passed the wall, then roughly, because the
        // navigation mesh only approximates the ramp.
        RaycastHit ground;
        ASSERT_TRUE(Physics::Raycast(at + Vector3::Up(), Vector3::Down(), 2, {}, &ground));
        const bool hasPassedWall = at.z >= 2;
        ASSERT_NEAR(ground.distance, 1, hasPassedWall ? 0.25f : 0.01f) << at.z;
    }
    EXPECT_NEAR(frames * kStep * agent.speed, length, 1) << "must walk at full speed all the way";
    EXPECT_LT(Distance(agent.GetTransform().Position(), {0, 2, 20}), 0.02f);
}

class NavMeshHillsTest : public NavMeshAgentTest {
protected:
    static float HeightOfHill(const Vector3& at) { return 3 * std::sin(at.x / 9) * std::cos(at.z / 13); }
    float RandomWithin(float size) { return std::uniform_real_distribution(-size, size)(random); }
    Vector3 RandomPointOnGround() {
        Vector3 point{RandomWithin(58), 0, RandomWithin(58)};
        point.y = HeightOfHill(point);
        return point;
    }

    static void AddHills() {
        MeshCollider& ground = AddGrid({}, {.cellsPerSide = 60, .cellWidth = 2});
        // `Surface` returns three corners for each triangle, so they have the indices 0, 1, 2 and so on.
        NavMeshData hills{ground.Surface(), {}, {}, {}};
        for (Vector3& corner : hills.vertices) {
            corner.y = HeightOfHill(corner);
            hills.indices.push_back(hills.indices.size());
        }
        ground.SetMesh(hills.vertices, hills.indices);
    }
    /// Adds 9 by 9 houses, about 12 m apart and rotated at random.
    void AddHouses() {
        for (int i = 0; i < 81; ++i) {
            const Vector3 place{i % 9 * 12 - 48 + RandomWithin(2), 0, i / 9 * 12 - 48 + RandomWithin(2)};
            AddBox(place, {4, 16, 2}, "Decorate").GetTransform().SetRotation(Quaternion::Euler(0, RandomWithin(90), 0));
        }
    }

    std::mt19937 random{9};
};

TEST_F(NavMeshHillsTest, PathBetweenAnyTwoPointsFollowsGroundAndAvoidsHouses) {
    AddHills();
    AddHouses();
    ASSERT_TRUE(Settings().Bake());
    NavPath path;
    for (int i = 0; i < 300; ++i) {
        const Vector3 from = RandomPointOnGround(), to = RandomPointOnGround();
        ASSERT_TRUE(Navigation::CalculatePath(from, to, {}, path)) << i;
        ASSERT_EQ(path.status, NavPathStatus::Complete) << i;
        float length = 0;
        for (size_t k = 1; k < path.corners.size(); ++k) {
            ASSERT_NEAR(path.corners[k].y, HeightOfHill(path.corners[k]), 0.35f) << i;
            ASSERT_FALSE(Physics::Linecast(path.corners[k - 1], path.corners[k], {Layers::Mask({"Decorate"})})) << i;
            length += Distance(path.corners[k - 1], path.corners[k]);
        }
        ASSERT_LT(length, Distance(from, to) * 1.2f + 5) << i << " should have no long detours";
    }
}

TEST_F(NavMeshAgentTest, FindsPathWhileStopped) {
    BakeEvenFloor();
    NavMeshAgent& agent = AddAgent({-30, 0.3f, -20});
    agent.isStopped = true;
    // 60 m along x and 45 m along z.
    agent.SetDestination({30, 0, 25});
    RunSeconds(1);
    Vector3 corners[4];
    EXPECT_EQ(agent.GetCorners(corners), 2u) << "a path over open ground should be straight";
    EXPECT_NEAR(agent.RemainingDistance(), std::hypot(60, 45), 0.01f);
}

TEST_F(NavMeshAgentTest, ContinuesFromWhereItWasPut) {
    BakeEvenFloor();
    NavMeshAgent& agent = AddAgent({-30, 0.3f, -20});
    Transform& place = agent.GetTransform();
    agent.stoppingDistance = 2;
    agent.SetDestination({30, 0, 25});

    // Without `updatePosition`, the agent stays where it is put, even in the air.
    agent.updatePosition = false;
    place.SetPosition({30, 9, 15});
    RunSeconds(1);
    EXPECT_EQ(place.Position(), (Vector3{30, 9, 15}));

    // Put the agent close to the ground, and let it walk on from there. It must stop 2 m before its destination.
    place.SetPosition({30, 1, 15});
    agent.updatePosition = true;
    RunSeconds(4);
    EXPECT_LT(Distance(place.Position(), {30, 0, 25 - agent.stoppingDistance}), 0.01f);
    EXPECT_TRUE(agent.HasPath()) << "the rest of the path is still left";
}

TEST_F(NavMeshAgentTest, LosesPathWhenWarpedOffMesh) {
    BakeEvenFloor();
    NavMeshAgent& agent = AddAgent({});
    const Vector3 outsideFloor{99, 0, 0};
    EXPECT_FALSE(agent.SetDestination(outsideFloor));
    agent.SetDestination({20, 0, 0});
    RunFrames(2, kStep);
    ASSERT_TRUE(agent.HasPath());

    EXPECT_FALSE(agent.Warp(outsideFloor));
    EXPECT_FALSE(agent.IsOnNavMesh());
    EXPECT_FALSE(agent.HasPath());
    EXPECT_FALSE(agent.SetDestination({})) << "should find no path from outside the floor";
    EXPECT_TRUE(agent.Warp({1, 1, 0}));
    EXPECT_TRUE(agent.SetDestination({20, 0, 0}));
}

TEST_F(NavMeshAgentTest, StaysInPlaceOnceMeshIsDestroyed) {
    NavigationBake& bake = BakeEvenFloor();
    NavMeshAgent& agent = AddAgent({1, 0, 0});
    EXPECT_TRUE(agent.SetDestination({20, 0, 0}));
    bake.Object().DestroyImmediate();
    RunSeconds(1);
    EXPECT_FALSE(agent.IsOnNavMesh());
    EXPECT_LT(Distance(agent.GetTransform().Position(), {1, 0, 0}), 0.001f);
}

TEST_F(NavMeshAgentTest, WaitsAtLinkUntilCallerCompletesIt) {
    AddIslands();
    ASSERT_TRUE(Settings().Bake());
    NavMeshAgent& agent = AddAgent({-8, 0, -3});
    agent.autoTraverseOffMeshLink = false;
    agent.SetDestination({8, 1, -3});
    RunSeconds(5);
    ASSERT_TRUE(agent.IsOnOffMeshLink());
    EXPECT_LT(Distance(agent.GetTransform().Position(), {-2, 0, 3}), 0.2f) << "should wait at the start of the link";

    // While the caller moves the agent over the link, a new destination must not move it.
    agent.GetTransform().SetPosition({0, 3, 3});
    agent.SetDestination({-8, 0, 0});
    RunSeconds(1);
    EXPECT_EQ(agent.GetTransform().Position(), (Vector3{0, 3, 3}));
    agent.CompleteOffMeshLink();
    EXPECT_LT(Distance(agent.GetTransform().Position(), {2, 1, 3}), 0.2f) << "should be at the end of the link";
    RunFrames(2, kStep);
    ASSERT_TRUE(agent.IsOnOffMeshLink()) << "the way back should start with the same link";
    EXPECT_LT(agent.CurrentOffMeshLink()->end.x, 0);
}

TEST_F(NavMeshAgentTest, OneWayLinkOffersNoWayBack) {
    AddIslands().bothWays = false;
    ASSERT_TRUE(Settings().Bake());
    NavPath path;
    EXPECT_TRUE(Navigation::CalculatePath({8, 1, 0}, {-8, 0, 0}, {}, path));
    EXPECT_EQ(path.status, NavPathStatus::Partial);
    // The second floor begins at x = 1.5, and an agent keeps a distance of 0.3 m from the edge.
    EXPECT_NEAR(path.corners.back().x, 1.5f + 0.3f, 0.3f) << "the path should end at the edge of the floor";
}

TEST_F(NavMeshAgentTest, LinkMustEndOnFloor) {
    AddIslands().end.y = 4;  // The floor is at 1 m.
    EXPECT_FALSE(Settings().Bake());
    EXPECT_TRUE(TakeErrors().at(0).ends_with("ends off the mesh"));
}

class MalformedNavigationTest : public NavMeshAgentTest {
protected:
    /// Creates the scene in the text, prepares it, and destroys it again. Before that, looks for a path between two
    /// points and returns its status.
    NavPathStatus StatusOfPathIn(const std::string& scene, const std::function<void(SceneObject&)>& prepare) {
        NavPath path;
        const auto parsed = ObjectTemplate::Parse(scene, "scene");
        if (!parsed) return path.status;
        SceneObject& made = parsed->Instantiate();
        prepare(made);
        RunFrames(2, kStep);
        Navigation::CalculatePath({0, 0, 1}, {1, 0, 0}, {}, path);
        made.DestroyImmediate();
        return path.status;
    }
};

TEST_F(MalformedNavigationTest, SurvivesMalformedMeshes) {
    const std::string scene = R"({"components": [{"class": "NavigationBake", "baked": {
        "vertices": [[0, 0, 0], [0, 0, 4], [4, 0, 4], [4, 0, 0]], "indices": [0, 1, 2, 0, 2, 3], "areas": [0, 3],
        "links": [{"start": [1, 0, 2], "end": [3, 0, 1]}]}}, {"class": "NavMeshAgent", "speed": 9, "baseOffset": 1}]})";
    const auto sendAgent = [](SceneObject& made) {
        if (auto* agent = made.GetComponent<NavMeshAgent>()) agent->SetDestination({3, 0, 1});
    };
    for (const std::string& malformed : MutationsOf(scene)) {
        StatusOfPathIn(malformed, sendAgent);
        TakeErrors();
    }
    EXPECT_EQ(StatusOfPathIn(scene, sendAgent), NavPathStatus::Complete) << "the valid scene should still work";
}

TEST_F(MalformedNavigationTest, SurvivesBakingMalformedScenes) {
    const std::string scene = R"({"components": [
        {"class": "NavigationBake", "agentRadius": 0.2, "agentHeight": 1, "stepHeight": 0.3, "cellSize": 0.2, "layers": ["Default"]},
        {"class": "BoxCollider", "size": [3, 1, 3]}, {"class": "NavigationArea", "area": "DynamicArea2", "size": [1, 2, 1]},
        {"class": "NavigationLink", "start": [1, 0.5, 1]}]})";
    const auto bakeMesh = [](SceneObject& made) {
        if (auto* bake = made.GetComponent<NavigationBake>()) bake->Bake();
    };
    for (const std::string& malformed : MutationsOf(scene)) {
        StatusOfPathIn(malformed, bakeMesh);
        TakeErrors();
    }
    EXPECT_EQ(StatusOfPathIn(scene, bakeMesh), NavPathStatus::Complete) << "the valid scene should still work";
}

}  // namespace Quillory
