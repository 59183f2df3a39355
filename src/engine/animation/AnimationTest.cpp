#include "engine/animation/Animation.h"

#include "engine/animation/testing/Puppet.h"
#include "engine/testing/Mutations.h"

namespace Quillory {

class AnimationTest : public PuppetTest {
protected:
    void AddClip(const std::string& name, const std::string& clip) {
        player.AddClip(ReadAsset<AnimationClip>(clip), name);
    }

    Animation& player = root.AddComponent<Animation>();
};

TEST_F(AnimationTest, TracksInterpolateBetweenKeys) {
    const std::tuple<const char*, float, float> cases[] = {
        {"[[1, 0], [3, 8]]", 1.5f, 2},
        {"[[1, 0], [3, 8]]", 0, 0},
        {"[[1, 0], [3, 8]]", 9, 8},
        {"5", 2, 5},
        {"[[0, true], [1, false]]", 0.99f, 1},
        {R"({"ease": "step", "keys": [[0, 1], [1, 2]]})", 0.99f, 1},
        {R"({"ease": "inOut", "keys": [[0, 0], [2, 32]]})", 0.5f, 5},
        // The last two tracks follow the square and the cube of the time.
        {R"({"ease": "smooth", "keys": [[0, 0], [1, 1], [2, 4], [3, 9]]})", 1.5f, 2.25f},
        {"[[0, 0, 0, 0], [2, 8, 12, 12]]", 1.5f, 3.375f}};
    for (const auto& [keys, time, value] : cases) {
        const auto clip = ReadAsset<AnimationClip>(std::string(R"({"tracks": {".": {"A.b": )") + keys + "}}}");
        EXPECT_FLOAT_EQ(clip->tracks[0].At(time)[0], value) << keys;
    }
}

TEST_F(AnimationTest, MovesTransformsFlagsAndFields) {
    AddClip("all", R"({"tracks": {
        "Hips": {"rotation": [[0, [0, 0, 0]], [1, [0, 360, 0]]], "scale": [[0, 1], [1, 5]]},
        "Hips/Arm": {"rotation": [[0, [0, 0, 0, 1]], [0.5, [0, -0.7071068, 0, -0.7071068]]], "active": [[0, true], [0.5, false]]},
        "Nobody": {"position": [1, 1, 1]},
        ".": {"Puppet.alpha": [[0, 0], [1, 1]], "Puppet.tint.g": [[0, 1], [1, 0]], "Puppet.count": [[0, 0], [1, 11]],
              "Puppet.tint": [1, 2], "Puppet.alpha.w": 7, "Puppet.title": 1, "Nothing.x": 1}}})");
    // A quarter of the clip is over. The hips turn by 360 degrees, the arm by 90 degrees in half of the time.
    RunSeconds(0.25f);
    EXPECT_LT(Distance(hips.Forward(), Vector3::Right()), 1e-4f);
    EXPECT_NEAR(arm.LocalEulerAngles().y, 45, 0.01f);
    EXPECT_EQ(hips.LocalScale(), (Vector3{2, 2, 2})) << "should grow from 1 to 5";
    EXPECT_EQ(puppet.alpha, 0.25f);
    EXPECT_EQ(puppet.tint, (Color{0, 0.75f, 0, 1}));
    EXPECT_EQ(puppet.count, RoundToInt(11 * 0.25f));
    EXPECT_EQ(puppet.writes, 3) << "only three tracks fit a field of the puppet";
    RunSeconds(0.75f);
    EXPECT_FALSE(arm.Object().ActiveSelf() || player.IsPlaying());
    EXPECT_EQ(puppet.alpha, 1);
}

TEST_F(AnimationTest, SendsEachEventOncePerLoop) {
    AddClip("clip", R"({"length": 1, "events": [
        {"time": 1, "call": "Say", "with": "end"}, {"time": 0, "call": "Say", "with": "start"},
        {"time": 0.5, "call": "Say", "with": "middle"}]})");
    const struct {
        WrapMode wrapMode;
        float startTime, speed;
        std::vector<std::string> expected;
    } cases[] = {{WrapMode::Default, 0, 1, {"start", "middle", "end"}},
                 {WrapMode::ClampForever, 0, 1, {"start", "middle", "end"}},
                 {WrapMode::Once, 1, -1, {"end", "middle", "start"}},
                 {WrapMode::Loop, 0.25f, 1, {"middle", "end", "start", "middle", "end", "start"}},
                 {WrapMode::Loop, 0.25f, -1, {"start", "end", "middle", "start", "end", "middle"}}};
    for (const auto& test : cases) {
        // Play the clip for two seconds, which is twice its length, in long and in short frames.
        for (const int frames : {8, 60}) {
            AnimationState& state = *player.State();
            state.wrapMode = test.wrapMode;
            state.time = test.startTime;
            state.speed = test.speed;
            puppet.said.clear();
            player.Play();
            RunFrames(frames, 2.0f / frames);
            EXPECT_EQ(puppet.said, test.expected);
            const bool playsForever = test.wrapMode == WrapMode::Loop || test.wrapMode == WrapMode::ClampForever;
            EXPECT_EQ(player.IsPlaying(), playsForever);
        }
    }
}

TEST_F(AnimationTest, CrossFadesAndKeepsSampledPose) {
    // "slide" moves the hips from 0 to 8 in two seconds. "stand" keeps them at 20.
    AddClip("slide", R"({"tracks": {"Hips": {"position": [[0, [0, 0, 0]], [2, [8, 0, 0]]]}}})");
    AddClip("stand", R"({"length": 1, "loop": true, "tracks": {"Hips": {"position": [20, 0, 0]}}})");
    player.defaultClip = "stand";
    RunFrames(1);
    constexpr float kFadeSeconds = 1;
    EXPECT_TRUE(player.CrossFade("slide", kFadeSeconds));
    RunSeconds(0.25f);
    EXPECT_EQ(X(hips), 0.75f * 20 + 0.25f * 1) << "should be a mixture of 20 and 1";
    RunSeconds(0.75f);
    EXPECT_EQ(X(hips), 4) << "should only show \"slide\", which is half over";
    EXPECT_FALSE(player.IsPlaying("stand") || player.Play("unknown"));

    // Show the end of "slide" without playing it.
    player.State("slide")->SetNormalizedTime(1);
    player.Sample();
    player.Stop();
    RunFrames(3);
    EXPECT_EQ(X(hips), 8);

    root.SetActive(false);
    root.SetActive(true);
    EXPECT_TRUE(player.IsPlaying("stand")) << "should play the default clip after each activation";
}

TEST_F(AnimationTest, SurvivesEventThatDestroysIt) {
    AddClip("clip", R"({"length": 1, "events": [{"time": 0, "call": "Die"}, {"time": 0, "call": "Die"}]})");
    const Ref<SceneObject> object = &root;
    RunFrames(2);
    EXPECT_FALSE(object);
}

TEST_F(AnimationTest, RejectsOrPlaysHostileClips) {
    for (const char* keys :
         {"[[1, 0], [1, 1]]", "[[-1, 0]]", "[[0, 1], [1, [1, 2]]]", "[]", "[1, 2, 3, 4, 5]", "[[0]]", "1e39"}) {
        EXPECT_THROW(AddClip("bad", std::string(R"({"tracks": {".": {"A.b": )") + keys + "}}}"), Error) << keys;
    }
    EXPECT_THROW(AddClip("bad", R"({"tracks": {".": {"postion": [0, 0, 0]}}})"), Error);
    int played = 0;
    for (const std::string& text : MutationsOf(R"({"length": 0.1, "loop": true, "ease": "smooth", "tracks": {
        "Hips": {"position": [[0, [0, 0, 0]], [0.05, [1, 0, 0]], [0.1, [0, 1, 0]]], "rotation": [[0, [0, 0, 0, 1]], [1, [0, 1, 0, 0]]]},
        ".": {"Puppet.count": [[0, 1, 2, 3], [1, 2]]}}, "events": [{"time": 0, "call": "Say", "with": 3}]})")) {
        try {
            AddClip("clip", text);
        } catch (const Error&) {
            continue;
        }
        played += player.Play("clip");
        RunFrames(4);
        EXPECT_TRUE(TakeErrors().empty()) << text;
    }
    EXPECT_GT(played, 20);
}

}  // namespace Quillory
