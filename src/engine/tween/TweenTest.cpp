#include "engine/tween/Tween.h"

#include "engine/content/ObjectTemplate.h"
#include "engine/scene/ComponentClass.h"
#include "engine/testing/GameTest.h"
#include "engine/tween/TweenAnimation.h"

namespace Quillory {

namespace {

class CoinPurse final : public Component {
public:
    void OnComplete(SceneObject& coin) { coin.SetActive(false); }
    METHODS(CoinPurse, OnComplete)
};

REGISTER_COMPONENT(CoinPurse)

}  // namespace

using ::testing::ElementsAre;
using ::testing::IsEmpty;

class TweenTest : public GameTest {
protected:
    /// Changes `value` from its current value to `end`.
    Tween TweenTo(float end, float duration) {
        return Tween::Float({this, [this] { return value; }}, {this, [this](float now) { value = now; }}, end,
                            duration);
    }
    /// Returns a callback that appends the text to `notes`.
    OwnedDelegate<void()> Note(const char* text) {
        return {this, [this, text] { notes.push_back(text); }};
    }

    float value = 0;
    std::vector<std::string> notes;
};

TEST_F(TweenTest, FollowsEase) {
    const struct {
        Ease ease;
        float expectedAfterQuarter, expectedAfterThreeQuarters;
    } cases[] = {{Ease::Linear, 4, 12},
                 // Starts and ends slowly: 2 * t^2 in the first half.
                 {Ease::InOutQuad, 2, 14},
                 // Only ends slowly: 1 - (1 - t)^2.
                 {Ease::OutQuad, 7, 15},
                 // The default is `OutQuad`.
                 {Ease::Default, 7, 15}};
    for (const auto& test : cases) {
        // From 0 to 16 in a second.
        value = 0;
        TweenTo(16, 1).SetEase(test.ease);
        RunFrames(1, 0.25f);
        EXPECT_EQ(value, test.expectedAfterQuarter);
        RunFrames(2, 0.25f);
        EXPECT_EQ(value, test.expectedAfterThreeQuarters);
        RunFrames(1, 0.25f);
        EXPECT_EQ(value, 16);
    }
}

TEST_F(TweenTest, ReadsStartValueAfterDelayAndEndsOnce) {
    const Tween tween =
        TweenTo(20, 0.5f).SetEase(Ease::Linear).SetDelay(0.5f).OnComplete(Note("complete")).OnKill(Note("kill"));
    // Change the value during the delay. After the delay, the tween starts from there.
    RunFrames(1, 0.25f);
    EXPECT_TRUE(tween.IsPlaying());
    value = 10;
    RunFrames(2, 0.25f);
    EXPECT_EQ(value, 15) << "should be halfway between 10 and 20";

    // A complete tween is killed automatically. Killing it again, or restarting it, has no effect.
    RunFrames(5, 0.25f);
    tween.Kill();
    tween.Restart();
    RunFrames(1);
    EXPECT_EQ(value, 20);
    EXPECT_THAT(notes, ElementsAre("complete", "kill"));
    EXPECT_FALSE(tween.IsPlaying());
}

TEST_F(TweenTest, CountsExactlyBeyondFloatPrecision) {
    int32_t shown = 2'000'000'001;
    Tween::Int({this, [&] { return shown; }}, {this, [&](int32_t now) { shown = now; }}, 2'000'000'004, 1)
        .SetEase(Ease::Linear);
    RunFrames(1, 0.25f);
    EXPECT_EQ(shown, 2'000'000'002);
}

TEST_F(TweenTest, RotatesInShorterDirectionInWorldSpace) {
    Transform& parent = SceneObject::Create("parent").GetTransform();
    Transform& moved = SceneObject::Create("moved", &parent).GetTransform();
    parent.SetPosition({100, 0, 0});
    moved.SetEulerAngles({0, 350, 0});
    const Tween all = Tween::Sequence().SetEase(Ease::InOutQuad).OnComplete(Note("complete"));
    all.Insert(0, Tween::Move(moved, {108, 0, 0}, 1)).Insert(0, Tween::Rotate(moved, {0, 70, 0}, 1));
    RunFrames(1, 0.25f);
    // After a quarter of the time, `InOutQuad` has covered an eighth of the distance. It only applies to the whole
    // sequence: the tweens in it are linear.
    EXPECT_NEAR(moved.Position().x, 100 + 8 / 8, 1e-4f);
    // The shorter way from 350 to 70 degrees is a turn by 80 degrees. An eighth of it ends at 360 degrees.
    EXPECT_LT(Distance(moved.Forward(), Vector3::Forward()), 1e-4f);
    RunFrames(3, 0.25f);
    EXPECT_THAT(notes, ElementsAre("complete"));
}

TEST_F(TweenTest, RunsPartsOfSequenceInOrder) {
    const Tween all = Tween::Sequence().SetAutoKill(false);
    all.Insert(0, TweenTo(8, 0.5f).OnComplete(Note("first part complete")))
        .Insert(0.5f, TweenTo(4, 0.5f).SetEase(Ease::Linear))
        .Insert(0, all);
    EXPECT_EQ(TakeErrors().size(), 1u) << "a sequence can't contain itself";
    for (int round = 0; round < 2; ++round) {
        // After half its time, the first part has covered three quarters of the distance to 8, due to the default ease.
        // The second part is linear.
        for (const float expected : {6, 8, 6, 4}) {
            RunFrames(1, 0.25f);
            EXPECT_EQ(value, expected);
        }
        all.Restart();
        EXPECT_EQ(value, 0);
    }
    EXPECT_THAT(notes, ElementsAre("first part complete", "first part complete"));
}

TEST_F(TweenTest, EndsWithObjectOrOwner) {
    SceneObject &gone = SceneObject::Create("gone"), &pooled = SceneObject::Create("pooled");
    Transform& child = SceneObject::Create("child", &pooled.GetTransform()).GetTransform();
    // The first two tweens end when "gone" is destroyed: one changes this object, the other one calls its setter for
    // it. The third one is part of a sequence, and changes a child of "pooled".
    Tween::Scale(gone.GetTransform(), {}, 1).OnComplete(Note("complete")).OnKill(Note("scale"));
    Tween::Float(0, 1, 1, {&gone, [this](float) { notes.push_back("update"); }}).OnKill(Note("float"));
    Tween::Sequence().Insert(0, Tween::LocalMove(child, {9, 0, 0}, 1).OnKill(Note("move")));
    Tween::KillAll(pooled);
    EXPECT_THAT(notes, IsEmpty()) << "should leave the tween of the child alone";
    Tween::KillAll(pooled, /*withChildren=*/true);
    gone.DestroyImmediate();
    RunFrames(40);
    EXPECT_THAT(notes, ElementsAre("move", "scale", "float")) << "all must be killed, and none completed";
    EXPECT_EQ(child.LocalPosition().x, 0);
}

TEST_F(TweenTest, SurvivesCallbacksThatKillAndRestart) {
    // One tween is killed by its own setter. Another one restarts itself twice when it is complete, and also creates
    // many others, so that the list of tweens must grow. The setter of the third one throws an exception.
    Tween first, again;
    first = Tween::Float(0, 1, 0, {this, [&](float) { first.Kill(); }}).OnComplete(Note("killed tween completed"));
    again = TweenTo(1, 0).OnComplete({this, [&] {
                                          notes.push_back("complete");
                                          for (int i = 0; i < 100; ++i) TweenTo(1, 1);
                                          if (notes.size() < 3) again.Restart();
                                      }});
    Tween::Float(0, 1, 1, {this, [](float) { throw Error("broken"); }});
    RunFrames(5);
    EXPECT_THAT(notes, ElementsAre("complete", "complete", "complete"));
    EXPECT_EQ(TakeErrors().size(), 1u) << "the exception should be logged once, because it kills its tween";
}

TEST_F(TweenTest, ComponentRestartsAndCallsReceiver) {
    SceneObject& purse =
        ObjectTemplate::Parse(R"({"name": "Purse", "components": [{"class": "CoinPurse"}], "children": [
        {"name": "Goal", "position": [8, 0, 0]},
        {"name": "Coin", "components": [{"class": "TweenAnimation", "kind": "move", "endAt": "Goal", "ease": "linear",
                                         "onComplete": "OnComplete", "receiver": "."}]}]})",
                              "purse")
            ->Instantiate();
    SceneObject& coin = purse.GetTransform().Find("Coin")->Object();
    auto& flight = *coin.GetComponent<TweenAnimation>();
    for (int round = 0; round < 2; ++round) {
        // The coin flies to x = 8 in one second, the default duration.
        RunFrames(1, 0.25f);
        EXPECT_EQ(coin.GetTransform().Position().x, 2);
        RunFrames(3, 0.25f);
        EXPECT_FALSE(coin.ActiveSelf()) << "`CoinPurse::OnComplete` must deactivate the coin";
        coin.SetActive(true);
        flight.Rewind();
        flight.CreateTween();
        flight.Restart();
    }
}

}  // namespace Quillory
