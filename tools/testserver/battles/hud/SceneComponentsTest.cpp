#include "HudTest.h"
#include "battle/ActorHelpers.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/events/WeaponEvents.h"
#include "battle/match/scenery/AnimatorHelpers.h"
#include "battle/movement/TransformComponent.h"
#include "battle/weapons/OperatorController.h"
#include "battle/weapons/camera/FollowCameraHelper.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/render/Camera.h"
#include "render/cameras/SkinTexureBaker.h"
#include "ui/hud/common/FPS.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/tips/DirectionTipsController.h"

namespace Quillory {

using SceneComponentsTest = HudTest;

TEST_F(SceneComponentsTest, WorkInRunningBattle) {
    ASSERT_TRUE(EnterFight());

    // This camera follows one of the listed players, here the enemy. It ignores invalid indices.
    SceneObject& rig = SceneObject::Create("Rig");
    rig.AddComponent<CameraBrain>();
    auto& helper = rig.AddComponent<FollowCameraHelper>();
    helper.m_kFollowCam1 = &SceneObject::Create("Follow").AddComponent<VirtualCamera>();
    helper.m_kZoomCam1 = &SceneObject::Create("Zoom").AddComponent<VirtualCamera>();
    RunFrames(1);
    EXPECT_EQ(helper.GetPlayerNameList().size(), 1u);
    helper.m_kCurrentFollowIndex = 1;
    helper.EnableVirtualCameraFollow();
    EXPECT_FALSE(helper.StartFollow);
    helper.m_kCurrentFollowIndex = 0;
    helper.EnableVirtualCameraFollow();
    EXPECT_EQ(helper.m_kZoomCam1->lookAt.Get(), EntityOf(kEnemy).GetComponent<RenderTransformComponent>()->GetRoot());
    RaiseEvent(ZoomChangeEvent{.isZooming = true});
    EXPECT_EQ(VirtualCamera::Highest(), helper.m_kZoomCam1.Get());

    // The texture with the actor's face only exists while its component is enabled.
    auto& baker = MainCamera()->Object().AddComponent<SkinTexureBaker>();
    baker.SetEnabled(false);
    baker._MainTex = std::make_shared<RenderTexture>(64, 32);
    baker.SetEnabled(true);
    const std::weak_ptr<RenderTexture> face = baker.HeadAlbedo();
    EXPECT_EQ(need(face.lock().get(), "face").Width(), 64);
    baker.SetEnabled(false);
    EXPECT_TRUE(face.expired());

    // A signal from a timeline sets a parameter of the animator.
    Animator& animator =
        *EntityOf(kEnemy).GetComponent<RenderTransformComponent>()->actorModel->GetComponent<Animator>();
    auto& signals = rig.AddComponent<TimelineAnimatorSignalManager>();
    signals.BindAnimator(&animator);
    rig.SendMessage("SetAnimatorBoolParam_True", {.text = "Dizzy"});
    EXPECT_TRUE(animator.GetBool("Dizzy"));

    // In the lobby, a character that does nothing fidgets from time to time.
    const PooledUIObject model("Prefab/Avatars/Hero", nullptr);
    Animator& resting = *model.GetComponent<Animator>();
    resting.SetController(AssetPaths::Load<AnimatorController>("Anim/HeroLobby"));
    ActorAnimatorHelp::AddComponent(*model.Get()).m_EnableRandom = 1;
    const auto isIdle = [&] { return resting.GetCurrentAnimatorStateInfo(0).IsName("idle"); };
    for (int rest = 0; rest < 2; ++rest) {
        EXPECT_TRUE(PlayUntil([&] { return !isIdle(); }, 13));
        EXPECT_TRUE(PlayUntil(isIdle, 6));
    }

    // Three components of a template: an object that faces the camera, an animation that starts at a random time
    // between two limits, and a label that shows the value of a slider as a sensitivity.
    SceneObject& props =
        ObjectTemplate::Parse(R"({"name": "Props", "position": [3, 1, 2], "LookAtCamera": {}, "children": [
        {"name": "Bar", "rect": {"size": [100, 20]}, "Slider": {}, "ShowSensitivityValue": {"slider": "Bar", "labelRoot": "Bar"},
         "children": [{"name": "Handle Slide Area", "children": [{"name": "Num", "Text": {}}]}]}]})",
                              "props")
            ->Instantiate();
    auto& drifting = props.AddComponent<RandomPlayAnimation>();
    drifting.animator = &resting;
    drifting.stateName = "idle";
    drifting.starTime = drifting.endTime = 0.6f;
    RunFrames(2);
    EXPECT_NEAR(resting.GetCurrentAnimatorStateInfo(0).normalizedTime, 0.6, 0.1);
    const Vector3 toCamera = MainCamera()->GetTransform().Position() - props.GetTransform().Position();
    EXPECT_LT(Angle(props.GetTransform().Forward(), toCamera), 1);
    SceneObject& bar = props.GetTransform().Find("Bar")->Object();
    bar.GetComponent<Slider>()->SetValue(1);
    bar.SendMessage("ShowSensitivity", {});
    EXPECT_EQ(bar.GetComponentInChildren<Label>()->GetText(),
              Format("{0:F2}", OperatorController::Instance().maxhorizontalValue * 100));

    // The pointer is hidden while its target is in view. Otherwise, it points to the side on which the target is.
    const PooledView<DirectionTips> tips("Prefab/UI/Ingame/PointerFish", View().TimerRoot.Get());
    const TransformComponent& own = *LocalPlayer().GetComponent<TransformComponent>();
    tips->UpdateTipsDirection(own.GetPosition() + own.GetForward() * 10);
    EXPECT_TRUE(IsMovedOffScreen(*tips->directionObject));
    for (const Vector2 direction : {Vector2{40, 2}, {-40, 2}, {-10, -20}, {10, -20}}) {
        tips->UpdateTipsDirection(own.GetPosition() + own.GetRight() * direction.x + own.GetForward() * direction.y);
        EXPECT_LT(Angle(tips->directionObject->Rotation() * Vector3::Up(), {direction.x, direction.y, 0}), 25)
            << direction.x;
    }
}

}  // namespace Quillory
