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
              "Puppet.tint": [1, 2], "Puppet.alpha.w": 7, "Puppet.log": 1, "Nothing.x": 1}}})");
    RunFrames(1, 0.25f);
    EXPECT_LT(Distance(hips.Forward(), Vector3::Right()), 1e-4f);
    EXPECT_NEAR(arm.LocalEulerAngles().y, 45, 0.01f);
    EXPECT_EQ(hips.LocalScale(), (Vector3{2, 2, 2}));
    EXPECT_EQ(puppet.alpha, 0.25f);
    EXPECT_EQ(puppet.tint, (Color{0, 0.75f, 0, 1}));
    EXPECT_EQ(puppet.count, 3);
    EXPECT_EQ(puppet.writes, 3);
    RunFrames(3, 0.25f);
    EXPECT_FALSE(arm.Object().ActiveSelf() || player.IsPlaying());
    EXPECT_EQ(puppet.alpha, 1);
}

TEST_F(AnimationTest, SendsEachEventOncePerLoop) {
    AddClip(
        "clip",
        R"({"length": 1, "events": [{"time": 1, "call": "Say", "with": "z"}, {"time": 0, "call": "Say", "with": "a"},
                                             {"time": 0.5, "call": "Say", "with": "m"}]})");
    const std::tuple<WrapMode, float, float, const char*> cases[] = {{WrapMode::Default, 0, 1, "amz"},
                                                                     {WrapMode::ClampForever, 0, 1, "amz"},
                                                                     {WrapMode::Once, 1, -1, "zma"},
                                                                     {WrapMode::Loop, 0.25f, 1, "mzamza"},
                                                                     {WrapMode::Loop, 0.25f, -1, "azmazm"}};
    for (const auto& [wrap, start, speed, heard] : cases) {
        for (const int frames : {8, 60}) {
            AnimationState& state = *player.State();
            std::tie(state.wrapMode, state.time, state.speed, puppet.log) = std::tuple(wrap, start, speed, "");
            player.Play();
            RunFrames(frames, 2.0f / frames);
            EXPECT_EQ(puppet.log, heard);
            EXPECT_EQ(player.IsPlaying(), wrap == WrapMode::Loop || wrap == WrapMode::ClampForever);
        }
    }
}

TEST_F(AnimationTest, CrossFadesAndKeepsSampledPose) {
    // "slide" moves the hips from 0 to 8 in two seconds. "stand" keeps them at 20.
    AddClip("slide", R"({"tracks": {"Hips": {"position": [[0, [0, 0, 0]], [2, [8, 0, 0]]]}}})");
    AddClip("stand", R"({"length": 1, "loop": true, "tracks": {"Hips": {"position": [20, 0, 0]}}})");
    player.defaultClip = "stand";
    RunFrames(1);
    EXPECT_TRUE(player.CrossFade("slide", 1));
    RunFrames(1, 0.25f);
    EXPECT_EQ(X(hips), 0.75f * 20 + 0.25f * 1) << "a quarter of the fade should be over";
    RunFrames(3, 0.25f);
    EXPECT_EQ(X(hips), 4);
    EXPECT_FALSE(player.IsPlaying("stand") || player.Play("unknown"));

    player.State("slide")->SetNormalizedTime(1);
    player.Sample();
    player.Stop();
    RunFrames(3);
    EXPECT_EQ(X(hips), 8);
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
