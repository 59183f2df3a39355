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
    const auto state = [&](int index) {
        Eval(Format("Get('Looks', 'TagStateOperation'):SetState({0})", index));
        const Label& label = At<Label>("W/T");
        return std::vector<float>{float(GetActiveByLocal(ObjectAt("W/I"))), At<Image>("W/I").GetColor().g,
                                  label.FontSize(), label.GetColor().r, float(ObjectAt("W/O").ActiveSelf())};
    };
    EXPECT_EQ(state(0), (std::vector<float>{0, 1, 44, 1, 0}));
    for (const int index : {1, 2, 3, -1}) EXPECT_EQ(state(index), (std::vector<float>{1, 1, 44, 0, 0})) << index;

    TagState& tagState = At<TagState>("W/Looks");
    tagState.localizeKey = {"a", "b"};
    std::string calls;
    tagState.Add(9, 4, [&](int i, int k) { calls += Format("{0}{1} ", i, k); });
    EXPECT_EQ(calls, "90 91 ");
    EXPECT_EQ(tagState.imageColors.at(3).a, 0);
    tagState.Remove(1);
    EXPECT_EQ(tagState.texts.size() + tagState.tagTypes.size() + tagState.localizeFile.size(), 3u);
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
    int FramesUntil(const Delegate<bool()>& test) {
        int frames = 0;
        for (; !test.CallOr(false) && frames < 100; ++frames) RunFrames(1, 0.125f);
        return frames;
    }
    int ends = 0;
};

TEST_F(AnimationOperationTest, PlaysAfterBothDelaysAndCallsBackEachTime) {
    AnimationOperation& panel = Make(R"(, "delayTime": 2)", R"(, "openDelay": 1, "openSpeed": 2)");
    panel.PlayOpenAnimation({this, [this] { ++ends; }});
    EXPECT_EQ(FramesUntil([&] { return At<Animation>("W/P").IsPlaying(); }), 16);
    EXPECT_NEAR(FramesUntil([&] { return panel.isOpenAnimationStop(); }), 4, 1);
    EXPECT_EQ(ends, 1);
    panel.PlayOpenAnimation();
    EXPECT_EQ(At<RectTransform>("W/P").AnchoredPosition().x, 0);
    RunFrames(30, 0.125f);
    EXPECT_EQ(ends, 2);
}

TEST_F(AnimationOperationTest, LoopOnlyEndsWhenOtherSequenceStarts) {
    AnimationOperation& panel = Make(R"(, "looping": true)");
    panel.PlayOpenAnimation({this, [this] { ++ends; }});
    EXPECT_EQ(FramesUntil([&] { return panel.isOpenAnimationStop(); }), 100);
    Eval(
        "Get('P', 'AnimationOperation'):PlayCloseAnimation(function() Note('closed') Util.DestroyImmediate(root) end)");
    EXPECT_FALSE(panel.isOpenAnimationStop() || At<Animation>("W/P").IsPlaying());
    RunFrames(3);
    EXPECT_EQ(Notes(), "closed");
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
