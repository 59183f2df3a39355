#include <source_location>

#include "engine/render/MeshRenderer.h"
#include "engine/text/Text.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/testing/UITest.h"
#include "ui/framework/tweens/CCActionMgr.h"
#include "ui/framework/tweens/CCFunction.h"
#include "ui/framework/tweens/Tweeners.h"
#include "ui/framework/tweens/ValueActions.h"

namespace Quillory {

using ::testing::ElementsAre;
using ::testing::FloatNear;
using ::testing::Pointwise;

class ActionsTest : public UITest {
protected:
    ActionsTest() {
        // Create the manager first, because its host object isn't updated until the next frame.
        CCActionMgr::Instance();
        RunFrames(1);
    }

    static Transform& NewTransform(const Vector3& position = {}) {
        Transform& transform = SceneObject::Create("Thing").GetTransform();
        transform.SetPosition(position);
        return transform;
    }
    static Vector3 Position(const Transform& transform) { return transform.Position(); }
    /// Starts an action that takes a second, on an object at (1, 2, 3). Expects that `read` returns `middle` after half
    /// a second, and `end` after the action has ended.
    void ExpectValues(Vector3 (*read)(const Transform&), const std::function<CCFunction::Action(Transform*)>& start,
                      const Vector3& middle, const Vector3& end,
                      std::source_location caller = std::source_location::current()) {
        const ::testing::ScopedTrace trace(caller.file_name(), int(caller.line()), "called here");
        Transform& transform = NewTransform({1, 2, 3});
        int completions = 0;
        start(&transform)->OnComplete = {this, [&] { ++completions; }};
        RunFrames(2, 0.25f);
        EXPECT_LT(Distance(read(transform), middle), 1e-3f);
        RunFrames(4, 0.25f);
        EXPECT_LT(Distance(read(transform), end), 1e-3f);
        EXPECT_EQ(completions, 1);
    }
    /// Runs the given number of frames, each 0.25 seconds long. Calls `read` after each frame, and returns the results.
    template <class Read>
    auto Watch(int frames, Read&& read) {
        std::vector<std::decay_t<decltype(read())>> results;
        for (int i = 0; i < frames; ++i) {
            RunFrames(1, 0.25f);
            results.push_back(read());
        }
        return results;
    }
    static float LocalX(const Transform& transform) { return transform.LocalPosition().x; }
    /// Plays this component, a tweener. Expects that `read` returns these values after frames of 0.25 seconds.
    void ExpectFrames(const std::string& tweener, float (*read)(const Transform&), const std::vector<float>& expected) {
        SceneObject& object = Make(Format(R"({{"name": "Thing", "rect": {{}}, {0}}})", tweener));
        object.GetComponent<CCTweener>()->PlayForward();
        const auto readObject = [&] { return read(object.GetTransform()); };
        EXPECT_THAT(Watch(int(expected.size()), readObject), Pointwise(FloatNear(1e-5f), expected)) << tweener;
        object.DestroyImmediate();
    }
};

TEST_F(ActionsTest, ActionsMoveScaleAndTurn) {
    using namespace CCFunction;
    constexpr auto readScale = [](const Transform& t) { return t.LocalScale(); };
    constexpr auto readForward = [](const Transform& t) { return t.Forward(); };
    ExpectValues(&Position, [](Transform* t) { return MoveToY(t, 6, 1); }, {1, 4, 3}, {1, 6, 3});
    ExpectValues(&Position, [](Transform* t) { return MoveZ(t, 10, 20, 1); }, {1, 2, 15}, {1, 2, 20});
    ExpectValues(readScale, [](Transform* t) { return ScaleToX(t, 3, 1); }, {2, 1, 1}, {3, 1, 1});
    ExpectValues(readForward, [](Transform* t) { return RotationY(t, 350, 10, 1); }, {0, 0, -1}, {0.1736f, 0, 0.9848f});
}

TEST_F(ActionsTest, ActionsFollowCurves) {
    using namespace CCFunction;
    const std::vector<Vector3> noPoints, points = {{0, 0, 0}, {8, 0, 0}, {0, 0, 8}};
    const Vector2 start, end{10, 0};
    ExpectValues(&Position, [](Transform* t) { return Jump(t, {100, 0}, 20, 1, 1); }, {51, -18, 3}, {101, 2, 3});
    ExpectValues(&Position, [&](Transform* t) { return BezierMove(t, start, end, true, 1); }, {5, 0.5f, 0}, {10, 0, 0});
    ExpectValues(&Position, [&](Transform* t) { return BezierMove(t, points, 1); }, {3, 0, 4}, {0, 0, 8});
    ExpectValues(&Position, [&](Transform* t) { return BezierMove(t, noPoints, 1); }, {1, 2, 3}, {1, 2, 3});
}

TEST_F(ActionsTest, ActionsMoveElementsOfWindows) {
    using namespace CCFunction;
    const std::vector<Vector2> points = {{0, 0}, {4, 0}};
    constexpr auto rectOf = [](Transform* t) { return &RectTransform::Require(t->Object()); };
    ExpectValues(&Position, [&](Transform* t) { return UIMoveToX(rectOf(t), 9, 1); }, {5, 2, 3}, {9, 2, 3});
    ExpectValues(&Position, [&](Transform* t) { return UIBezierMove(rectOf(t), points, 1); }, {3, 0, 3}, {4, 0, 3});
}

TEST_F(ActionsTest, ActionsFadeAndTint) {
    using namespace CCFunction;
    constexpr auto readAlpha = [](const Transform& t) { return Vector3{CanvasGroup::AlphaAt(t), 0, 0}; };
    ExpectValues(readAlpha, [](Transform* t) { return UIAlpha(t, 0, 1); }, {0.5f, 0, 0}, {});

    constexpr auto readColor = [](const Transform& t) { return Vector3{getColor(t).r, getColor(t).g, getColor(t).b}; };
    const auto fadeGreen = [](Transform* t) {
        t->Object().AddComponent<MeshRenderer>().SetSharedMaterial(std::make_shared<Material>());
        return ColorGTO(t, 0, 1);
    };
    ExpectValues(readColor, fadeGreen, {1, 0.5f, 1}, {1, 0, 1});
}

TEST_F(ActionsTest, RejectsMissingTarget) {
    EXPECT_FALSE(CCFunction::Delay(nullptr, {}, 1));
    EXPECT_EQ(TakeErrors(), std::vector<std::string>{"传入 Transfrom 为空 请检查"});
}

TEST_F(ActionsTest, ActionsFollowTheirOwnOrGlobalTimeScale) {
    Transform &fast = NewTransform(), &spared = NewTransform(), &global = NewTransform();
    CCFunction::MoveToX(&fast, 8, 2);
    CCFunction::MoveToX(&spared, 8, 2);
    CCFunction::MoveToX(&global, 8, 2)->isTimeScale = true;
    // Double the speed of all actions except those of `spared`: the first argument is the one to leave out. Instead of
    // this, `global` follows the global time scale.
    CCExtension::SetTimeScale(spared, 2);
    CCExtension::SetGlobalTimeScale(0.5f);
    // At normal speed, an object moves by 1 per frame. The time scale of an action doesn't apply to its first frame,
    // but the global one does.
    const auto expectNext = [&](float nextFast, float nextSpared, float nextGlobal) {
        RunFrames(1, 0.25f);
        EXPECT_EQ(fast.Position().x, nextFast);
        EXPECT_EQ(spared.Position().x, nextSpared);
        EXPECT_EQ(global.Position().x, nextGlobal);
    };
    expectNext(1, 1, 0.5f);
    expectNext(3, 2, 1);
    expectNext(5, 3, 1.5f);
    expectNext(7, 4, 2);
}

TEST_F(ActionsTest, PausedOrStoppedActionStandsStill) {
    Transform& thing = NewTransform();
    const auto move = CCFunction::MoveToX(&thing, 8, 2);
    const auto readX = [&] { return thing.Position().x; };
    EXPECT_THAT(Watch(2, readX), ElementsAre(1, 2));
    move->Pause();
    EXPECT_THAT(Watch(1, readX), ElementsAre(2));
    move->Resume();
    EXPECT_THAT(Watch(1, readX), ElementsAre(3));
    CCExtension::StopAllAction(thing);
    EXPECT_THAT(Watch(1, readX), ElementsAre(3));
}

TEST_F(ActionsTest, GroupEndsWithItsLongestAction) {
    Transform& thing = NewTransform();
    const auto group = CCSpawn::Create({CCMove::Create({}, {4, 0, 0}, 0.5f), CCScale::Create({}, {4, 4, 4}, 1)});
    CCExtension::RunAction(thing, group);
    // The time scale has no effect on groups.
    CCExtension::SetTimeScale(/*exclude=*/NewTransform(), 2);
    RunFrames(3, 0.25f);
    EXPECT_FALSE(group->IsEnd());
    RunFrames(1, 0.25f);
    EXPECT_TRUE(group->IsEnd());
    EXPECT_EQ(thing.Position().x, 4);
}

TEST_F(ActionsTest, ActionThatRestartsItselfDoesNotBlockFrame) {
    Transform& thing = NewTransform();
    // An action without a duration, which starts itself again at its end.
    int repeats = 0;
    std::function<void()> repeat;
    const auto onEnd = [&] {
        ++repeats;
        repeat();
    };
    repeat = [&] { CCFunction::Delay(&thing, {this, onEnd}, 0); };
    repeat();
    RunFrames(1, 0.25f);
    EXPECT_EQ(repeats, 2) << "the second action should run in the same frame, and the third one in the next";
    RunFrames(1, 0.25f);
    EXPECT_EQ(repeats, 4);
}

TEST_F(ActionsTest, ActionsContinueAfterCallbackDestroysTargetAndThrows) {
    Transform &doomed = NewTransform(), &other = NewTransform();
    const auto destroyAndThrow = [&] {
        doomed.Object().DestroyImmediate();
        throw Error("broken");
    };
    CCFunction::Delay(&other, {this, destroyAndThrow}, 0);
    CCFunction::MoveToX(&doomed, 1, 0)->OnComplete = {this, [] { ADD_FAILURE() << "should stop with its target"; }};
    CCFunction::MoveToX(&other, 4, 1);
    EXPECT_THAT(Watch(2, [&] { return other.Position().x; }), ElementsAre(1, 2));
    EXPECT_EQ(TakeErrors().size(), 1u);
}

TEST_F(ActionsTest, DestroyedHostStopsAllActionsUntilNextOneStarts) {
    Transform& thing = NewTransform();
    CCFunction::MoveToX(&thing, 4, 1);
    RunFrames(2, 0.25f);
    // All actions are updated by this object. The next action creates it again.
    CCFunction::Delay(&thing, {this, [] { SceneObject::Find("CCGameObject")->DestroyImmediate(); }}, 0);
    EXPECT_THAT(Watch(2, [&] { return thing.Position().x; }), ElementsAre(3, 3));
    CCFunction::MoveToX(&thing, 0, 0.25f);
    RunFrames(2, 0.25f);
    EXPECT_EQ(thing.Position().x, 0);
}

// The names of the styles are misleading. Only a `CCTweenScale` really moves back and forth with "pingPong". If another
// movement follows, it starts in the frame in which the previous one ends. The end value is then never visible.

TEST_F(ActionsTest, StyleOnceStaysAtEnd) {
    ExpectFrames(R"("CCTweenPosition": {"isUI": true, "ToPosition": [4, 0, 0], "MoveTime": 0.5, "style": "once"})",
                 &LocalX, {2, 4, 4, 4});
}

TEST_F(ActionsTest, StyleRepeatedlyPlaysOnceBackwards) {
    ExpectFrames(
        R"("CCTweenPosition": {"isUI": true, "ToPosition": [4, 0, 0], "MoveTime": 0.5, "style": "repeatedly"})",
        &LocalX, {2, 0, 0, 0});
    ExpectFrames(R"("CCTweenBezier": {"usingPos": true, "V2Pos": [[0, 0], [4, 0]], "style": "repeatedly"})", &LocalX,
                 {1, 0, 0});
}

TEST_F(ActionsTest, StyleLoopRepeatsMovement) {
    ExpectFrames(R"("CCTweenPosition": {"isUI": true, "ToPosition": [3, 0, 0], "MoveTime": 0.75, "style": "loop"})",
                 &LocalX, {1, 2, 1, 2, 1, 2});
}

TEST_F(ActionsTest, StylePingPongPlaysForwardsOnceAndThenBackwards) {
    ExpectFrames(R"("CCTweenPosition": {"isUI": true, "ToPosition": [4, 0, 0], "style": "pingPong"})", &LocalX,
                 {1, 2, 3, 3, 2, 1, 3, 2, 1});
    constexpr auto readAlpha = [](const Transform& transform) { return CanvasGroup::AlphaAt(transform); };
    ExpectFrames(R"("CCTweenAlpha": {"StartAlpha": 1, "style": "pingPong"})", readAlpha,
                 {0.75f, 0.5f, 0.25f, 0.25f, 0.5f, 0.75f, 0.25f});
}

TEST_F(ActionsTest, StylePingPongMovesScaleBackAndForth) {
    constexpr auto readScale = [](const Transform& transform) { return transform.LocalScale().x; };
    ExpectFrames(R"("CCTweenScale": {"FormScale": [1, 1, 1], "ToScale": [5, 1, 1], "style": "pingPong"})", readScale,
                 {2, 3, 4, 4, 3, 2, 2, 3, 4});
}

TEST_F(ActionsTest, LabelsShowCountingAndTyping) {
    Text& label =
        *Make(
             R"({"name": "Count", "Text": {}, "CCTweenNumber": {"IsStartRun": true, "endNumber": -10, "duration": 1}})")
             .GetComponent<Text>();
    const auto text = [&] { return label.GetText(); };
    EXPECT_THAT(Watch(5, text), ElementsAre("-2", "-5", "-7", "-10", "-10"));
    label.GetComponent<CCTweener>()->PlayReverse();
    EXPECT_THAT(Watch(1, text), ElementsAre("-10")) << "the tweener should only play once";

    // The emoji has two UTF-16 units. It appears with the second one.
    CCFunction::Typewriting(&label, "a😀b", 1);
    EXPECT_THAT(Watch(4, text), ElementsAre("a", "a", "a😀", "a😀b"));
    const auto typing = CCFunction::Typewriting(&label, "xyz", 0.75f);
    RunFrames(1, 0.25f);
    typing->Stop();
    EXPECT_THAT(Watch(2, text), ElementsAre("x", "x"));
}

}  // namespace Quillory
