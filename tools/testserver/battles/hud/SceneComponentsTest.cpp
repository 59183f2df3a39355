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

/// Entering a battle takes long, so one test checks all components. Each function checks one of them.
class SceneComponentsTest : public HudTest {
protected:
    void FollowCameraShowsChosenPlayer() {
        SceneObject& rig = SceneObject::Create("Rig");
        rig.AddComponent<CameraBrain>();
        auto& helper = rig.AddComponent<FollowCameraHelper>();
        helper.m_kFollowCam1 = &SceneObject::Create("Follow").AddComponent<VirtualCamera>();
        helper.m_kZoomCam1 = &SceneObject::Create("Zoom").AddComponent<VirtualCamera>();
        RunFrames(1);
        EXPECT_EQ(helper.GetPlayerNameList().size(), 1u) << "should only list the enemy";
        helper.m_kCurrentFollowIndex = 1;
        helper.EnableVirtualCameraFollow();
        EXPECT_FALSE(helper.StartFollow) << "should ignore invalid indices";
        helper.m_kCurrentFollowIndex = 0;
        helper.EnableVirtualCameraFollow();
        EXPECT_EQ(helper.m_kZoomCam1->lookAt.Get(),
                  EntityOf(kEnemy).GetComponent<RenderTransformComponent>()->GetRoot());
        RaiseEvent(ZoomChangeEvent{.isZooming = true});
        EXPECT_EQ(VirtualCamera::Highest(), helper.m_kZoomCam1.Get());
    }

    static void FaceTextureOnlyExistsWhileBakerIsEnabled() {
        auto& baker = MainCamera()->Object().AddComponent<SkinTexureBaker>();
        baker.SetEnabled(false);
        baker._MainTex = std::make_shared<RenderTexture>(64, 32);
        baker.SetEnabled(true);
        const std::weak_ptr<RenderTexture> face = baker.HeadAlbedo();
        EXPECT_EQ(need(face.lock().get(), "face").Width(), 64);
        baker.SetEnabled(false);
        EXPECT_TRUE(face.expired());
    }

    static void TimelineSignalSetsAnimatorParameter() {
        Animator& animator =
            *EntityOf(kEnemy).GetComponent<RenderTransformComponent>()->actorModel->GetComponent<Animator>();
        SceneObject& timeline = SceneObject::Create("Timeline");
        timeline.AddComponent<TimelineAnimatorSignalManager>().BindAnimator(&animator);
        timeline.SendMessage("SetAnimatorBoolParam_True", {.text = "Dizzy"});
        EXPECT_TRUE(animator.GetBool("Dizzy"));
    }

    /// In the lobby, a character that does nothing fidgets from time to time.
    void IdleCharacterFidgets(Animator& character) {
        ActorAnimatorHelp::AddComponent(character.Object()).m_EnableRandom = 1;
        const auto isIdle = [&] { return character.GetCurrentAnimatorStateInfo(0).IsName("idle"); };
        for (int rest = 0; rest < 2; ++rest) {
            EXPECT_TRUE(PlayUntil([&] { return !isIdle(); }, 13));
            EXPECT_TRUE(PlayUntil(isIdle, 6));
        }
    }

    void AnimationStartsBetweenTwoTimes(Animator& character) {
        auto& start = SceneObject::Create("Start").AddComponent<RandomPlayAnimation>();
        start.animator = &character;
        start.stateName = "idle";
        start.starTime = start.endTime = 0.6f;
        RunFrames(2);
        EXPECT_NEAR(character.GetCurrentAnimatorStateInfo(0).normalizedTime, 0.6, 0.1);
    }

    void ObjectFacesCamera() {
        const Transform& sign =
            ObjectTemplate::Parse(R"({"name": "Sign", "position": [3, 1, 2], "LookAtCamera": {}})", "sign")
                ->Instantiate()
                .GetTransform();
        RunFrames(2);
        EXPECT_LT(Angle(sign.Forward(), MainCamera()->GetTransform().Position() - sign.Position()), 1);
    }

    static void LabelShowsSliderAsSensitivity() {
        SceneObject& bar = ObjectTemplate::Parse(R"({"name": "Bar", "rect": {"size": [100, 20]}, "Slider": {},
            "ShowSensitivityValue": {"slider": ".", "labelRoot": "."},
            "children": [{"name": "Handle Slide Area", "children": [{"name": "Num", "Text": {}}]}]})",
                                                 "bar")
                               ->Instantiate();
        bar.GetComponent<Slider>()->SetValue(1);
        bar.SendMessage("ShowSensitivity", {});
        EXPECT_EQ(bar.GetComponentInChildren<Label>()->GetText(),
                  Format("{0:F2}", OperatorController::Instance().maxhorizontalValue * 100));
    }

    /// The pointer is hidden while its target is in view.
    static void PointerShowsSideOfHiddenTarget() {
        const PooledView<DirectionTips> tips("Prefab/UI/Ingame/PointerFish", View().TimerRoot.Get());
        const TransformComponent& own = *LocalPlayer().GetComponent<TransformComponent>();
        tips->UpdateTipsDirection(own.GetPosition() + own.GetForward() * 10);
        EXPECT_TRUE(IsMovedOffScreen(*tips->directionObject));
        for (const Vector2 direction : {Vector2{40, 2}, {-40, 2}, {-10, -20}, {10, -20}}) {
            tips->UpdateTipsDirection(own.GetPosition() + own.GetRight() * direction.x +
                                      own.GetForward() * direction.y);
            EXPECT_LT(Angle(tips->directionObject->Rotation() * Vector3::Up(), {direction.x, direction.y, 0}), 25)
                << direction.x;
        }
    }
};

TEST_F(SceneComponentsTest, WorkInRunningBattle) {
    ASSERT_TRUE(EnterFight());
    FollowCameraShowsChosenPlayer();
    FaceTextureOnlyExistsWhileBakerIsEnabled();
    TimelineSignalSetsAnimatorParameter();

    const PooledUIObject model("Prefab/Avatars/Hero", nullptr);
    Animator& character = *model.GetComponent<Animator>();
    character.SetController(AssetPaths::Load<AnimatorController>("Anim/HeroLobby"));
    IdleCharacterFidgets(character);
    AnimationStartsBetweenTwoTimes(character);

    ObjectFacesCamera();
    LabelShowsSliderAsSensitivity();
    PointerShowsSideOfHiddenTarget();
}

}  // namespace Quillory
