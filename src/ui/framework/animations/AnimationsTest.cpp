/*
 * Builds small objects from JSON, runs them in fixed 0.05-second frames and checks the visible
 * result of the UI animation components: playing clips, scales, positions, animator states and
 * active flags. Each test opens its object, triggers it by script, pointer or direct call, then
 * lets time pass before it checks. The times are chosen to fall clearly inside or beyond the clip
 * lengths given in the JSON, so changing a length means changing the waits too.
 */
#include "engine/animation/Animation.h"
#include "engine/animation/Animator.h"
#include "engine/content/AssetObject.h"
#include "engine/text/Text.h"
#include "engine/ui/RectTransform.h"
#include "ui/framework/animations/AnimationPlayers.h"
#include "ui/framework/testing/WindowTest.h"

namespace Quillory {

class UIAnimationsTest : public WindowTest {
protected:
    /// Opens a button whose animator has the states "Normal" and "Selected". In scripts, it is `button`.
    Animator& OpenAnimatedButton() {
        // The asset is stored before the button opens, because the button's JSON refers to the
        // controller by the name "States".
        AssetPaths::Put("States", ReadAsset<AnimatorController>(R"({
            "parameters": {"IsPressed": "bool", "IsSelected": "bool", "Pressed": "trigger"},
            "layers": {"Base": {"states": {"Normal": {}, "Selected": {}}, "transitions": [
                {"from": "Normal", "to": "Selected", "when": "IsSelected"},
                {"from": "Selected", "to": "Normal", "when": "!IsSelected"}]}}})"));
        Open(R"({"name": "B", "rect": {}, "Image": {}, "ButtonAnimation": {}, "Animator": {"controller": "States"}})");
        Eval("button = Get('B', 'ButtonAnimation')");
        return At<Animator>("W/B");
    }
    /// Runs frames for the given time.
    void Pass(float seconds) { RunFrames(ToInt(seconds * 20 + 0.5f), 0.05f); }
    // Reads only the x axis, which is enough because the tests scale uniformly.
    float ScaleAt(std::string_view path) const { return ObjectAt(path).GetTransform().LocalScale().x; }
};

TEST_F(UIAnimationsTest, QueuedClipsPlayInOrderAndLoopEndsWithNextOne) {
    Open(R"({"name": "A", "AnimationHelper": {}, "Animation": {"playAutomatically": false, "clips": [
        {"name": "In", "length": 0.5}, {"name": "Idle", "length": 0.2, "loop": true}, {"name": "Out", "length": 0.5}]}})");
    // "In" and "Out" last half a second. "Idle" repeats until another clip follows.
    Animation& player = At<Animation>("W/A");
    Eval("helper = Get('A', 'AnimationHelper') helper:PlayAnimation('In') helper:PlayAnimation('Idle')");
    // 0.3 seconds are 6 frames (0.3 * 20 + 0.5 = 6.5, cut to 6), so "In" is still within its 0.5
    // seconds.
    Pass(0.3f);
    EXPECT_TRUE(player.IsPlaying("In"));
    Pass(2);
    EXPECT_TRUE(player.IsPlaying("Idle"));

    // Hide the object for a moment.
    ObjectAt("W/A").SetActive(false);
    ObjectAt("W/A").SetActive(true);
    Pass(1);
    EXPECT_TRUE(player.IsPlaying("Idle")) << "should continue";

    Eval("helper:PlayAnimation('Out')");
    // "Out" has 0.5 seconds, so after 0.4 it must have replaced the loop but not ended yet.
    Pass(0.4f);
    EXPECT_TRUE(player.IsPlaying("Out"));
    Pass(1);
    EXPECT_FALSE(player.IsPlaying());
}

TEST_F(UIAnimationsTest, OnlyDifferentTextPlaysClip) {
    Open(R"({"name": "T", "Text": {"text": "old"}, "AnimationText": {}, "Animation": {"clips": [
            {"length": 0.5, "events": [{"time": 0.2, "call": "OnStartChangeText"}]}]}})");
    At<AnimationText>("W/T").Play("new");
    EXPECT_TRUE(At<Animation>("W/T").IsPlaying());
    Pass(1);
    // The first clip lasts 0.5 seconds and is over by now, so a playing clip could only come from
    // this second call with the same text.
    At<AnimationText>("W/T").Play("new");
    EXPECT_FALSE(At<Animation>("W/T").IsPlaying());
    EXPECT_EQ(At<Text>("W/T").GetText(), "new");
}

TEST_F(UIAnimationsTest, ClipScalesAllChildrenExceptBlack) {
    Open(
        R"({"name": "S", "AnimationController": {}, "children": [{"name": "Black"}, {"name": "Panel", "scale": [2, 2, 2]}],
             "Animation": {"clips": [{"tracks": {".": {"AnimationController.scale": [[0, 1], [0.5, 0.25]]}}}]}})");
    // The clip starts by itself and moves the controller's `scale` from 1 to 0.25 in half a
    // second. `LateUpdate` passes it on to the children.
    Pass(1);
    EXPECT_EQ(ScaleAt("W/S/Panel"), 2 * 0.25f);
    EXPECT_EQ(ScaleAt("W/S/Black"), 1);
    // No frame runs between this call and the check, so `Reset` itself must restore the scale of
    // 2.
    At<AnimationController>("W/S").Reset();
    EXPECT_EQ(ScaleAt("W/S/Panel"), 2);
}

TEST_F(UIAnimationsTest, TouchesAndScriptsPressAnimatedButton) {
    Animator& animator = OpenAnimatedButton();
    ui.PressAt(UIDriver::MiddleOf(ObjectAt("W/B")));
    EXPECT_TRUE(animator.GetBool("IsPressed"));
    ui.Release();
    EXPECT_FALSE(animator.GetBool("IsPressed"));

    Eval("button:OnPointerDown(nil)");
    EXPECT_TRUE(animator.GetBool("IsPressed"));
    Eval("button:OnPointerUp(nil)");
    EXPECT_FALSE(animator.GetBool("IsPressed"));
}

TEST_F(UIAnimationsTest, ScriptsSelectAnimatedButton) {
    Animator& animator = OpenAnimatedButton();
    // `Selected` uses the transition to another state, `RefreshState` jumps to it.
    for (const auto& [call, state] : {std::pair("Selected(true)", "Selected"),
                                      {"RefreshState(false)", "Normal"},
                                      {"RefreshState(true)", "Selected"},
                                      {"Selected(false)", "Normal"}}) {
        // The expected states alternate, so each call has to change the state that the previous
        // one left behind.
        Eval(std::string("button:") + call);
        // `RefreshState` only stores a state name, so frames must run before the animator can show
        // it.
        Pass(1);
        EXPECT_TRUE(animator.GetCurrentAnimatorStateInfo(0).IsName(state)) << call;
    }
}

TEST_F(UIAnimationsTest, PressPlaysClip) {
    Open(R"({"name": "P", "Image": {}, "PressDown": {"m_Aniamtor": "P"}, "Animation": {"playAutomatically": false,
             "clips": [{"name": "Pressed", "tracks": {".": {"scale": [[0, 2], [0.2, 3]]}}}]}})");
    EXPECT_EQ(ScaleAt("W/P"), 2) << "the clip should stay at its start until the button is pressed";
    // `PressDown` sampled the clip at time 0 when it was enabled, which gave the scale of 2. Only
    // the press plays it on to 3.
    ui.TapAt(UIDriver::MiddleOf(ObjectAt("W/P")));
    Pass(0.5f);
    EXPECT_EQ(ScaleAt("W/P"), 3);
}

TEST_F(UIAnimationsTest, SlideStartsAgainAtItsEnd) {
    // The object slides by 100 units per second.
    Open(R"({"name": "M", "rect": {}, "UI_PosMoveAnim": {"PosTo": [100, 0], "AnimSpeed": 1}})");
    // Start to measure in the middle of the way.
    Pass(0.5f);
    // `Update` sets the position before it advances `t`, so the position lags by one frame.
    // Comparing with a measured x instead of a fixed one cancels this lag.
    const float x = At<RectTransform>("W/M").AnchoredPosition().x;
    Pass(0.25f);
    EXPECT_NEAR(At<RectTransform>("W/M").AnchoredPosition().x, x + 25, 0.1f);
    // Together with the 0.25 seconds above, this is one full cycle of 1 second, so `t` wraps round
    // to the same value.
    Pass(0.75f);
    EXPECT_NEAR(At<RectTransform>("W/M").AnchoredPosition().x, x, 0.1f);
}

TEST_F(UIAnimationsTest, CoinsFlyAfterOpeningAnimationAndCanFlyAgain) {
    // With `autoPlay` off, the coin moves only when `StartMoves` restarts its tween. At its end,
    // the tween calls `OnComplete` on "C", which hides the coin.
    Open(R"({"name": "C", "Animation": {"playAutomatically": false, "clips": [{"length": 0.5}]},
        "CurrencyCollectAnim": {"m_OpenAnimation": "C", "m_Currencys": ["C/Coin"]}, "children": [{"name": "Coin",
        "TweenAnimation": {"end": [100, 0, 0], "duration": 0.5, "autoPlay": false, "onComplete": "OnComplete",
                           "receiver": "C"}}]})");
    const SceneObject& coin = ObjectAt("W/C/Coin");
    const auto coinX = [&] { return coin.GetTransform().LocalPosition().x; };
    // The opening animation lasts half a second.
    const auto playOpening = [&] {
        Eval("Get('C', 'CurrencyCollectAnim'):Play()");
        Pass(0.4f);
        EXPECT_TRUE(coin.ActiveSelf());
    };
    // Then the coin flies from 0 to 100 within half a second, and disappears.
    const auto expectFlight = [&] {
        // About 0.8 seconds after `Play`, the opening has ended and the coin is roughly 0.3
        // seconds into its flight.
        Pass(0.4f);
        EXPECT_GT(coinX(), 0);
        EXPECT_LT(coinX(), 100);
        Pass(0.5f);
        EXPECT_EQ(coinX(), 100);
        EXPECT_FALSE(coin.ActiveSelf());
    };

    playOpening();
    EXPECT_EQ(coinX(), 0) << "should wait for the animation";
    expectFlight();

    // The position isn't checked here, because the coin stays at 100 until `StartMoves` rewinds it
    // after the opening animation.
    playOpening();
    expectFlight();
}

}  // namespace Quillory
