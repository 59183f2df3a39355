#include "engine/animation/Animation.h"

#include "engine/animation/testing/Puppet.h"
#include "engine/testing/Mutations.h"

namespace Quillory {

class AnimationTest : public PuppetTest {
protected:
    void AddClip(const std::string& name, const std::string& clip) {
        player.AddClip(ReadAsset<AnimationClip>(clip), name);
    }
    /// "slide" moves the hips from 0 to 8 in two seconds. "stand", the default clip, keeps them at 20.
    void AddSlideAndStand() {
        AddClip("slide", R"({"tracks": {"Hips": {"position": [[0, [0, 0, 0]], [2, [8, 0, 0]]]}}})");
        AddClip("stand", R"({"length": 1, "loop": true, "tracks": {"Hips": {"position": [20, 0, 0]}}})");
        player.defaultClip = "stand";
    }
    void PlayFrom(float time, float speed, WrapMode wrapMode) {
        AnimationState& state = *player.State();
        state.wrapMode = wrapMode;
        state.time = time;
        state.speed = speed;
        player.Play();
    }

    Animation& player = root.AddComponent<Animation>();
};

TEST_F(AnimationTest, TracksInterpolateBetweenKeys) {
    const struct {
        const char* keys;
        float time, expectedValue;
    } cases[] = {// A key consists of a time and a value. Before the first key and after the last one, nothing changes.
                 {"[[1, 0], [3, 8]]", 1.5f, 2},
                 {"[[1, 0], [3, 8]]", 0, 0},
                 {"[[1, 0], [3, 8]]", 9, 8},
                 // A value without a time applies all the time.
                 {"5", 2, 5},
                 // Flags change at once.
                 {"[[0, true], [1, false]]", 0.99f, 1},
                 {R"({"ease": "step", "keys": [[0, 1], [1, 2]]})", 0.99f, 1},
                 // After a quarter of the time, "inOut" has covered 5/32 of the distance.
                 {R"({"ease": "inOut", "keys": [[0, 0], [2, 32]]})", 0.5f, 5},
                 // This track follows the square of the time.
                 {R"({"ease": "smooth", "keys": [[0, 0], [1, 1], [2, 4], [3, 9]]})", 1.5f, 1.5f * 1.5f},
                 // These keys also contain the slopes on both sides. The track follows the cube of the time.
                 {"[[0, 0, 0, 0], [2, 8, 12, 12]]", 1.5f, 1.5f * 1.5f * 1.5f}};
    for (const auto& [keys, time, expectedValue] : cases) {
        const auto clip = ReadAsset<AnimationClip>(std::string(R"({"tracks": {".": {"A.b": )") + keys + "}}}");
        EXPECT_FLOAT_EQ(clip->tracks[0].At(time)[0], expectedValue) << keys;
    }
}

TEST_F(AnimationTest, RotatesAndScalesTransforms) {
    AddClip("clip", R"({"tracks": {
        "Hips": {"rotation": [[0, [0, 0, 0]], [1, [0, 360, 0]]], "scale": [[0, 1], [1, 5]]},
        "Hips/Arm": {"rotation": [[0, [0, 0, 0, 1]], [0.5, [0, -0.7071068, 0, -0.7071068]]]}}})");
    RunSeconds(0.25f);
    EXPECT_LT(Distance(hips.Forward(), Vector3::Right()), 1e-4f) << "a quarter of a full turn";
    EXPECT_EQ(hips.LocalScale(), (Vector3{2, 2, 2})) << "a quarter of the way from 1 to 5";
    EXPECT_NEAR(arm.LocalEulerAngles().y, 45, 0.01f) << "half of 90 degrees";
}

TEST_F(AnimationTest, DeactivatesObjects) {
    AddClip("clip", R"({"length": 1, "tracks": {"Hips/Arm": {"active": [[0, true], [0.5, false]]}}})");
    RunSeconds(1);
    EXPECT_FALSE(arm.Object().ActiveSelf());
    EXPECT_FALSE(player.IsPlaying());
}

TEST_F(AnimationTest, WritesFieldsOfComponents) {
    AddClip("clip", R"({"tracks": {".": {
        "Puppet.alpha": [[0, 0], [1, 1]], "Puppet.tint.g": [[0, 1], [1, 0]], "Puppet.count": [[0, 0], [1, 11]]}}})");
    RunSeconds(0.25f);
    EXPECT_EQ(puppet.alpha, 0.25f);
    EXPECT_EQ(puppet.tint, (Color{0, 0.75f, 0, 1}));
    EXPECT_EQ(puppet.count, RoundToInt(11 * 0.25f));
    RunSeconds(0.75f);
    EXPECT_EQ(puppet.alpha, 1);
}

TEST_F(AnimationTest, IgnoresTracksWithoutObjectOrField) {
    AddClip("clip", R"({"tracks": {
        "Nobody": {"position": [1, 1, 1]},
        ".": {"Puppet.alpha": [[0, 0], [1, 1]],
              "Puppet.tint": [1, 2], "Puppet.alpha.w": 7, "Puppet.title": 1, "Nothing.x": 1}}})");
    RunSeconds(0.25f);
    EXPECT_EQ(puppet.writes, 1) << "only `alpha` should have been written";
}

TEST_F(AnimationTest, SendsEachEventOncePerLoop) {
    AddClip("clip", R"({"length": 1, "events": [
        {"time": 1, "call": "Say", "with": "end"}, {"time": 0, "call": "Say", "with": "start"},
        {"time": 0.5, "call": "Say", "with": "middle"}]})");
    const struct {
        WrapMode wrapMode;
        float startTime, speed;
        std::vector<std::string> events;
        bool stillPlays;
    } cases[] = {{WrapMode::Default, 0, 1, {"start", "middle", "end"}, false},
                 {WrapMode::ClampForever, 0, 1, {"start", "middle", "end"}, true},
                 {WrapMode::Once, 1, -1, {"end", "middle", "start"}, false},
                 {WrapMode::Loop, 0.25f, 1, {"middle", "end", "start", "middle", "end", "start"}, true},
                 {WrapMode::Loop, 0.25f, -1, {"start", "end", "middle", "start", "end", "middle"}, true}};
    for (const auto& [wrapMode, startTime, speed, events, stillPlays] : cases) {
        // Play the clip for two seconds, which is twice its length, in long and in short frames.
        for (const int frames : {8, 60}) {
            PlayFrom(startTime, speed, wrapMode);
            RunFrames(frames, 2.0f / frames);
            EXPECT_EQ(std::exchange(puppet.said, {}), events);
            EXPECT_EQ(player.IsPlaying(), stillPlays);
        }
    }
}

TEST_F(AnimationTest, CrossFadeMixesClips) {
    AddSlideAndStand();
    RunFrames(1);
    constexpr float kFadeSeconds = 1;
    EXPECT_TRUE(player.CrossFade("slide", kFadeSeconds));
    RunSeconds(0.25f);
    EXPECT_EQ(X(hips), 0.75f * 20 + 0.25f * 1) << "should be a mixture of 20 and 1";
    RunSeconds(0.75f);
    EXPECT_EQ(X(hips), 4) << "should only show \"slide\", which is half over";
    EXPECT_FALSE(player.IsPlaying("stand"));
}

TEST_F(AnimationTest, KeepsSampledPoseWithoutPlaying) {
    AddSlideAndStand();
    EXPECT_TRUE(player.Play("slide"));
    player.State("slide")->SetNormalizedTime(1);
    player.Sample();
    player.Stop();
    RunFrames(3);
    EXPECT_EQ(X(hips), 8) << "should stay at the end of \"slide\"";
}

TEST_F(AnimationTest, PlaysDefaultClipAfterEachActivation) {
    AddSlideAndStand();
    RunFrames(1);
    player.Stop();
    EXPECT_FALSE(player.Play("unknown"));
    root.SetActive(false);
    root.SetActive(true);
    EXPECT_TRUE(player.IsPlaying("stand"));
}

TEST_F(AnimationTest, SurvivesEventThatDestroysIt) {
    AddClip("clip", R"({"length": 1, "events": [{"time": 0, "call": "Die"}, {"time": 0, "call": "Die"}]})");
    const Ref<SceneObject> object = &root;
    RunFrames(2);
    EXPECT_FALSE(object);
}

TEST_F(AnimationTest, RejectsInvalidTracks) {
    const std::pair<const char*, const char*> cases[] = {
        {"[[1, 0], [1, 1]]", "two keys at the same time"},  {"[[-1, 0]]", "a negative time"},
        {"[[0, 1], [1, [1, 2]]]", "a number and a vector"}, {"[]", "no value"},
        {"[1, 2, 3, 4, 5]", "a vector of five numbers"},    {"[[0]]", "a key without a value"},
        {"1e39", "a number that is too large for a float"}};
    for (const auto& [keys, fault] : cases) {
        EXPECT_THROW(AddClip("bad", std::string(R"({"tracks": {".": {"A.b": )") + keys + "}}}"), Error) << fault;
    }
    EXPECT_THROW(AddClip("bad", R"({"tracks": {".": {"postion": [0, 0, 0]}}})"), Error) << "a misspelt property";
}

// Damages a valid clip in many ways.
TEST_F(AnimationTest, RejectsDamagedClipOrPlaysItWithoutErrors) {
    const char* valid = R"({"length": 0.1, "loop": true, "ease": "smooth", "tracks": {
        "Hips": {"position": [[0, [0, 0, 0]], [0.05, [1, 0, 0]], [0.1, [0, 1, 0]]], "rotation": [[0, [0, 0, 0, 1]], [1, [0, 1, 0, 0]]]},
        ".": {"Puppet.count": [[0, 1, 2, 3], [1, 2]]}}, "events": [{"time": 0, "call": "Say", "with": 3}]})";
    int played = 0;
    for (const std::string& damaged : MutationsOf(valid)) {
        try {
            AddClip("clip", damaged);
        } catch (const Error&) {
            continue;
        }
        played += player.Play("clip");
        RunFrames(4);
        EXPECT_TRUE(TakeErrors().empty()) << damaged;
    }
    EXPECT_GT(played, 20) << "some of the changes should be harmless";
}

}  // namespace Quillory
