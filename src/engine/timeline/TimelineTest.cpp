#include "engine/animation/Animator.h"
#include "engine/animation/testing/Puppet.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Camera.h"
#include "engine/sound/Voice.h"
#include "engine/testing/Mutations.h"
#include "engine/timeline/CameraBrain.h"
#include "engine/timeline/PlayableDirector.h"
#include "engine/timeline/TimelineBehaviour.h"

namespace Quillory {

namespace {

struct Diary final : TimelineBehaviour {
    explicit Diary(Puppet& owner) : log(owner.log) {}
    void OnGraphStart() override { log += '<'; }
    void OnGraphStop() override { log += '>'; }
    void OnBehaviourPlay() override { log += '('; }
    void OnBehaviourPause() override { log += ')'; }
    void PrepareFrame(float) override { log += '.'; }
    std::string& log;
};

struct DiaryAsset {
    auto CreatePlayable(PlayableDirector& director) {
        return std::make_unique<Diary>(*director.GetComponent<Puppet>());
    }
};

REGISTER_TIMELINE_CLIP(DiaryAsset)

constexpr const char* kIntro = R"({"tracks": [
  {"kind": "script", "clips": [{"script": "DiaryAsset", "start": 0.5, "length": 0.5}]},
  {"name": "cameraTrack", "kind": "camera", "clips": [
    {"name": "first", "object": "Near", "length": 1}, {"name": "second", "start": 1, "length": 1, "blend": 0.5}]},
  {"kind": "animation", "object": "Near", "clips": [{"animation": {"tracks": {".": {"position": [[0, [0, 0, 0]], [1, [4, 0, 0]]]}}}}]},
  {"kind": "activation", "object": "Hips/Arm", "clips": [{"start": 0.5, "length": 1}]},
  {"name": "effects", "kind": "control", "clips": [{"name": "smoke", "object": "Hips", "start": 0.25, "length": 1}]},
  {"kind": "sound", "clips": [{"sound": "Sound/Horn", "start": 0.5, "volume": 0.5}]},
  {"kind": "signal", "signals": [{"time": 0, "call": "Say", "with": "a"}, {"time": 2, "call": "Say", "with": "z"}]}]})";

}  // namespace

class TimelineTest : public PuppetTest {
protected:
    TimelineTest() {
        AssetPaths::Put("Sound/Horn", std::make_shared<AudioClip>("Horn", 1.0f));
        director.timeline = ReadAsset<Timeline>(kIntro);
        director.SetClipBinding("cameraTrack", "second", &far.Object());
        director.AddStopped({this, [this](PlayableDirector&) { ++stops; }});
    }

    static VirtualCamera& AddVirtualCamera(const char* name, float x, float fieldOfView) {
        auto& shot = SceneObject::Create(name).AddComponent<VirtualCamera>();
        shot.GetTransform().SetPosition({x, 0, 0});
        shot.fieldOfView = fieldOfView;
        return shot;
    }

    Camera& camera = SceneObject::Create("Camera").AddComponent<Camera>();
    CameraBrain& brain = camera.Object().AddComponent<CameraBrain>();
    VirtualCamera &near = AddVirtualCamera("Near", 0, 60), &far = AddVirtualCamera("Far", 20, 40),
                  &home = AddVirtualCamera("Home", 100, 60);
    PlayableDirector& director = root.AddComponent<PlayableDirector>();
    int stops = 0;
};

TEST_F(TimelineTest, MovesCameraAndStopsOnce) {
    EXPECT_EQ(director.Duration(), 2);
    for (int round = 1; round <= 2; ++round) {
        puppet.log.clear();
        director.Play();
        // Expected x positions of the camera. It follows the virtual camera "Near", blends to "Far" at x = 20, and
        // after the end of the timeline to "Home" at x = 100.
        for (const float x : {1, 2, 3, 4, 12, 20, 20, 60, 100}) {
            RunFrames(1, 0.25f);
            EXPECT_NEAR(X(camera.GetTransform()), x, 1e-4f);
            if (x == 12) {
                EXPECT_EQ(camera.fieldOfView, 50);
            }
        }
        // The signal "a", the start of the graph, the clip of the script with two frames, the signal "z", and the end
        // of the graph.
        EXPECT_EQ(puppet.log, "a<(..)z>");
        EXPECT_EQ(director.CurrentTime(), 2);
        EXPECT_EQ(stops, round);
    }
    director.Stop();
    EXPECT_EQ(stops, 2);
}

TEST_F(TimelineTest, ActivatesObjectsAndPlaysSounds) {
    SceneObject& smoke = SceneObject::Create("Smoke");
    smoke.SetActive(false);
    auto& system = smoke.AddComponent<ParticleSystem>();
    system.main.playOnAwake = false;
    director.SetClipBinding("effects", "smoke", &smoke);
    // In `kIntro`, the smoke starts after 0.25 s. The arm is activated after 0.5 s, when the horn also sounds.
    director.Play();
    RunFrames(1, 0.25f);
    EXPECT_TRUE(system.IsPlaying() && !arm.Object().ActiveSelf() && Voice::All().empty());
    RunFrames(2, 0.25f);
    EXPECT_TRUE(arm.Object().ActiveSelf());
    EXPECT_EQ(Voice::All().size(), 1u);
    director.Pause();
    RunFrames(9, 0.25f);
    EXPECT_TRUE(Voice::All().empty());
    director.Play();
    RunFrames(1, 0.25f);
    ASSERT_EQ(Voice::All().size(), 1u);
    EXPECT_EQ(Voice::All()[0]->Position(), 0.5f);
    director.Stop();
    EXPECT_TRUE(stops == 1 && !smoke.ActiveSelf() && Voice::All().empty() && director.CurrentTime() == 0);
}

TEST_F(TimelineTest, HoldsAndLoops) {
    director.timeline = ReadAsset<Timeline>(R"({"duration": 1, "tracks": [{"kind": "signal", "signals": [
        {"time": 0, "call": "Say", "with": "a"}, {"time": 1, "call": "Say", "with": "z"}]}]})");
    for (const auto& [mode, expectedLog] :
         {std::pair{DirectorWrapMode::Hold, "az"}, {DirectorWrapMode::Loop, "azaza"}}) {
        puppet.log.clear();
        director.wrapMode = mode;
        director.Play();
        RunFrames(8, 0.3f);
        EXPECT_EQ(puppet.log, expectedLog);
        EXPECT_TRUE(director.IsPlaying());
        director.Stop();
    }
}

TEST_F(TimelineTest, OverridesAnimator) {
    root.AddComponent<Animator>().SetController(ReadAsset<AnimatorController>(
        R"({"layers": {"Base": {"states": {"idle": {"clip": {"tracks": {"Hips": {"position": [1, 0, 0]}}}}}}}})"));
    director.timeline = ReadAsset<Timeline>(R"({"tracks": [{"kind": "animation", "clips": [
        {"length": 0.5, "animation": {"tracks": {"Hips": {"position": [4, 0, 0]}}}},
        {"start": 0.5, "length": 0.5, "blend": 0.5, "animation": {"tracks": {"Hips": {"position": [8, 0, 0]}}}}]}]})");
    director.Play();
    for (const float x : {4, 4, 6, 8, 1}) {
        RunFrames(1, 0.25f);
        EXPECT_EQ(X(hips), x);
    }
}

TEST_F(TimelineTest, SurvivesSignalsThatStopIt) {
    // The signal "a" at the start of the timeline stops it. Until it has been stopped three times, it is then
    // restarted.
    director.AddStopped({this, [this](PlayableDirector& stopped) {
                             if (stops >= 3) return;
                             stopped.Stop();
                             stopped.Play();
                         }});
    puppet.onSay = [&] { director.Stop(); };
    root.SetActive(false);
    director.Play();
    RunFrames(5);
    root.SetActive(true);
    RunFrames(5);
    EXPECT_EQ(puppet.log, "aaa");
    EXPECT_EQ(stops, 3);

    // Now the signal destroys the director.
    puppet.onSay = [&] { root.DestroyImmediate(); };
    director.Play();
    RunFrames(2);
    EXPECT_EQ(stops, 3);
    EXPECT_EQ(brain.ActiveCamera(), &home);
}

TEST_F(TimelineTest, BrainBlendsToCameraWithHighestPriority) {
    hips.SetPositionAndRotation({0, 0, 10}, Quaternion::Euler(30, 90, 0));
    near.follow = near.lookAt = &hips;
    near.followOffset = {0, 0, -4};
    RunFrames(1, 0.25f);
    near.priority = 11;
    // The camera "Near" is 4 m behind the hips, which look along the x axis: at x = -4. Half of the blend from "Home",
    // at x = 100, is over after 0.25 s.
    RunFrames(1, 0.25f);
    EXPECT_NEAR(X(camera.GetTransform()), (100 - 4) / 2, 1e-3f);
    RunFrames(1, 0.25f);
    EXPECT_LT(Distance(camera.GetTransform().Position(), {-4, 0, 10}), 1e-3f);
    EXPECT_LT(Distance(camera.GetTransform().Forward(), Vector3::Right()), 1e-3f);
    brain.SetEnabled(false);
    near.Object().DestroyImmediate();
    RunFrames(1);
    EXPECT_NEAR(X(camera.GetTransform()), -4, 1e-3f);
    brain.SetEnabled(true);
    RunFrames(1);
    EXPECT_EQ(X(camera.GetTransform()), 100);
}

TEST_F(TimelineTest, RejectsOrPlaysMalformedTimelines) {
    int refused = 0, played = 0;
    for (const std::string& text : MutationsOf(kIntro)) {
        try {
            director.timeline = ReadAsset<Timeline>(text);
        } catch (const Error&) {
            ++refused;
            continue;
        }
        root.SetActive(true);
        director.Play();
        RunFrames(10, 0.25f);
        EXPECT_EQ(stops, ++played) << text;
        for (const std::string& error : TakeErrors()) EXPECT_NE(error.find("no clip class"), error.npos) << error;
    }
    EXPECT_GT(refused, 200);
    EXPECT_GT(played, 20);
}

}  // namespace Quillory
