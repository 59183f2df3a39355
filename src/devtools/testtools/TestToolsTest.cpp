/*
 * Tests the developer tools in small scenes that are built from JSON templates. The fixtures build
 * on `TestToolsTest`, which supplies a camera looking straight down, simulated mouse clicks and a
 * driver for UI controls. A test triggers a tool by input, by a direct call or by a message, runs
 * a number of frames, and then checks positions, colours, logs or recorded callbacks. Many of the
 * frame counts follow from durations and speeds in the tools, so a change to those defaults can
 * require new counts here.
 */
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

// Base of the other fixtures. The camera is a member with an initializer, so it exists before the
// constructors of derived fixtures run.
class TestToolsTest : public GameTest {
protected:
    static SceneObject& Make(const std::string& json) { return ObjectTemplate::Parse(json, "test")->Instantiate(); }
    /// Presses a mouse button at a point of the scene, and releases it after the given number of frames.
    void Click(const Vector3& point, MouseButton button = MouseButton::Left, int frames = 1) {
        // Goes through the camera's projection, so the point has to be visible to the camera, with
        // nothing in front of it.
        const Vector3 pixel = camera.WorldToScreenPoint(point);
        Mouse::MoveTo({pixel.x, pixel.y});
        Mouse::Press(button);
        RunFrames(frames);
        Mouse::Release(button);
        // The tools need a frame to notice the release. A click with the default arguments
        // therefore takes two frames.
        RunFrames(1);
    }

    // Hangs 15 m above the middle of the 10 by 10 grid, whose tiles are centred at 0 to 9 on both
    // axes. The rotation by 90 degrees makes it look down.
    Camera& camera = *Make(R"({"tag": "MainCamera", "position": [4.5, 15, 4.5], "rotation": [90, 0, 0], "Camera": {}})")
                          .GetComponent<Camera>();
    UIDriver ui{[this] { RunFrames(1); }};
};

class PickHelperTest : public TestToolsTest {
protected:
    /// Creates a box at the origin, and notes what the helper reports about it.
    PickHelperTest() {
        // The helper has already been constructed at this point, as a member, but it is activated
        // only after the managers are ready.
        auto& managers = SceneObject::Create("Managers").AddComponent<SimpleMgrContainer>();
        managers.RegisterManager<SchedularManager>("global");
        managers.Init();
        Make(R"({"BoxCollider": {}})");
        for (const MouseButton button : {MouseButton::Left, MouseButton::Right}) {
            TestTools::PickData& callbacks = helper->Of(button);
            callbacks.onPickDown = Noting("press");
            callbacks.onPickUp = Noting("release");
            callbacks.onPick = Noting("click");
            callbacks.onDoublePick = Noting("double click");
            callbacks.onLongPick = Noting("long press");
        }
        helper->onMouseWheel = {this, [this](float turn) { heard.push_back(Format("wheel {0}", turn)); }};
        helper->SetActive(true);
    }
    // Keeps only the pointer to the text, so pass a string literal. The point and the object are
    // ignored.
    TestTools::PickData::Callback Noting(const char* what) {
        return {this, [this, what](const Vector3&, SceneObject&) { heard.emplace_back(what); }};
    }

    std::vector<std::string> heard;
    // Declared after `heard`, and so destroyed before the list that its callbacks write to. It is
    // a pointer so that a test can destroy it early.
    std::unique_ptr<TestTools::PickHelper> helper = std::make_unique<TestTools::PickHelper>();
};

// A frame lasts 1/30 s, so the clicks are far closer together than the limit of 0.5 s. Even so,
// the third click isn't a double click, because the second has already completed a pair.
TEST_F(PickHelperTest, ReportsClicksAndDoubleClicks) {
    for (int i = 0; i < 3; ++i) Click({});
    EXPECT_THAT(heard, ::testing::ElementsAre("press", "release", "click",                  // first click
                                              "press", "release", "click", "double click",  // second click
                                              "press", "release", "click"));
}

TEST_F(PickHelperTest, ReportsLongPressButNoClicksNextToObject) {
    // This point lies beside the box, so the click must add nothing to the list.
    Click({5, 0, 5});
    constexpr int kFramesOfOneSecond = 30;
    // 31 frames are about 1.03 s, just above the limit of 1 s for a long press. The long press is
    // reported after the release, and replaces the click.
    Click({}, MouseButton::Right, kFramesOfOneSecond + 1);
    EXPECT_THAT(heard, ::testing::ElementsAre("press", "release", "long press"));
}

// Activations add up, which is why each `SetActive(true)` needs its own `SetActive(false)`.
TEST_F(PickHelperTest, ReportsEverythingTwiceIfActivatedTwice) {
    helper->SetActive(true);
    Mouse::Scroll(2);
    RunFrames(1);
    EXPECT_THAT(heard, ::testing::ElementsAre("wheel 2", "wheel 2"));
}

TEST_F(PickHelperTest, ReportsMovementOfTwoFingersLikeMouseWheel) {
    // The fingers are 10 pixels apart, and move to a distance of 40 pixels.
    Touches::Press(1, {0, 0});
    Touches::Press(2, {10, 0});
    RunFrames(1);
    // The first step has no earlier distance to compare with, so it reports nothing. The second
    // reports the difference, 40 - 10 = 30.
    helper->TwoFingerStep();
    Touches::Move(2, {40, 0});
    RunFrames(1);
    helper->TwoFingerStep();
    Touches::Release(2);
    RunFrames(1);
    // With one finger left there is no pinch, so the list must not grow.
    helper->TwoFingerStep();
    EXPECT_THAT(heard, ::testing::ElementsAre("wheel 30"));
}

TEST_F(PickHelperTest, ReportsNothingMoreAfterCallbackHasDestroyedIt) {
    helper->SetActive(true);  // Each event would now be reported twice.
    // The callback destroys the helper that is calling it. The press is still heard twice, but
    // afterwards neither the second activation nor the click may be reported, and the second
    // `Click` finds no helper.
    helper->Of(MouseButton::Left).onPickUp = {this, [this](const Vector3&, SceneObject&) { helper.reset(); }};
    Click({});
    Click({});
    EXPECT_THAT(heard, ::testing::ElementsAre("press", "press"));
}

/// Searches paths on a grid of ten by ten tiles.
class GridBaseTest : public TestToolsTest {
protected:
    GridBaseTest() {
        // The grid refers to this template by name, so it has to be registered before the grid is
        // created.
        AssetPaths::Put("Tile",
                        std::const_pointer_cast<ObjectTemplate>(ObjectTemplate::Parse(
                            R"({"NodeBind": {}, "BoxCollider": {"size": [1, 0.1, 1]}, "MeshRenderer": {}})", "Tile")));
        grid = Make(R"({"GridBase": {"gridFloorPrefab": "Tile"}, "PathfindMaster": {}})")
                   .GetComponent<AStarFind::GridBase>();
        // The list of tiles below is collected only once, so the grid needs these frames to create
        // them first.
        RunFrames(2);
        tiles = grid->Object().GetComponentsInChildren<MeshRenderer>();
        // Each tile gets a material of its own. With a shared one, colouring a single tile would
        // colour the others too, and `FindPathAround` couldn't tell which tiles belong to the
        // path.
        for (MeshRenderer* tile : tiles) tile->SetMaterial(std::make_shared<Material>("Quillory/Lit"));
    }
    void Paint(const char* brush, const std::vector<Vector3>& positions) {
        // A failure here only leaves `Paint`, and the calling test continues.
        ASSERT_TRUE(ui.TapControl(brush));
        for (const Vector3& position : positions) Click(position);
    }
    /// Searches a path between two corners of the grid, around a wall. Returns the names of its tiles, such as "5 9".
    std::vector<std::string> FindPathAround(const std::vector<Vector3>& wall) {
        // Clears what an earlier call has painted, so that a test can search several times.
        EXPECT_TRUE(ui.TapControl("ReSet"));
        // The three brushes are the end, the start and obstacles.
        Paint("结束点", {{9, 0, 0}});
        Paint("起始点", {{0, 0, 9}});
        Paint("阻碍", wall);
        EXPECT_TRUE(ui.TapControl("StartPathFind"));
        std::vector<std::string> path;
        // Recognizes the path by its green tiles. The names come in the order of `tiles`, not in
        // the order of the path, so tests shouldn't rely on their order.
        for (const MeshRenderer* tile : tiles) {
            const bool isGreen = tile->SharedMaterial()->GetColor("_BaseColor") == Color{0, 1, 0};
            if (isGreen) path.push_back(tile->Object().Name());
        }
        return path;
    }

    AStarFind::GridBase* grid;
    std::vector<MeshRenderer*> tiles;
};

// The tiles of this wall touch only at their corners. A path with diagonal steps could slip
// through, for example from {4, 0, 5} to {5, 0, 4}, so an empty result shows that such steps
// aren't taken.
TEST_F(GridBaseTest, PathDoesNotCrossDiagonalWall) {
    std::vector<Vector3> wall;
    for (float i = 0; i < 10; ++i) wall.push_back({i, 0, i});
    EXPECT_THAT(FindPathAround(wall), ::testing::IsEmpty());
}

TEST_F(GridBaseTest, PathLeadsThroughGapInWall) {
    std::vector<Vector3> wall;
    for (float i = 0; i < 10; ++i) wall.push_back({5, 0, i});
    EXPECT_THAT(FindPathAround(wall), ::testing::IsEmpty());
    // Removes the last tile, {5, 0, 9}, which opens a gap in the row of the start. The path can go
    // straight through it, so the shortest length of 9 + 9 steps remains possible.
    wall.pop_back();
    EXPECT_THAT(FindPathAround(wall), ::testing::IsSupersetOf({"5 9", "9 0"}));
    EXPECT_EQ(grid->end->gCost - grid->startNode->gCost, 9 + 9) << "the path should lead 9 tiles along each axis";
}

/// A figure with a ragdoll, which walks forwards.
class PuppetToolTest : public TestToolsTest {
protected:
    PuppetToolTest() {
        Physics::SetAutoSimulation(true);
        // `PuppetTest::Start` uses the ragdoll and the animator, so they are set before a test
        // runs its first frame. `bloodGFX` stays empty, and `HitWithMouse` then skips the
        // particles.
        tool.ragdollAnimator = &ragdoll;
        tool.animator = &ragdoll.TargetRoot()->Object().AddComponent<Animator>();
        tool.puppet = figure.GetComponentInChildren<PuppetBehaviour>();
        tool.playerDummy = &camera.GetTransform();
        tool.boneRigibodies = &figure.AddComponent<PuppetBoneFinder>();
        for (const Muscle& muscle : ragdoll.Muscles()) tool.boneRigibodies->rigidbodies.push_back(muscle.body);
    }

    Ragdoll& ragdoll = MakeRagdoll();
    SceneObject& figure = ragdoll.GetTransform().Parent()->Object();
    // The order of these three members matters, since each initializer uses the one before it.
    TestTools::PuppetTest& tool = figure.AddComponent<TestTools::PuppetTest>();
};

TEST_F(PuppetToolTest, WalksOneMetrePerSecondUntilHitPushesItBack) {
    // 50 frames of 0.02 s are one second, at the default speed of 1 m/s.
    RunFrames(50, 0.02f);
    const float walked = figure.GetTransform().Position().z;
    EXPECT_NEAR(walked, 1, 0.1f);
    tool.HitRagdollDirect();
    // 0.2 s are enough for the push of 0.5 m, but shorter than `ragdollDuration`. The character
    // therefore hasn't started to walk again.
    RunFrames(10, 0.02f);
    EXPECT_NEAR(figure.GetTransform().Position().z, walked - 0.5f, 0.05f);
}

TEST_F(PuppetToolTest, ClickHitsBoneWhileRagdollIsActive) {
    RunFrames(50, 0.02f);
    tool.HitRagdollDirect();  // This activates the ragdoll.
    RunFrames(10, 0.02f);
    // Discards the warning about the activation of the ragdoll, so that only the one from the
    // click remains.
    TakeWarnings();
    Click(ragdoll.Muscles()[0].body->Position() + Vector3{0, 0.1f, 0});
    EXPECT_THAT(TakeWarnings(), ::testing::ElementsAre(::testing::StartsWith("Hit ")));
    RunFrames(20, 0.02f);
    EXPECT_EQ(tool.eState, RagdollState::None) << "should have recovered";
    EXPECT_EQ(ragdoll.Mode(), RagdollMode::Disabled);
}

TEST_F(PuppetToolTest, IsHiddenAfterDeathUntilItRespawns) {
    RunFrames(1, 0.02f);
    tool.ActiveRagdollDeath();
    // With fixed steps of 0.02 s, the routine needs 81 of them: 2 to activate the ragdoll, 26 for
    // `ragdollDuration`, 2 before the components are disabled, and 51 for sinking.
    RunFrames(90, 0.02f);
    EXPECT_FALSE(figure.ActiveSelf());
    tool.RespawnRagdoll();
    EXPECT_TRUE(figure.ActiveSelf());
    EXPECT_TRUE(ragdoll.IsAlive());
}

TEST_F(PuppetToolTest, FallsWhileForcesThatKeepItUprightFadeOut) {
    RunFrames(1, 0.02f);
    tool.ActiveFall();
    tool.StartCoroutine(tool.FadeOutPinWeight());
    tool.StartCoroutine(tool.FadeOutMuscleWeight());
    tool.StartCoroutine(tool.OnRagdollFinish(0.3f));
    // 0.3 s take 16 fixed steps of 0.02 s, so the ragdoll is disabled by then. The weights change
    // by 0.1 per frame, so from 1 they need 10 frames or fewer.
    RunFrames(20, 0.02f);
    EXPECT_EQ(ragdoll.pinWeight, 0);
    // An exact comparison works because `MoveTowards` ends on its target and doesn't overshoot.
    EXPECT_EQ(ragdoll.muscleWeight, 0.3f);
    EXPECT_EQ(ragdoll.Mode(), RagdollMode::Disabled);
}

TEST_F(PuppetToolTest, NeverRecoversFromHitWithoutBones) {
    RunFrames(1, 0.02f);
    tool.boneRigibodies->rigidbodies.clear();
    tool.HitRagdollDirect();
    // 0.8 s is longer than a normal recovery, which takes about 0.56 s. The state is therefore
    // stuck, and not just late.
    RunFrames(40, 0.02f);
    EXPECT_EQ(TakeErrors().size(), 1u);
    EXPECT_EQ(tool.eState, RagdollState::BeAttack);
}

/// Tests one tool that plays effects. There is a goal 10 m ahead, with a floor below it.
class EffectToolTest : public TestToolsTest {
protected:
    /// Creates the tool from the fields of its template.
    void MakeTool(const std::string& fields) {
        AssetPaths::Put("Fx", std::const_pointer_cast<ObjectTemplate>(
                                  ObjectTemplate::Parse(R"({"name": "Fx", "EffectCtrl": {}})", "Fx")));
        // `fields` is pasted into the JSON object of the tool, so it must consist of complete
        // members without the outer braces. The floor's centre is at -2.5 and its top at -2.
        tool = Make(R"({"children": [
            {"name": "Goal", "position": [0, 0, 10]}, {"name": "Floor", "position": [0, -2.5, 10], "BoxCollider": {}},
            {"name": "Tool", )" +
                    fields + "}]}")
                   .GetTransform()
                   .Find("Tool");
        RunFrames(1);
    }
    /// Sends the message that starts the tool, and runs 35 frames. Returns the effects that then exist.
    std::vector<EffectCtrl*> Play(const char* message = "PlayGfx") {
        tool->Object().SendMessage(message);
        // More than a second at 30 frames per second. A bullet with a speed of 12 m/s needs only
        // 24 frames to arrive.
        RunFrames(35);
        const auto effects = SceneObject::FindObjectsOfType<EffectCtrl>();
        EXPECT_TRUE(std::ranges::all_of(effects, &EffectCtrl::IsStarted));
        return {effects.begin(), effects.end()};
    }

    /// Tools move themselves, together with their effects.
    Transform* tool;
};

TEST_F(EffectToolTest, BulletFliesToTargetEachTime) {
    MakeTool(R"("BulletTest": {"GfxBulletPrefab": "Fx", "Target": "Goal", "Speed": 12})");
    // The second round shows that the tool starts again from the beginning, and that effects don't
    // pile up.
    for (int time = 0; time < 2; ++time) {
        EXPECT_EQ(Play().size(), 1u);
        // The bullet moves 0.4 m per frame, and stops half a metre or less before its target at 10.
        EXPECT_NEAR(tool->Position().z, 9.6f, 0.01f);
    }
}

TEST_F(EffectToolTest, StaticBulletLooksForFloorOnce) {
    MakeTool(R"("BulletTest": {"GfxBulletPrefab": "Fx", "StaticPlacePoint": "Goal", "bStaticPlace": true})");
    constexpr float kFloor = -2;
    EXPECT_EQ(Play().size(), 1u);
    // The tool is placed 0.1 m above the floor, at -1.9.
    EXPECT_NEAR(tool->Position().y, kFloor + 0.1f, 0.01f);
    EXPECT_EQ(Play().size(), 1u);
    EXPECT_NEAR(tool->Position().y, 0, 0.01f) << "the second time, it should stay at its original height";
}

TEST_F(EffectToolTest, GunAddsMuzzleFlashToBullet) {
    MakeTool(R"("BulletTest_GFX": {"_BulletPrefab": "Fx", "_GunFirePrefab": "Fx", "_Target": "Goal"})");
    for (int time = 0; time < 2; ++time) {
        // One effect is the bullet, the other the muzzle flash.
        EXPECT_EQ(Play().size(), 2u);
        EXPECT_GT(tool->Position().z, 9.5f);
    }
}

TEST_F(EffectToolTest, EmitterPlaysOneEffect) {
    MakeTool(R"("CustomEmitterTest": {"_BulletPrefab": "Fx"})");
    for (int time = 0; time < 2; ++time) EXPECT_EQ(Play().size(), 1u);
}

TEST_F(EffectToolTest, EnergyBallFliesToPointAboveTarget) {
    MakeTool(
        R"("TestEnergyBallMotionFX": {"GfxPrefab_BallEntity": "Fx", "targetEntity": "Goal", "ballDummyEntity": "Tool"})");
    for (int time = 0; time < 2; ++time) {
        const auto effects = Play("PlayMotionGFX");
        ASSERT_EQ(effects.size(), 1u);
        // The point is one metre above the target.
        EXPECT_LT(Distance(effects[0]->GetTransform().Position(), {0, 1, 10}), 0.6f);
    }
}

/// The launcher usually prepares the physics and the constants.
class ToolWithoutLauncherTest : public TestToolsTest {
protected:
    ToolWithoutLauncherTest() {
        Physics::SetAutoSimulation(true);
        InitConstants();
    }
};

TEST_F(ToolWithoutLauncherTest, AnimationAndCompressionStartWithMessages) {
    SceneObject& tools = Make(R"({"PerfTest": {}, "TestNetworkCompressionMono": {},
        "MeshAnimatorTest": {"animatorRoot": "Foe"}, "children": [{"name": "Foe"}]})");
    // Gives `Start` time to run, which is where `PerfTest` and `TestNetworkCompressionMono` do
    // their main work.
    RunFrames(3);
    // "Foe" has no `MeshAnimator`, so `Play` returns early. This only checks that the message
    // arrives.
    EXPECT_TRUE(tools.SendMessage("PlayAnimation_Run1"));
    EXPECT_TRUE(tools.SendMessage("Test1"));
}

TEST_F(ToolWithoutLauncherTest, VisualizerDrawsRaysThatHitNothingInBlue) {
    Make(R"({"ServerRayVisualizer": {"ShootPos": [50, 1, 0], "ShootDir": [1, 0, 0]}})");
    RunFrames(3);
    // One line in three frames: the visualizer draws only when `ShootPos` changes, here from its
    // initial zero.
    ASSERT_EQ(DebugDraw::Lines().size(), 1u);
    EXPECT_EQ(DebugDraw::Lines()[0].color, (Color{0, 0, 1}));
}

TEST_F(ToolWithoutLauncherTest, CameraAnimationLimitsPitchAndHeight) {
    // Both keys of the field of view are 30, so the expected value doesn't depend on the time.
    const Transform& scene = Make(R"({"CreateCameraAnimationCurve": {
            "mainCamera": "Eye", "CorssHair": "Foe/Cross", "player": "Foe", "isPlaying": true,
            "eulerAngle": [-80, 0, 0], "cameraAnimationInfo": {"fieldOfView": [[0, 30], [1, 30]]}},
        "children": [{"name": "Foe", "position": [0, 0, -1], "children": [{"name": "Cross"}]},
                     {"name": "Eye", "Camera": {}}]})")
                                 .GetTransform();
    RunFrames(3);
    const Transform& eye = *scene.Find("Eye");
    // Angles are read back between 0 and 360, so -45 appears as 315.
    EXPECT_NEAR(eye.EulerAngles().x, 360 - 45, 0.01f) << "the pitch should be limited to -45 degrees";
    EXPECT_NEAR(eye.Position().y, 0.1f, 0.001f) << "the camera should stay 0.1 m above the player's feet";
    EXPECT_EQ(eye.Object().GetComponent<Camera>()->fieldOfView, 30);
}

TEST_F(ToolWithoutLauncherTest, PhysicsSimulationThrowsBodyUntilReset) {
    SceneObject& body = Make(R"({"children": [{"name": "Foe", "position": [0, 0, -1]},
                              {"name": "Body", "SphereCollider": {}, "PhysicsSimTest": {"attacker": "Foe"}}]})")
                            .GetTransform()
                            .Find("Body")
                            ->Object();
    // `Start` has to save the original position and switch off gravity before the throw.
    RunFrames(3);
    // The body is thrown up at 10 m/s and 65 degrees. It is at its highest point after 0.92 seconds.
    body.SendMessage("InitPhysicsSim");
    RunFrames(46, 0.02f);
    const float upwardSpeed = 10 * std::sin(65 * kDegreesToRadians);
    // The height follows from v² / 2g. The upward speed is about 9.06 m/s, which gives roughly 4.2
    // m. Gravity points down, hence the minus sign.
    EXPECT_NEAR(body.GetTransform().Position().y, std::pow(upwardSpeed, 2) / (2 * -Physics::Gravity().y), 0.2);
    body.SendMessage("Reset");
    // The body must stay exactly at its original position, which shows that `Reset` has also
    // stopped its motion and gravity.
    RunFrames(5);
    EXPECT_EQ(body.GetTransform().Position(), Vector3());
}

}  // namespace Quillory
