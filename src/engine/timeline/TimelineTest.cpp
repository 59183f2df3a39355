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

using ::testing::ElementsAre;

/// Adds its callbacks to the texts that the signals of the timeline say.
struct Diary final : TimelineBehaviour {
    explicit Diary(Puppet& owner) : log(owner.said) {}
    void OnGraphStart() override { log.push_back("graph starts"); }
    void OnGraphStop() override { log.push_back("graph stops"); }
    void OnBehaviourPlay() override { log.push_back("clip starts"); }
    void OnBehaviourPause() override { log.push_back("clip ends"); }
    void PrepareFrame(float) override { log.push_back("frame"); }
    std::vector<std::string>& log;
};

struct DiaryAsset {
    auto CreatePlayable(PlayableDirector& director) {
        return std::make_unique<Diary>(*director.GetComponent<Puppet>());
    }
};

REGISTER_TIMELINE_CLIP(DiaryAsset)

/// A timeline of two seconds.
constexpr const char* kIntro = R"({"tracks": [
  {"kind": "script", "clips": [{"script": "DiaryAsset", "start": 0.5, "length": 0.5}]},
  {"name": "cameraTrack", "kind": "camera", "clips": [
    {"name": "first", "object": "Near", "length": 1}, {"name": "second", "start": 1, "length": 1, "blend": 0.5}]},
  {"kind": "animation", "object": "Near", "clips": [{"animation": {"tracks": {".": {"position": [[0, [0, 0, 0]], [1, [4, 0, 0]]]}}}}]},
  {"kind": "activation", "object": "Hips/Arm", "clips": [{"start": 0.5, "length": 1}]},
  {"name": "effects", "kind": "control", "clips": [{"name": "smoke", "object": "Hips", "start": 0.25, "length": 1}]},
  {"kind": "sound", "clips": [{"sound": "Sound/Horn", "start": 0.5, "volume": 0.5}]},
  {"kind": "signal", "signals": [{"time": 0, "call": "Say", "with": "first signal"},
                                 {"time": 2, "call": "Say", "with": "last signal"}]}]})";

}  // namespace

class TimelineTest : public PuppetTest {
protected:
    TimelineTest() {
        AssetPaths::Put("Sound/Horn", std::make_shared<AudioClip>("Horn", 1.0f));
        director.timeline = ReadAsset<Timeline>(kIntro);
        director.SetClipBinding("cameraTrack", "second", &far.Object());
        director.AddStopped({this, [this](PlayableDirector&) { ++stops; }});
    }

    float CameraX() const { return camera.GetTransform().Position().x; }
    static VirtualCamera& AddVirtualCamera(const char* name, float x, float fieldOfView) {
        auto& shot = SceneObject::Create(name).AddComponent<VirtualCamera>();
        shot.GetTransform().SetPosition({x, 0, 0});
        shot.fieldOfView = fieldOfView;
        return shot;
    }

    Camera& camera = SceneObject::Create("Camera").AddComponent<Camera>();
    CameraBrain& brain = camera.Object().AddComponent<CameraBrain>();
    static constexpr float kFarX = 20, kHomeX = 100;
    VirtualCamera &near = AddVirtualCamera("Near", 0, 60), &far = AddVirtualCamera("Far", kFarX, 40),
                  &home = AddVirtualCamera("Home", kHomeX, 60);
    PlayableDirector& director = root.AddComponent<PlayableDirector>();
    int stops = 0;
};

TEST_F(TimelineTest, MovesCameraAndStopsOnce) {
    EXPECT_EQ(director.Duration(), 2);
    // Play the timeline `kIntro` twice.
    for (int round = 1; round <= 2; ++round) {
        puppet.said.clear();
        director.Play();
        // The virtual camera "Near" moves from x = 0 to 4 in the first second.
        for (const float x : {1, 2, 3, 4}) {
            RunSeconds(0.25f);
            EXPECT_NEAR(CameraX(), x, 1e-4f);
        }
        // Then the view blends to "Far", in half a second.
        RunSeconds(0.25f);
        EXPECT_NEAR(CameraX(), (4 + kFarX) / 2, 1e-4f);
        EXPECT_EQ(camera.fieldOfView, (60 + 40) / 2);
        for (int frame = 0; frame < 2; ++frame) {
            RunSeconds(0.25f);
            EXPECT_NEAR(CameraX(), kFarX, 1e-4f);
        }
        // After the end of the timeline, it blends to "Home".
        RunSeconds(0.25f);
        EXPECT_NEAR(CameraX(), (kFarX + kHomeX) / 2, 1e-4f);
        RunSeconds(0.25f);
        EXPECT_NEAR(CameraX(), kHomeX, 1e-4f);

        // The timeline has a signal at its start and at its end. Its script clip lasts for half a second, so two
        // frames.
        EXPECT_THAT(puppet.said, ElementsAre("first signal", "graph starts", "clip starts", "frame", "frame",
                                             "clip ends", "last signal", "graph stops"));
        EXPECT_EQ(director.CurrentTime(), 2);
        EXPECT_EQ(stops, round);
    }
    director.Stop();
    EXPECT_EQ(stops, 2) << "it had already stopped";
}

TEST_F(TimelineTest, ActivatesObjectsAndPlaysSounds) {
    SceneObject& smoke = SceneObject::Create("Smoke");
    smoke.SetActive(false);
    auto& system = smoke.AddComponent<ParticleSystem>();
    system.main.playOnAwake = false;
    director.SetClipBinding("effects", "smoke", &smoke);
    // In `kIntro`, the smoke starts after 0.25 s. The arm is activated after 0.5 s, when the horn also sounds.
    constexpr float kHornStart = 0.5f;
    director.Play();
    RunSeconds(0.25f);
    EXPECT_TRUE(system.IsPlaying());
    EXPECT_FALSE(arm.Object().ActiveSelf());
    EXPECT_TRUE(Voice::All().empty());
    RunSeconds(0.5f);
    EXPECT_TRUE(arm.Object().ActiveSelf());
    EXPECT_EQ(Voice::All().size(), 1u);

    // A pause ends the sound. Afterwards, it continues at the right position.
    director.Pause();
    RunSeconds(2.25f);
    EXPECT_TRUE(Voice::All().empty());
    director.Play();
    RunSeconds(0.25f);
    ASSERT_EQ(Voice::All().size(), 1u);
    EXPECT_EQ(Voice::All()[0]->Position(), 1 - kHornStart) << "a second of the timeline has been played";

    director.Stop();
    EXPECT_EQ(stops, 1);
    EXPECT_EQ(director.CurrentTime(), 0);
    EXPECT_FALSE(smoke.ActiveSelf());
    EXPECT_TRUE(Voice::All().empty());
}

TEST_F(TimelineTest, HoldsAndLoops) {
    director.timeline = ReadAsset<Timeline>(R"({"duration": 1, "tracks": [{"kind": "signal", "signals": [
        {"time": 0, "call": "Say", "with": "start"}, {"time": 1, "call": "Say", "with": "end"}]}]})");
    const std::pair<DirectorWrapMode, std::vector<std::string>> cases[] = {
        {DirectorWrapMode::Hold, {"start", "end"}},
        {DirectorWrapMode::Loop, {"start", "end", "start", "end", "start"}}};
    for (const auto& [mode, expected] : cases) {
        puppet.said.clear();
        director.wrapMode = mode;
        director.Play();
        // 2.4 seconds are more than two loops.
        RunFrames(8, 0.3f);
        EXPECT_EQ(puppet.said, expected);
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
    // The first clip keeps the hips at 4. The second one blends in for half a second, and moves them to 8. After the
    // end of the timeline, the animator moves them back to 1.
    for (const float x : {4, 4, 6, 8, 1}) {
        RunSeconds(0.25f);
        EXPECT_EQ(X(hips), x);
    }
}

TEST_F(TimelineTest, SurvivesSignalsThatStopIt) {
    // The first signal, at the start of the timeline, stops it. Until it has been stopped three times, it is then
    // restarted.
    director.AddStopped({this, [this](PlayableDirector& stopped) {
                             if (stops >= 3) return;
                             stopped.Stop();
                             stopped.Play();
                         }});
    puppet.onSay = [&] { director.Stop(); };
    // While the director's object is inactive, nothing is played.
    root.SetActive(false);
    director.Play();
    RunFrames(5);
    root.SetActive(true);
    RunFrames(5);
    EXPECT_THAT(puppet.said, ElementsAre("first signal", "first signal", "first signal"));
    EXPECT_EQ(stops, 3);

    // Now the signal destroys the director.
    puppet.onSay = [&] { root.DestroyImmediate(); };
    director.Play();
    RunFrames(2);
    EXPECT_EQ(stops, 3);
    EXPECT_EQ(brain.ActiveCamera(), &home);
}

TEST_F(TimelineTest, BrainBlendsToCameraWithHighestPriority) {
    // The camera "Near" stays 4 m behind the hips, which look along the x axis. It must ignore that they are also
    // tilted by 30 degrees.
    hips.SetPositionAndRotation({0, 0, 10}, Quaternion::Euler(30, 90, 0));
    near.follow = near.lookAt = &hips;
    near.followOffset = {0, 0, -4};
    constexpr float kBehindHipsX = -4;

    // At first, "Home" is shown. The blend to the camera with the highest priority takes half a second.
    RunSeconds(0.25f);
    near.priority = home.priority + 1;
    RunSeconds(0.25f);
    EXPECT_NEAR(CameraX(), (kHomeX + kBehindHipsX) / 2, 1e-3f);
    RunSeconds(0.25f);
    EXPECT_LT(Distance(camera.GetTransform().Position(), {kBehindHipsX, 0, 10}), 1e-3f);
    EXPECT_LT(Distance(camera.GetTransform().Forward(), Vector3::Right()), 1e-3f);

    // While the brain is disabled, the view stays the same. Then it changes without blending.
    brain.SetEnabled(false);
    near.Object().DestroyImmediate();
    RunFrames(1);
    EXPECT_NEAR(CameraX(), kBehindHipsX, 1e-3f);
    brain.SetEnabled(true);
    RunFrames(1);
    EXPECT_EQ(CameraX(), kHomeX);
}

TEST_F(TimelineTest, RejectsOrPlaysMalformedTimelines) {
    // Damage a valid timeline in many ways. It must either be rejected, or play to its end. The only error may be that
    // a clip's script doesn't exist.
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
        RunSeconds(2.5f);
        EXPECT_EQ(stops, ++played) << text;
        for (const std::string& error : TakeErrors()) EXPECT_NE(error.find("no clip class"), error.npos) << error;
    }
    EXPECT_GT(refused, 200);
    EXPECT_GT(played, 20);
}

}  // namespace Quillory
