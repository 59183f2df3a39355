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

    /// The animations with which the parts of `CreateSmoke` appear and disappear.
    static constexpr const char *kAppearing = "Ani_YanWuDan_01", *kDisappearing = "Ani_YanWuDan_02";
    /// Starts a battle with an effect of two parts. The second one appears and disappears 0.1 s after the first. They
    /// start to disappear after one second. After two seconds, the effect ends.
    AreaRandomCtrl& CreateSmoke() {
        const std::string part = R"("Animation": {"playAutomatically": false, "clips": [
            {"name": "Ani_YanWuDan_01", "length": 9, "tracks": {}},
            {"name": "Ani_YanWuDan_02", "length": 9, "tracks": {}}]}})";
        content.Add("Test/Smoke", "template",
                    R"({"AreaRandomCtrl": {"lifetime": 2, "disappearTime": 1, "realtivePath": "Test/Smoke",
            "animations": ["A", "B"], "transforms": ["B"], "vector3s": [[3, 1, 0]]}, "children": [{"name": "A", )" +
                        part + R"(, {"name": "B", )" + part + "]}");
        Enter();
        auto& smoke = *AllocatedGmaeObject("Test/Smoke")->GetComponent<AreaRandomCtrl>();
        smoke.GetTransform().SetPosition({});
        return smoke;
    }
};

TEST_F(AnimatorSystemTest, WalkDirectionIsRelativeToFacing) {
    Enter();
    GameEntity& hero = Spawn(2, kHero, kEnemyCamp);
    AnimatorComponent& body = *hero.animatorComponent();
    body.needGround = false;
    hero.RemoveComponent(IndexOf<ForwardComponent>);  // Otherwise, it would turn the hero back.
    // `facing` contains Euler angles, `move` a direction in the world. `axes` contains the expected parameters of the
    // animator: AxisX (to the right, but inverted when walking backwards), AxisZ (forwards) and MoveScale (-1 when
    // walking backwards).
    const struct {
        const char* name;
        Vector3 facing, move, axes;
    } cases[] = {{"forwards", {0, 0, 0}, {0, 0, 1}, {0, 1, 1}},
                 {"backwards", {0, 0, 0}, {0, 0, -1}, {0, -1, -1}},
                 {"forwards and right", {0, 0, 0}, {1, 0, 1}, {1, 1, 1}},
                 {"backwards and left", {0, 0, 0}, {-1, 0, -1}, {1, -1, -1}},
                 {"left of the view", {0, 90, 0}, {0, 0, 1}, {-1, 0, 1}},
                 {"slightly to the right", {0, 0, 0}, {0.5f, 0, 1}, {0.5f, 1, 1}},
                 {"almost straight up", {0, 0, 0}, {0.02f, 5, 0.02f}, {0, 0, 1}},
                 {"looking down", {60, 0, 0}, {0, 0, 1}, {0, 1, 1}},
                 {"looking straight down", {90, 0, 0}, {0, 0, 1}, {0, 0, 1}}};
    for (const auto& testCase : cases) {
        hero.transformComponent()->SetRotation(Quaternion::Euler(testCase.facing));
        hero.rigibodyComponent()->moveDir = testCase.move;
        RunShortFrame();
        const Vector3 axes{body.GetFloat("AxisX"), body.GetFloat("AxisZ"), body.GetFloat("MoveScale")};
        EXPECT_LT(Distance(axes, testCase.axes), 1e-4f) << testCase.name;
    }
}

TEST_F(AnimatorSystemTest, LandsOnlyOnGroundAndPlaysIdleAnimationAfterDelay) {
    Enter();
    GameEntity& hero = Spawn(2, kHero, kEnemyCamp);
    AnimatorComponent& body = *hero.animatorComponent();
    body.needland = true;
    hero.stateComponent()->RemoveState(State::OnGrounded);
    RunShortFrame();
    EXPECT_TRUE(body.needland) << "should wait for the ground";
    hero.stateComponent()->AddState(State::OnGrounded);
    RunShortFrame();
    EXPECT_TRUE(body.GetIsCurrentAnimation("jump03", 0)) << "should play the landing animation";

    // Players who do nothing for a while see their character fidget. "IdleRest" selects the animation.
    body.IdleRestMax = 1;  // There is only one.
    body.Play("idle", 0);
    StepFor(body.IdleDelay - 0.05f);
    EXPECT_EQ(body.GetFloat("IdleRest"), 0) << "should still wait";
    StepFor(0.25f);
    EXPECT_EQ(body.GetFloat("IdleRest"), 1) << "should play the animation, at most 0.2 s after the delay";

    // An attack ends it.
    body.Play("atk", 1);
    Step();
    EXPECT_EQ(body.GetFloat("IdleRest"), 0);
}

TEST_F(AnimatorSystemTest, AnimatorsRecoverFromPause) {
    Enter();
    const Ref<Animator> kept = Spawn(2, kHero, kEnemyCamp).animatorComponent()->actorAnimator;
    const Ref<Animator> destroyed = Spawn(3, kHero, kEnemyCamp).animatorComponent()->actorAnimator;
    const auto pause = [](bool on) {
        RaiseEvent(Quillory_ECS_UI_FightGamePause, [&](EvtParam& param) { param.bParam = on; });
    };
    kept->speed = 2;

    // Pause twice, and destroy an actor in the meantime. Its animator returns to the pool with its normal speed.
    pause(true);
    pause(true);
    Find(3)->Destroy();
    EXPECT_EQ(kept->speed, 0);
    EXPECT_EQ(destroyed->speed, 1);
    pause(false);
    EXPECT_EQ(kept->speed, 2);
}

TEST_F(AnimatorSystemTest, NextBattleDoesNotKeepGameOverAnimatorController) {
    content.Add("Test/Cheer", "controller", R"({"layers": {"Base": {"states": {"cheer": {}}}}})")
        .Add("Prefab/Avatars/AnimatorController/AC_Hero_Lobby", "template",
             R"({"Animator": {"controller": "Test/Cheer"}})");
    Enter();
    const Ref<Animator> hero = Spawn(2, kHero, kEnemyCamp).animatorComponent()->actorAnimator;
    const AnimatorComponent& boss = *Spawn(3, kBoss, kNoCamp).animatorComponent();

    // At the end of a battle, players receive the animator controller that their avatar has in the lobby.
    battle->TransitionBTAction();
    EXPECT_TRUE(hero->HasState(0, "cheer"));
    EXPECT_TRUE(boss.GetIsCurrentAnimation("idle", 0));

    // This ends the first battle, so the hero's model returns to its pool.
    Enter();
    EXPECT_TRUE(hero->HasState(0, "idle")) << "should have its original controller again";
}

TEST_F(AnimatorSystemTest, AreaEffectPlacesItsPartsAndStartsThemInTurn) {
    AreaRandomCtrl& smoke = CreateSmoke();
    smoke.Play();
    EXPECT_LT(Distance(smoke.transforms[0]->Position(), {3, 1, 0}), 0.15f)
        << "should have a random offset of up to 0.1 m on two axes";
    EXPECT_TRUE(smoke.animations[0]->IsPlaying());
    EXPECT_FALSE(smoke.animations[1]->IsPlaying());
}

TEST_F(AnimatorSystemTest, ReplayedAreaEffectIgnoresOldTimers) {
    AreaRandomCtrl& smoke = CreateSmoke();
    smoke.Play();
    StepFor(0.8f);
    smoke.Play();
    StepFor(0.8f);
    EXPECT_TRUE(smoke.animations[1]->IsPlaying(kAppearing)) << "should not disappear one second after the first start";
    StepFor(0.8f);
    EXPECT_TRUE(smoke.animations[1]->IsPlaying(kDisappearing)) << "should not end two seconds after the first start";
    StepFor(0.55f);
    EXPECT_FALSE(smoke.animations[1]->IsPlaying()) << "should have ended two seconds after the second start";
    EXPECT_EQ(AllocatedGmaeObject("Test/Smoke"), &smoke.Object()) << "should have returned to its pool";
}

}  // namespace Quillory
