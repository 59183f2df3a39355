#include "battle/events/TipEvents.h"
#include "core/events/RaiseEvent.h"
#include "core/managers/SimpleMgrContainer.h"
#include "engine/render/Camera.h"
#include "engine/shapes/ShapePass.h"
#include "engine/testing/GameTest.h"
#include "engine/text/Text.h"
#include "engine/time/Time.h"
#include "protocol/messages/TablesQToW.h"
#include "render/vectorgraph/VectorGraphAnim.h"
#include "render/vectorgraph/VectorGraphOperation.h"
#include "ui/battleinfo/tips/BattleTipsController.h"
#include "ui/hud/buttons/CoolDownButton.h"
#include "ui/hud/common/FPS.h"
#include "ui/hud/common/IngamePlayerInfoView.h"
#include "ui/hud/tips/KillTipsController.h"
#include "ui/hud/views/SkillItemView.h"
#include "ui/hud/weapon/Crosshair.h"

namespace Quillory {

class HudComponentsTest : public GameTest {
protected:
    template <class T>
    static T& Make(SceneObject* parent = nullptr, const char* name = "Part") {
        SceneObject& object = SceneObject::Create(name);
        if (parent) object.GetTransform().SetParent(&parent->GetTransform(), false);
        return object.GetOrAddComponent<T>();
    }
};

/// The player's skill needs 100 energy. The server reports how much the skill has regained.
class SkillTimerTest : public HudComponentsTest {
protected:
    static constexpr float kNothing = -1, kStep = 0.1f;
    static constexpr int32_t kFullEnergy = 100;

    void RunFor(float seconds) {
        const auto steps = std::lround(seconds / kStep);
        for (int i = 0; i < steps; ++i) {
            RunFrames(2, kStep / 2);
            timer.Update();
        }
    }

    float shownPartLeft = kNothing;
    int ends = 0;
    CoolDownSkillButton timer{&Make<SkillItemView>(),
                              {this, [this](SkillItemView&, float partLeft) { shownPartLeft = partLeft; }},
                              {this, [this](SkillItemView&) { ++ends; }}};
};

TEST_F(SkillTimerTest, FollowsReportsAndPredictsLateOnes) {
    constexpr int32_t kRefillSeconds = 10;
    timer.StartCD(kFullEnergy, kRefillSeconds, /*curEnergyNum=*/0);
    RunFor(2);
    EXPECT_EQ(shownPartLeft, kNothing) << "should wait for the server's first report";

    // The server reports 50 energy. From the next step on, the display moves there within a second.
    timer.SetCurEnergyValue(50);
    RunFor(kStep + 0.5f);
    EXPECT_NEAR(shownPartLeft, 0.75, 0.01) << "should be halfway from 0 to 50 energy";

    // No further report arrives. 1.2 s after the start of that movement, the display continues at the speed of the
    // refill.
    RunFor(0.7f + 2);
    EXPECT_NEAR(shownPartLeft, 0.3, 0.02) << "should have continued from 50 to 70 energy in 2 s";
    EXPECT_EQ(ends, 0);
    RunFor(4);
    EXPECT_EQ(ends, 1);
}

TEST_F(SkillTimerTest, RepeatedReportsOfNoEnergyDoNotEndCooldown) {
    // This happens if the player uses another skill on a slow connection.
    timer.StartCD(kFullEnergy, /*recoverValueTime=*/1, /*curEnergyNum=*/0);
    for (int report = 0; report < 2; ++report) {
        RunFor(0.3f);
        timer.SetCurEnergyValue(0);
    }
    RunFor(1);
    timer.SetCurEnergyValue(25);
    RunFor(0.6f);
    EXPECT_EQ(ends, 0);
}

TEST_F(HudComponentsTest, ButtonTimerCountsDownSeconds) {
    std::string calls;
    CoolDownButton timer({this, [&](int32_t left) { calls += std::to_string(left); }}, nullptr,
                         {this, [&] { calls += "!"; }});
    timer.StartCD(3);
    for (int i = 0; i < 50; ++i) {
        clock.Advance(0.1);
        timer.Update();
    }
    EXPECT_EQ(calls, "3210!");
}

TEST_F(HudComponentsTest, LongFramesCountAsJanks) {
    FPS::FpsSample sample;
    sample.Begin();
    // A frame that takes much longer than the three before it is a jank. The kind depends on its length: 2 from 125 ms
    // on, 1 from 42 ms on, otherwise 0.
    constexpr float kUsual = 0.016f, kJank2 = 0.2f, kJank1 = 0.05f, kJank0 = 0.03f, kShort = 0.008f;
    for (const float unusual : {kUsual, kJank2, kJank1, kJank0, kShort}) {
        for (const float frame : {unusual, kUsual, kUsual, kUsual}) sample.Update(frame);
    }
    sample.End();
    EXPECT_EQ(sample.Jank0, 1);
    EXPECT_EQ(sample.Jank1, 1);
    EXPECT_EQ(sample.Jank2, 1);
    EXPECT_EQ(sample.TotalFrame(), 5 * 4);
    EXPECT_EQ(sample.AvgFps(), 37) << "20 frames took 0.544 s";
    EXPECT_EQ(sample.MinFpsTime(), 0.001f) << "times below 10 ms should be reported as 1 ms";
    EXPECT_EQ(sample.MaxFpsTime(), kJank2);

    // The component measures the actual frame rate.
    Make<FPS>();
    RunFrames(20, 1 / 60.f);
    EXPECT_EQ(FPS::Value(), 60);
}

/// A crosshair whose radius is 20 at rest. Its animation starts after a delay of two steps, and then changes the radius
/// for two steps, by up to 3.
class CrosshairAnimationTest : public HudComponentsTest {
protected:
    // The distance of the target only scales the radius at rest, not the offset that the animation adds to it.
    static constexpr float kRadius = 10, kDistanceRatio = 2, kRest = kRadius * kDistanceRatio;
    static constexpr float kMaxOffset = 3, kSpeed = 8, kStep = 0.25f;

    CrosshairAnimationTest() {
        figure.radius = kRadius;
        offset.controlVecGraphDrawers = {&figure};
        offset.controllerType = anim.animTpye = VectorGraphyControlType::Radius;
        offset.maxValue = kMaxOffset;
        anim.operationGraphDatas = {&offset};
        // The speed is constant, and so is the factor by which it is multiplied.
        anim.animSpeedCurve = Curve({{0, kSpeed}});
        anim.animSpeedScaleCure = Curve({{0, 1}});
        anim.delayTime = anim.animTime = 2 * kStep;
        anim.Init(VecGraph_AnimsType::ShootScatter);
        figure.Init(nullptr);
    }

    /// Runs one step of an animation. Returns whether it has finished.
    bool Finishes(VecGraph_AnimsType type) { return anim.UpdateAnim(type, kStep) == VectorGraphyAnimStatus::Finished; }
    float Radius() const { return figure.GetCurRadiusByDistanceRatio(kDistanceRatio); }

    VectorGraphDrawer& figure = Make<VectorGraphDrawer>();
    VectorGraphDrawersData& offset = Make<VectorGraphDrawersData>();
    VectorGraphAnim& anim = Make<VectorGraphAnim>();
};

TEST_F(CrosshairAnimationTest, ShotWidensCrosshairAfterDelay) {
    for (const float radius : {kRest, kRest, kRest + kSpeed * kStep, kRest + kMaxOffset}) {
        EXPECT_FALSE(Finishes(VecGraph_AnimsType::ShootScatter));
        EXPECT_EQ(Radius(), radius);
    }
    EXPECT_TRUE(Finishes(VecGraph_AnimsType::ShootScatter));
}

TEST_F(CrosshairAnimationTest, NarrowingNeverFinishes) {
    for (int i = 0; i < 5; ++i) Finishes(VecGraph_AnimsType::ShootScatter);  // Widen the crosshair first.
    anim.animSpeedCurve = Curve({{0, -kSpeed}});
    anim.PlayAnim();
    for (int i = 0; i < 20; ++i) EXPECT_FALSE(Finishes(VecGraph_AnimsType::ShootShrink));
    EXPECT_EQ(Radius(), kRest);
}

TEST_F(HudComponentsTest, PreviewDrawsAllShapesWithoutInit) {
    Camera& camera = Make<Camera>();
    auto& graph = Make<VectorGraphOperation>();
    graph.vectorGraphDrawers = {&Make<VectorGraphDrawer>(), nullptr, &Make<VectorGraphDrawer>()};
    graph.SetUpdateCnt(1);
    graph.EditorDrawShapes(camera);
    EXPECT_EQ(ShapePass::Of(camera).List().shapes.size(), 2u);
}

TEST_F(HudComponentsTest, CrosshairStreakAndPlayerCellShowValues) {
    // The radius of a crosshair is the distance of its parts from the centre.
    auto& cross = Make<Crosshair>();
    cross.m_Left = &Make<RectTransform>(&cross.Object());
    cross.SetRadius(12);
    EXPECT_EQ(cross.m_Left->GetTransform().LocalPosition(), (Vector3{-12, 0, 0}));

    // The view for streaks finds the label of each of its animations. One of them is missing.
    auto& streaks = Make<ContinuousKillTipsView>();
    Text& number = Make<Text>(&Make<RectTransform>(&streaks.Object(), "Text").Object(), "Num");
    streaks.Anime_MultiKill = {&streaks.Object(), nullptr};
    streaks.CreateView(streaks.Object());
    for (const HudText& text : streaks.Text_MultiKill) text.SetText("7");
    EXPECT_EQ(number.GetText(), "7");

    // The cell of a dead player counts down the seconds until the respawn, beginning with the next frame. At least a
    // second must have passed since the last countdown, or since the start of the game.
    auto& cell = Make<IngamePlayerInfoView>();
    cell.m_kDeathTimeTxt = &number;
    RunFrames(40);  // 1.3 seconds.
    cell.StartTimer(5);
    RunFrames(1);
    EXPECT_EQ(number.GetText(), "4");
    cell.StartTimer(9);
    RunFrames(35);  // 1.2 seconds.
    EXPECT_EQ(number.GetText(), "3") << "should ignore a second call during the countdown";
}

TEST_F(HudComponentsTest, MilestoneWithoutCountdownReplacesOneWithCountdown) {
    auto& managers = Make<SimpleMgrContainer>();
    managers.RegisterManager<EventManager>("global");
    managers.Init();
    auto& view = Make<IngameBattleTipsView>();
    view.milestoneTipsParent = &view.Object();
    const Text& label = Make<Text>(&view.Object(), "milestoneTips");
    view.CreateView(view.Object());
    BattleTipsController tips(nullptr);
    tips.CreateView(view);
    tips.OnShow();
    RaiseEvent(ShowMilestoneTipEvent{.text = "Wave in {0}", .seconds = 9});
    EXPECT_EQ(label.GetText(), "Wave in 9");
    RaiseEvent(ShowMilestoneTipEvent{.text = "Showdown"});
    EXPECT_EQ(label.GetText(), "Showdown");
}

}  // namespace Quillory
