#include "battle/GameLayers.h"
#include "battle/effects/EffectCtrl.h"
#include "core/managers/SimpleMgrContainer.h"
#include "core/tasks/SchedularManager.h"
#include "devtools/testtools/GridBase.h"
#include "devtools/testtools/PickHelper.h"
#include "devtools/testtools/PuppetTester.h"
#include "engine/input/Touches.h"
#include "engine/physics/Physics.h"
#include "engine/ragdoll/testing/MakeRagdoll.h"
#include "engine/render/Camera.h"
#include "engine/render/DebugDraw.h"
#include "engine/render/MeshRenderer.h"
#include "engine/testing/GameTest.h"
#include "engine/time/Time.h"
#include "engine/ui/testing/UIDriver.h"

namespace Quillory {

class TestToolsTest : public GameTest {
protected:
    static SceneObject& Make(const std::string& json) { return ObjectTemplate::Parse(json, "test")->Instantiate(); }
    /// Presses a mouse button at a point of the scene, and releases it after the given number of frames.
    void Click(const Vector3& point, MouseButton button = MouseButton::Left, int frames = 1) {
        const Vector3 pixel = camera.WorldToScreenPoint(point);
        Mouse::MoveTo({pixel.x, pixel.y});
        Mouse::Press(button);
        RunFrames(frames);
        Mouse::Release(button);
        RunFrames(1);
    }

    Camera& camera = *Make(R"({"tag": "MainCamera", "position": [4.5, 15, 4.5], "rotation": [90, 0, 0], "Camera": {}})")
                          .GetComponent<Camera>();
    UIDriver ui{[this] { RunFrames(1); }};
};

TEST_F(TestToolsTest, PickHelperReportsAllKindsOfClicks) {
    auto& managers = SceneObject::Create("Managers").AddComponent<SimpleMgrContainer>();
    managers.RegisterManager<SchedularManager>("global");
    managers.Init();
    Make(R"({"BoxCollider": {}})");
    std::vector<std::string> heard;
    const auto note = [&](const char* what) -> TestTools::PickData::Callback {
        return {this, [&heard, what](const Vector3&, SceneObject&) { heard.emplace_back(what); }};
    };
    auto helper = std::make_unique<TestTools::PickHelper>();
    for (const MouseButton button : {MouseButton::Left, MouseButton::Right}) {
        TestTools::PickData& callbacks = helper->Of(button);
        callbacks.onPickDown = note("press");
        callbacks.onPickUp = note("release");
        callbacks.onPick = note("click");
        callbacks.onDoublePick = note("double click");
        callbacks.onLongPick = note("long press");
    }
    helper->onMouseWheel = {this, [&](float turn) { heard.push_back(Format("wheel {0}", turn)); }};
    helper->SetActive(true);

    // Click the box three times, then next to it, then press the other button for more than a second.
    for (int i = 0; i < 3; ++i) Click({});
    Click({5, 0, 5});
    Click({}, MouseButton::Right, 31);
    EXPECT_THAT(std::exchange(heard, {}),
                ::testing::ElementsAre("press", "release", "click",                  // first click
                                       "press", "release", "click", "double click",  // second click
                                       "press", "release", "click",                  // third click
                                       "press", "release", "long press"));

    // After this second call, everything is reported twice, except for `TwoFingerStep`.
    helper->SetActive(true);
    Mouse::Scroll(2);
    RunFrames(1);

    // Two fingers, 10 pixels apart, move to a distance of 40 pixels.
    Touches::Press(1, {0, 0});
    Touches::Press(2, {10, 0});
    for (int frame = 0; frame < 3; ++frame) {
        if (frame == 1) Touches::Move(2, {40, 0});
        if (frame == 2) Touches::Release(2);
        RunFrames(1);
        helper->TwoFingerStep();
    }
    Touches::Release(1);
    RunFrames(2);

    // A callback may destroy the helper. It then reports nothing more, not even a click.
    helper->Of(MouseButton::Left).onPickUp = {this, [&](const Vector3&, SceneObject&) { helper.reset(); }};
    Click({});
    Click({});
    EXPECT_THAT(heard, ::testing::ElementsAre("wheel 2", "wheel 2", "wheel 30", "press", "press"));
}

TEST_F(TestToolsTest, GridFindsGapInWall) {
    using namespace AStarFind;
    AssetPaths::Put("Tile",
                    std::const_pointer_cast<ObjectTemplate>(ObjectTemplate::Parse(
                        R"({"NodeBind": {}, "BoxCollider": {"size": [1, 0.1, 1]}, "MeshRenderer": {}})", "Tile")));
    GridBase& grid =
        *Make(R"({"GridBase": {"gridFloorPrefab": "Tile"}, "PathfindMaster": {}})").GetComponent<GridBase>();
    RunFrames(2);
    const auto renderers = grid.Object().GetComponentsInChildren<MeshRenderer>();
    for (MeshRenderer* tile : renderers) tile->SetMaterial(std::make_shared<Material>("Quillory/Lit"));
    const auto paint = [&](const char* brush, const std::vector<Vector3>& tiles) {
        ASSERT_TRUE(ui.TapControl(brush));
        for (const Vector3& tile : tiles) Click(tile);
    };
    // Searches a path between two corners of the grid, around a wall. Returns the tiles of the path, which become
    // green.
    const auto greenAfterSearch = [&](const std::vector<Vector3>& wall) {
        EXPECT_TRUE(ui.TapControl("ReSet"));
        // The three brushes are the end, the start and obstacles.
        paint("结束点", {{9, 0, 0}});
        paint("起始点", {{0, 0, 9}});
        paint("阻碍", wall);
        EXPECT_TRUE(ui.TapControl("StartPathFind"));
        std::vector<std::string> green;
        for (const MeshRenderer* tile : renderers) {
            if (tile->SharedMaterial()->GetColor("_BaseColor") == Color{0, 1, 0})
                green.push_back(tile->Object().Name());
        }
        return green;
    };
    std::vector<Vector3> straight, diagonal;
    for (float i = 0; i < 10; ++i) {
        straight.push_back({5, 0, i});
        diagonal.push_back({i, 0, i});
    }
    EXPECT_THAT(greenAfterSearch(straight), ::testing::IsEmpty());
    EXPECT_THAT(greenAfterSearch(diagonal), ::testing::IsEmpty());

    // Without the last part of the wall, there is a gap at "5 9".
    straight.pop_back();
    EXPECT_THAT(greenAfterSearch(straight), ::testing::IsSupersetOf({"5 9", "9 0"}));
    EXPECT_EQ(grid.end->gCost - grid.startNode->gCost, 9 + 9) << "the path should lead 9 tiles along each axis";
}

TEST_F(TestToolsTest, PuppetIsHitDiesAndRespawns) {
    Physics::SetAutoSimulation(true);
    Ragdoll& ragdoll = MakeRagdoll();
    SceneObject& figure = ragdoll.GetTransform().Parent()->Object();
    auto& tool = figure.AddComponent<TestTools::PuppetTest>();
    tool.ragdollAnimator = &ragdoll;
    tool.animator = &ragdoll.TargetRoot()->Object().AddComponent<Animator>();
    tool.puppet = figure.GetComponentInChildren<PuppetBehaviour>();
    tool.playerDummy = &camera.GetTransform();
    tool.boneRigibodies = &figure.AddComponent<PuppetBoneFinder>();
    for (const Muscle& muscle : ragdoll.Muscles()) tool.boneRigibodies->rigidbodies.push_back(muscle.body);

    // At first, the figure walks forwards, one metre per second.
    RunFrames(50, 0.02f);
    const float walked = figure.GetTransform().Position().z;
    EXPECT_NEAR(walked, 1, 0.1f);

    // A hit pushes it back.
    tool.HitRagdollDirect();
    RunFrames(10, 0.02f);
    EXPECT_NEAR(figure.GetTransform().Position().z, walked - 0.5f, 0.05f);

    // Clicking one of its bones hits it, too. It recovers after a while.
    TakeWarnings();
    Click(ragdoll.Muscles()[0].body->Position() + Vector3{0, 0.1f, 0});
    EXPECT_THAT(TakeWarnings(), ::testing::ElementsAre(::testing::StartsWith("Hit ")));
    RunFrames(20, 0.02f);
    EXPECT_TRUE(tool.eState == RagdollState::None && ragdoll.Mode() == RagdollMode::Disabled);

    // Once it has died and sunk into the ground, it is hidden until it respawns.
    tool.ActiveRagdollDeath();
    RunFrames(90, 0.02f);
    EXPECT_FALSE(figure.ActiveSelf());
    tool.RespawnRagdoll();
    EXPECT_TRUE(figure.ActiveSelf() && ragdoll.IsAlive());

    // It falls, and the forces that keep it upright fade out.
    tool.ActiveFall();
    tool.StartCoroutine(tool.FadeOutPinWeight());
    tool.StartCoroutine(tool.FadeOutMuscleWeight());
    tool.StartCoroutine(tool.OnRagdollFinish(0.3f));
    RunFrames(20, 0.02f);
    EXPECT_EQ(std::tuple(ragdoll.pinWeight, ragdoll.muscleWeight, ragdoll.Mode()),
              std::tuple(0, 0.3f, RagdollMode::Disabled));

    // Without bones, a hit is an error, and the figure never recovers.
    tool.boneRigibodies->rigidbodies.clear();
    tool.HitRagdollDirect();
    RunFrames(40, 0.02f);
    EXPECT_EQ(TakeErrors().size(), 1u);
    EXPECT_EQ(tool.eState, RagdollState::BeAttack);
}

TEST_F(TestToolsTest, EffectsFlyToTargetsOrArePlaced) {
    AssetPaths::Put("Fx", std::const_pointer_cast<ObjectTemplate>(
                              ObjectTemplate::Parse(R"({"name": "Fx", "EffectCtrl": {}})", "Fx")));
    const Transform& scene =
        Make(
            R"({"children": [{"name": "Goal", "position": [0, 0, 10]}, {"name": "Floor", "position": [0, -2.5, 10], "BoxCollider": {}},
        {"name": "Flies", "BulletTest": {"GfxBulletPrefab": "Fx", "Target": "Goal", "Speed": 12}},
        {"name": "Lies", "BulletTest": {"GfxBulletPrefab": "Fx", "StaticPlacePoint": "Goal", "bStaticPlace": true}},
        {"name": "Flash", "BulletTest_GFX": {"_BulletPrefab": "Fx", "_GunFirePrefab": "Fx", "_Target": "Goal"}},
        {"name": "Emits", "CustomEmitterTest": {"_BulletPrefab": "Fx"}},
        {"name": "Ball", "TestEnergyBallMotionFX": {"GfxPrefab_BallEntity": "Fx", "targetEntity": "Goal", "ballDummyEntity": "Ball"}}]})")
            .GetTransform();
    RunFrames(1);
    // The tools move themselves, together with their effects. The first time, "Lies" is placed 0.1 m above the floor,
    // whose surface is at -2. It only looks for the floor once, so the second time, it stays at its original position.
    for (const float placed : {-2 + 0.1f, 0.0f}) {
        for (const Transform* tool : scene.Children()) tool->Object().SendMessage("PlayGfx");
        scene.Find("Ball")->Object().SendMessage("PlayMotionGFX");
        RunFrames(35);
        // "Flies" moves 0.4 m per frame, and stops half a metre or less before its target at 10.
        EXPECT_NEAR(scene.Find("Flies")->Position().z, 9.6f, 0.01f);
        EXPECT_GT(scene.Find("Flash")->Position().z, 9.5f);
        EXPECT_NEAR(scene.Find("Lies")->Position().y, placed, 0.01f);
        const auto effects = SceneObject::FindObjectsOfType<EffectCtrl>();
        ASSERT_EQ(effects.size(), 6u)
            << "each of the five tools should have an effect, and \"Flash\" also a muzzle flash";
        EXPECT_TRUE(std::ranges::all_of(effects, &EffectCtrl::IsStarted));
        // The ball, whose effect is the last one, flies to a point one metre above the target.
        EXPECT_LT(Distance(effects.back()->GetTransform().Position(), {0, 1, 10}), 0.6f);
    }
}

TEST_F(TestToolsTest, SmallToolsRunWithoutLauncher) {
    Physics::SetAutoSimulation(true);
    InitConstants();
    const Transform& scene =
        Make(R"({"PerfTest": {}, "TestNetworkCompressionMono": {}, "MeshAnimatorTest": {"animatorRoot": "Foe"},
        "ServerRayVisualizer": {"ShootPos": [50, 1, 0], "ShootDir": [1, 0, 0]},
        "CreateCameraAnimationCurve": {"mainCamera": "Eye", "CorssHair": "Foe/Cross", "player": "Foe", "isPlaying": true,
            "eulerAngle": [-80, 0, 0], "cameraAnimationInfo": {"fieldOfView": [[0, 30], [1, 30]]}},
        "children": [{"name": "Foe", "position": [0, 0, -1], "children": [{"name": "Cross"}]}, {"name": "Eye", "Camera": {}},
        {"name": "Body", "SphereCollider": {}, "PhysicsSimTest": {"attacker": "Foe"}}]})")
            .GetTransform();
    RunFrames(3);

    // `MeshAnimatorTest` and `TestNetworkCompressionMono` are started with messages.
    EXPECT_TRUE(scene.Object().SendMessage("PlayAnimation_Run1") && scene.Object().SendMessage("Test1"));

    // `ServerRayVisualizer` draws rays that hit nothing in blue.
    ASSERT_EQ(DebugDraw::Lines().size(), 1u);
    EXPECT_EQ(DebugDraw::Lines()[0].color, (Color{0, 0, 1}));

    // `CreateCameraAnimationCurve` limits the pitch to -45 degrees, and keeps the camera 0.1 m above the player's feet.
    const Transform& eye = *scene.Find("Eye");
    EXPECT_NEAR(eye.EulerAngles().x, 360 - 45, 0.01f);
    EXPECT_NEAR(eye.Position().y, 0.1f, 0.001f);
    EXPECT_EQ(eye.Object().GetComponent<Camera>()->fieldOfView, 30);

    // `PhysicsSimTest` throws the body up at 10 m/s and 65 degrees. It is at its highest point after 0.92 seconds.
    SceneObject& body = scene.Find("Body")->Object();
    body.SendMessage("InitPhysicsSim");
    RunFrames(46, 0.02f);
    EXPECT_NEAR(body.GetTransform().Position().y,
                std::pow(10 * std::sin(65 * kDegreesToRadians), 2) / (2 * -Physics::Gravity().y), 0.2);
    body.SendMessage("Reset");
    RunFrames(5);
    EXPECT_EQ(body.GetTransform().Position(), Vector3());
}

}  // namespace Quillory
