#include "battle/actors/animation/AnimatorComponent.h"
#include "battle/actors/animation/AreaRandomCtrl.h"
#include "battle/actors/model/ActorModels.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/actors/testing/ActorTest.h"
#include "battle/movement/RigibodyComponent.h"
#include "battle/movement/TransformComponent.h"
#include "core/events/RaiseEvent.h"

namespace Quillory {

class AnimatorSystemTest : public ActorTest {
protected:
    /// Runs a frame without a fixed step, so that the actor doesn't move.
    void RunShortFrame() { RunFrames(1, 0.0001f); }
};

TEST_F(AnimatorSystemTest, WalkDirectionIsRelativeToFacing) {
    Enter();
    GameEntity& hero = Spawn(2, kHero, 1);
    AnimatorComponent& body = *hero.animatorComponent();
    body.needGround = false;
    hero.RemoveComponent(IndexOf<ForwardComponent>);  // Otherwise, it would turn the hero back.
    // `facing` contains Euler angles, `move` a direction in the world. `axes` contains the expected parameters of the
    // animator: AxisX (to the right, but inverted when walking backwards), AxisZ (forwards) and MoveScale (-1 when
    // walking backwards).
    const struct {
        Vector3 facing, move, axes;
    } cases[] = {{{0, 0, 0}, {0, 0, 1}, {0, 1, 1}},         {{0, 0, 0}, {0, 0, -1}, {0, -1, -1}},
                 {{0, 0, 0}, {1, 0, 1}, {1, 1, 1}},         {{0, 0, 0}, {-1, 0, -1}, {1, -1, -1}},
                 {{0, 90, 0}, {0, 0, 1}, {-1, 0, 1}},       {{0, 0, 0}, {0.5f, 0, 1}, {0.5f, 1, 1}},
                 {{0, 0, 0}, {0.02f, 5, 0.02f}, {0, 0, 1}}, {{60, 0, 0}, {0, 0, 1}, {0, 1, 1}},
                 {{90, 0, 0}, {0, 0, 1}, {0, 0, 1}}};
    for (const auto& testCase : cases) {
        hero.transformComponent()->SetRotation(Quaternion::Euler(testCase.facing));
        hero.rigibodyComponent()->moveDir = testCase.move;
        RunShortFrame();
        const Vector3 axes{body.GetFloat("AxisX"), body.GetFloat("AxisZ"), body.GetFloat("MoveScale")};
        EXPECT_LT(Distance(axes, testCase.axes), 1e-4f) << &testCase - cases;
    }
}

TEST_F(AnimatorSystemTest, LandsOnlyOnGroundAndPlaysIdleAnimationAfterDelay) {
    Enter();
    GameEntity& hero = Spawn(2, kHero, 1);
    AnimatorComponent& body = *hero.animatorComponent();
    body.needland = true;
    hero.stateComponent()->RemoveState(State::OnGrounded);
    RunShortFrame();
    EXPECT_TRUE(body.needland);
    hero.stateComponent()->AddState(State::OnGrounded);
    RunShortFrame();
    EXPECT_TRUE(body.GetIsCurrentAnimation("jump03", 0));

    body.Play("idle", 0);
    Step(44);
    EXPECT_EQ(body.GetFloat("IdleRest"), 0);
    Step(4);
    EXPECT_EQ(body.GetFloat("IdleRest"), 1);
    body.Play("atk", 1);
    Step();
    EXPECT_EQ(body.GetFloat("IdleRest"), 0);
}

TEST_F(AnimatorSystemTest, AnimatorsRecoverFromPause) {
    Enter();
    const Ref<Animator> kept = Spawn(2, kHero, 1).animatorComponent()->actorAnimator;
    const Ref<Animator> destroyed = Spawn(3, kHero, 1).animatorComponent()->actorAnimator;
    const auto pause = [](bool on) {
        RaiseEvent(Quillory_ECS_UI_FightGamePause, [&](EvtParam& param) { param.bParam = on; });
    };
    kept->speed = 2;
    pause(true);
    pause(true);
    Find(3)->Destroy();
    EXPECT_EQ(std::pair(kept->speed, destroyed->speed), std::pair(0.0f, 1.0f));
    pause(false);
    EXPECT_EQ(kept->speed, 2);
}

TEST_F(AnimatorSystemTest, NextBattleDoesNotKeepGameOverAnimatorController) {
    content.Add("Test/Cheer", "controller", R"({"layers": {"Base": {"states": {"cheer": {}}}}})")
        .Add("Prefab/Avatars/AnimatorController/AC_Hero_Lobby", "template",
             R"({"Animator": {"controller": "Test/Cheer"}})");
    Enter();
    const Ref<Animator> hero = Spawn(2, kHero, 1).animatorComponent()->actorAnimator;
    const AnimatorComponent& boss = *Spawn(3, kBoss, 0).animatorComponent();
    // The battle is over. The hero receives the animator controller that its avatar has in the lobby.
    battle->TransitionBTAction();
    EXPECT_TRUE(hero->HasState(0, "cheer") && boss.GetIsCurrentAnimation("idle", 0));
    Enter();
    EXPECT_TRUE(hero->HasState(0, "idle"));
}

TEST_F(AnimatorSystemTest, ReplayedAreaEffectIgnoresOldTimers) {
    const std::string part =
        R"("Animation": {"playAutomatically": false, "clips": [{"name": "Ani_YanWuDan_01", "length": 9, "tracks": {}},
                                                                                   {"name": "Ani_YanWuDan_02", "length": 9, "tracks": {}}]}})";
    content.Add("Test/Smoke", "template",
                R"({"AreaRandomCtrl": {"lifetime": 2, "disappearTime": 1, "realtivePath": "Test/Smoke",
        "animations": ["A", "B"], "transforms": ["B"], "vector3s": [[3, 1, 0]]}, "children": [{"name": "A", )" +
                    part + R"(, {"name": "B", )" + part + "]}");
    Enter();
    auto& smoke = *AllocatedGmaeObject("Test/Smoke")->GetComponent<AreaRandomCtrl>();
    smoke.GetTransform().SetPosition({});
    smoke.Play();
    EXPECT_LT(Distance(smoke.transforms[0]->Position(), {3, 1, 0}), 0.15f);
    EXPECT_TRUE(smoke.animations[0]->IsPlaying() && !smoke.animations[1]->IsPlaying());
    Step(12);
    smoke.Play();
    Step(12);
    EXPECT_TRUE(smoke.animations[1]->IsPlaying("Ani_YanWuDan_01"));
    Step(12);
    EXPECT_TRUE(smoke.animations[1]->IsPlaying("Ani_YanWuDan_02"));
    Step(8);
    EXPECT_FALSE(smoke.animations[1]->IsPlaying());
    EXPECT_EQ(AllocatedGmaeObject("Test/Smoke"), &smoke.Object());
}

}  // namespace Quillory
