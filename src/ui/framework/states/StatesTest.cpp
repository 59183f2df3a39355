#include "engine/particles/ParticleSystem.h"
#include "ui/framework/states/AnimationOperation.h"
#include "ui/framework/states/TagStateOperation.h"
#include "ui/framework/testing/WindowTest.h"
#include "ui/framework/visibility/Visibility.h"

namespace Quillory {

class StatesTest : public WindowTest {
protected:
    /// Opens a window with an image, a text and an object, whose state can be changed:
    /// - State 0 hides the object and the image, for which it defines neither a colour nor a sprite. It also enlarges
    ///   the text.
    /// - State 1 shows the image in its own colour, and makes the text blue.
    /// - State 2 changes nothing, because a new colour for an image also needs entries for a sprite and a material.
    void OpenStates() {
        Open(
            R"({"name": "Image", "Image": {"color": "#00ff00"}}, {"name": "Text", "Text": {"text": "a", "fontSize": 20}},
            {"name": "Object"}, {"name": "States", "TagStateOperation": {}, "TagState": [
              {"tagTypes": ["image", "text", "object"], "images": ["Image"], "sprites": [null], "material": [null],
               "texts": [null, "Text"], "fontSize": [0, 44], "gameObjects": [null, null, "Object"], "gameObjectActives": [true, true, false]},
              {"tagTypes": ["image", "text", "object"], "images": ["Image"], "sprites": [null], "material": [null],
               "imageKeepOriColor": [true], "texts": [null, "Text"], "colors": ["#000000", "#0000ff"]},
              {"tagTypes": ["image"], "images": ["Image"], "imageColors": ["#ff0000"]}]})");
    }
    void SetState(int state) { Eval(Format("Get('States', 'TagStateOperation'):SetState({0})", state)); }
    bool IsImageActive() const { return GetActiveByLocal(ObjectAt("W/Image")); }
    Color TextColor() const { return At<Label>("W/Text").GetColor(); }
    void ExpectValuesOfFirstState() const {
        EXPECT_EQ(At<Image>("W/Image").GetColor().g, 1) << "should keep its own colour";
        EXPECT_EQ(At<Label>("W/Text").FontSize(), 44);
        EXPECT_FALSE(ObjectAt("W/Object").ActiveSelf());
    }
};

TEST_F(StatesTest, StateOnlyChangesWhatItDefines) {
    OpenStates();
    SetState(0);
    EXPECT_FALSE(IsImageActive());
    EXPECT_EQ(TextColor().r, 1);
    ExpectValuesOfFirstState();

    SetState(1);
    EXPECT_TRUE(IsImageActive());
    EXPECT_EQ(TextColor().r, 0);
    ExpectValuesOfFirstState();
}

TEST_F(StatesTest, IncompleteAndMissingStatesChangeNothing) {
    OpenStates();
    SetState(0);
    SetState(1);
    for (const int state : {2, 3, -1}) {
        SCOPED_TRACE(state);
        SetState(state);
        EXPECT_TRUE(IsImageActive());
        EXPECT_EQ(TextColor().r, 0);
        ExpectValuesOfFirstState();
    }
}

TEST_F(StatesTest, ListsOfStateGrowAndShrinkTogether) {
    OpenStates();
    TagState& tagState = At<TagState>("W/States");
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
