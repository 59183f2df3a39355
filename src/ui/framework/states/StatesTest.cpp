#include "engine/particles/ParticleSystem.h"
#include "ui/framework/states/AnimationOperation.h"
#include "ui/framework/states/TagStateOperation.h"
#include "ui/framework/testing/WindowTest.h"
#include "ui/framework/visibility/Visibility.h"

namespace Quillory {

using StatesTest = WindowTest;

TEST_F(StatesTest, StateOnlyChangesWhatItDefines) {
    Open(
        R"({"name": "I", "Image": {"color": "#00ff00"}}, {"name": "T", "Text": {"text": "a", "fontSize": 20}}, {"name": "O"},
        {"name": "Looks", "TagStateOperation": {}, "TagState": [
          {"tagTypes": ["image", "text", "object"], "images": ["I"], "sprites": [null], "material": [null],
           "texts": [null, "T"], "fontSize": [0, 44], "gameObjects": [null, null, "O"], "gameObjectActives": [true, true, false]},
          {"tagTypes": ["image", "text", "object"], "images": ["I"], "sprites": [null], "material": [null],
           "imageKeepOriColor": [true], "texts": [null, "T"], "colors": ["#000000", "#0000ff"]},
          {"tagTypes": ["image"], "images": ["I"], "imageColors": ["#ff0000"]}]})");
    // State 0 hides the object O and the image I, for which it defines neither a colour nor a sprite. It also enlarges
    // the text T. State 1 shows the image in its own colour, and makes the text blue. State 2 changes nothing, because
    // a new colour for an image also needs entries for a sprite and a material. There are no states 3 and -1.
    for (const auto& [state, isImageActive, redOfText] :
         {std::tuple(0, false, 1.0f), {1, true, 0.0f}, {2, true, 0.0f}, {3, true, 0.0f}, {-1, true, 0.0f}}) {
        SCOPED_TRACE(state);
        Eval(Format("Get('Looks', 'TagStateOperation'):SetState({0})", state));
        EXPECT_EQ(GetActiveByLocal(ObjectAt("W/I")), isImageActive);
        EXPECT_EQ(At<Image>("W/I").GetColor().g, 1);
        EXPECT_EQ(At<Label>("W/T").FontSize(), 44);
        EXPECT_EQ(At<Label>("W/T").GetColor().r, redOfText);
        EXPECT_FALSE(ObjectAt("W/O").ActiveSelf());
    }

    TagState& tagState = At<TagState>("W/Looks");
    tagState.localizeKey = {"a", "b"};
    // Extend all lists to 4 entries. The function is called for each entry of `localizeKey` that already exists.
    constexpr int kState = 9;
    std::vector<std::pair<int, int>> calls;
    tagState.Add(kState, 4, [&](int state, int entry) { calls.emplace_back(state, entry); });
    EXPECT_EQ(calls, (std::vector<std::pair<int, int>>{{kState, 0}, {kState, 1}}));
    EXPECT_EQ(tagState.imageColors.at(3).a, 0);
    // Despite its name, `Remove` keeps this many entries in each list.
    tagState.Remove(1);
    EXPECT_EQ(tagState.texts.size(), 1u);
    EXPECT_EQ(tagState.tagTypes.size(), 1u);
    EXPECT_EQ(tagState.localizeFile.size(), 1u);
}

class AnimationOperationTest : public WindowTest {
protected:
    AnimationOperation& Make(const std::string& entry, const std::string& operation = "") {
        const std::string clip =
            R"({"name": "Slide", "tracks": {".": {"position": [[0, [0, 0, 0]], [1, [100, 0, 0]]]}}})";
        Open(R"({"name": "P", "rect": {}, "Animation": {"playAutomatically": false, "clips": [)" + clip + R"(]},
            "AnimationData": {"animationObject": "P", "animationPlay": "P", "animationClip": )" +
             clip + entry + R"(},
            "AnimationOperation": {"openAnimationData": ["P", null])" +
             operation + "}}");
        return At<AnimationOperation>("W/P");
    }
    static constexpr float kFrameTime = 0.125f;
    static constexpr int kMaxFrames = 100;

    /// Returns the number of frames until the condition is met, or `kMaxFrames` if that takes longer.
    int FramesUntil(const Delegate<bool()>& test) {
        int frames = 0;
        for (; !test.CallOr(false) && frames < kMaxFrames; ++frames) RunFrames(1, kFrameTime);
        return frames;
    }
    int ends = 0;
};

TEST_F(AnimationOperationTest, PlaysAfterBothDelaysAndCallsBackEachTime) {
    AnimationOperation& panel = Make(R"(, "delayTime": 2)", R"(, "openDelay": 1, "openSpeed": 2)");
    panel.PlayOpenAnimation({this, [this] { ++ends; }});
    // The double speed also halves the clip's own delay of two seconds, which begins after `openDelay`.
    EXPECT_EQ(FramesUntil([&] { return At<Animation>("W/P").IsPlaying(); }), (1 + 2 / 2) / kFrameTime);
    // The clip lasts one second at its usual speed.
    EXPECT_NEAR(FramesUntil([&] { return panel.isOpenAnimationStop(); }), 0.5f / kFrameTime, 1);
    EXPECT_EQ(ends, 1);

    // Play it again, from the panel's original position.
    panel.PlayOpenAnimation();
    EXPECT_EQ(At<RectTransform>("W/P").AnchoredPosition().x, 0);
    RunFrames(30, 0.125f);
    EXPECT_EQ(ends, 2);
}

TEST_F(AnimationOperationTest, LoopOnlyEndsWhenOtherSequenceStarts) {
    AnimationOperation& panel = Make(R"(, "looping": true)");
    panel.PlayOpenAnimation({this, [this] { ++ends; }});
    EXPECT_EQ(FramesUntil([&] { return panel.isOpenAnimationStop(); }), kMaxFrames) << "should never end";
    Eval(
        "Get('P', 'AnimationOperation'):PlayCloseAnimation(function() Note('closed') Util.DestroyImmediate(root) end)");
    EXPECT_FALSE(panel.isOpenAnimationStop() || At<Animation>("W/P").IsPlaying());
    RunFrames(3);
    EXPECT_THAT(TakeNotes(), ::testing::ElementsAre("closed"));
    EXPECT_EQ(ends, 0);
}

TEST_F(AnimationOperationTest, CreatesItsParticlesOnlyOnce) {
    PutTemplate("Sparks", R"({"ParticleSystem": {"main": {"loop": false, "duration": 0.5, "startLifetime": 0.25}}})");
    AnimationOperation& panel = Make(R"(, "animationDataType": "particles", "particleAsset": "Sparks")");
    for (int i = 0; i < 2; ++i) {
        panel.PlayOpenAnimation();
        const int frames = FramesUntil([&] { return panel.isOpenAnimationStop(); });
        EXPECT_TRUE(frames >= 4 && frames <= 9) << frames;
    }
    EXPECT_EQ(panel.GetTransform().ChildCount(), 1u);
}

}  // namespace Quillory
