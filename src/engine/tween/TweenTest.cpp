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
    const std::tuple<Ease, float, float> cases[] = {
        {Ease::Default, 7, 15}, {Ease::Linear, 4, 12}, {Ease::InOutQuad, 2, 14}, {Ease::OutQuad, 7, 15}};
    for (const auto& [ease, early, late] : cases) {
        value = 0;
        TweenTo(16, 1).SetEase(ease);
        RunFrames(1, 0.25f);
        EXPECT_EQ(value, early);
        RunFrames(2, 0.25f);
        EXPECT_EQ(value, late);
        RunFrames(1, 0.25f);
        EXPECT_EQ(value, 16);
    }
}

TEST_F(TweenTest, ReadsStartValueAfterDelayAndEndsOnce) {
    const Tween tween =
        TweenTo(20, 0.5f).SetEase(Ease::Linear).SetDelay(0.5f).OnComplete(Note("complete")).OnKill(Note("kill"));
    RunFrames(1, 0.25f);
    EXPECT_TRUE(tween.IsPlaying());
    value = 10;
    RunFrames(2, 0.25f);
    EXPECT_EQ(value, 15);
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
    EXPECT_NEAR(moved.Position().x, 101, 1e-4f);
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
    Tween::Scale(gone.GetTransform(), {}, 1).OnComplete(Note("complete")).OnKill(Note("scale"));
    Tween::Float(0, 1, 1, {&gone, [this](float) { notes.push_back("update"); }}).OnKill(Note("float"));
    Tween::Sequence().Insert(0, Tween::LocalMove(child, {9, 0, 0}, 1).OnKill(Note("move")));
    Tween::KillAll(pooled);
    EXPECT_THAT(notes, IsEmpty());
    Tween::KillAll(pooled, true);
    gone.DestroyImmediate();
    RunFrames(40);
    EXPECT_THAT(notes, ElementsAre("move", "scale", "float")) << "all must be killed, and none completed";
    EXPECT_EQ(child.LocalPosition().x, 0);
}

TEST_F(TweenTest, SurvivesCallbacksThatKillAndRestart) {
    Tween first, again;
    first = Tween::Float(0, 1, 0, {this, [&](float) { first.Kill(); }}).OnComplete(Note("killed tween completed"));
    again = TweenTo(1, 0).OnComplete({this, [&] {
                                          notes.push_back("restart");
                                          for (int i = 0; i < 100; ++i) TweenTo(1, 1);
                                          if (notes.size() < 3) again.Restart();
                                      }});
    Tween::Float(0, 1, 1, {this, [](float) { throw Error("broken"); }});
    RunFrames(5);
    EXPECT_THAT(notes, ElementsAre("restart", "restart", "restart"));
    EXPECT_EQ(TakeErrors().size(), 1u);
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
