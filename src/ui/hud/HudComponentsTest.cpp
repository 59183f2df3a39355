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

TEST_F(HudComponentsTest, SkillTimerFollowsReportsAndPredictsLateOnes) {
    float left = -1;
    int ends = 0;
    CoolDownSkillButton timer(&Make<SkillItemView>(), {this, [&](SkillItemView&, float part) { left = part; }},
                              {this, [&](SkillItemView&) { ++ends; }});
    const auto run = [&](int tenths) {
        for (int i = 0; i < tenths; ++i) {
            RunFrames(2, 0.05f);
            timer.Update();
        }
    };
    constexpr int32_t kFullEnergy = 100, kRefillSeconds = 10;
    timer.StartCD(kFullEnergy, kRefillSeconds, 0);
    run(20);
    EXPECT_EQ(left, -1) << "should wait for the first report";

    // The display takes one second to move to a reported value. It starts in the first of these frames.
    timer.SetCurEnergyValue(kFullEnergy / 2);
    run(6);
    EXPECT_NEAR(left, 0.75, 0.01) << "should be halfway between empty and half full";

    // The next report is late 1.2 s after the start of that movement. The display then continues at the speed of the
    // refill, which is 0.1 per second. 2 s later, it has moved from 0.5 to 0.3.
    run(27);
    EXPECT_NEAR(left, 0.3, 0.02);
    EXPECT_EQ(ends, 0);
    run(40);
    EXPECT_EQ(ends, 1);

    // The cooldown must not end early if the server reports an energy of 0 several times. This happens if the player
    // uses another skill on a slow connection.
    timer.StartCD(kFullEnergy, /*recoverValueTime=*/1, 0);
    for (const int value : {0, 0, 25}) {
        run(value == 0 ? 3 : 10);
        timer.SetCurEnergyValue(value);
    }
    run(6);
    EXPECT_EQ(ends, 1);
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
    // The second to fourth of these frames are janks of the kinds 2, 1 and 0: they take much longer than those before.
    for (const float odd : {0.016f, 0.2f, 0.05f, 0.03f, 0.008f}) {
        for (const float frame : {odd, 0.016f, 0.016f, 0.016f}) sample.Update(frame);
    }
    sample.End();
    EXPECT_EQ(std::tuple(sample.Jank0, sample.Jank1, sample.Jank2), std::tuple(1, 1, 1));
    EXPECT_EQ(sample.TotalFrame(), 5 * 4);
    EXPECT_EQ(sample.AvgFps(), 37) << "20 frames took 0.544 s";
    EXPECT_EQ(sample.MinFpsTime(), 0.001f) << "times below 10 ms should be reported as 1 ms";
    EXPECT_EQ(sample.MaxFpsTime(), 0.2f);
    Make<FPS>();
    RunFrames(20, 1 / 60.f);
    EXPECT_EQ(FPS::Value(), 60);
}

TEST_F(HudComponentsTest, OpeningAnimationEndsButClosingOneContinues) {
    auto& figure = Make<VectorGraphDrawer>();
    auto& offset = Make<VectorGraphDrawersData>();
    auto& anim = Make<VectorGraphAnim>();
    figure.radius = 10;
    offset.controlVecGraphDrawers = {&figure};
    offset.controllerType = anim.animTpye = VectorGraphyControlType::Radius;
    offset.maxValue = 3;
    anim.operationGraphDatas = {&offset};
    anim.animSpeedCurve = Curve({{0, 8}});
    anim.animSpeedScaleCure = Curve({{0, 1}});
    anim.delayTime = anim.animTime = 0.5f;
    anim.Init(VecGraph_AnimsType::ShootScatter);
    figure.Init(nullptr);
    for (const float radius : {20.f, 20.f, 22.f, 23.f}) {
        EXPECT_NE(anim.UpdateAnim(VecGraph_AnimsType::ShootScatter, 0.25f), VectorGraphyAnimStatus::Finished);
        EXPECT_EQ(figure.GetCurRadiusByDistanceRatio(2), radius);
    }
    EXPECT_EQ(anim.UpdateAnim(VecGraph_AnimsType::ShootScatter, 0.25f), VectorGraphyAnimStatus::Finished);
    anim.animSpeedCurve = Curve({{0, -8}});
    anim.PlayAnim();
    for (int i = 0; i < 20; ++i)
        EXPECT_NE(anim.UpdateAnim(VecGraph_AnimsType::ShootShrink, 0.25f), VectorGraphyAnimStatus::Finished);
    EXPECT_EQ(figure.GetCurRadiusByDistanceRatio(2), 20);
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
    auto& cross = Make<Crosshair>();
    cross.m_Left = &Make<RectTransform>(&cross.Object());
    cross.SetRadius(12);
    EXPECT_EQ(cross.m_Left->GetTransform().LocalPosition(), (Vector3{-12, 0, 0}));

    auto& streaks = Make<ContinuousKillTipsView>();
    Text& number = Make<Text>(&Make<RectTransform>(&streaks.Object(), "Text").Object(), "Num");
    streaks.Anime_MultiKill = {&streaks.Object(), nullptr};
    streaks.CreateView(streaks.Object());
    for (const HudText& text : streaks.Text_MultiKill) text.SetText("7");
    EXPECT_EQ(number.GetText(), "7");

    auto& cell = Make<IngamePlayerInfoView>();
    cell.m_kDeathTimeTxt = &number;
    RunFrames(40);
    cell.StartTimer(5);
    RunFrames(1);
    cell.StartTimer(9);
    RunFrames(35);
    EXPECT_EQ(number.GetText(), "3");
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
