#include "actions/runner/InterruptComponent.h"
#include "battle/BattleWorld.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/actors/animation/AnimatorComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/ActorGroupComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/actors/testing/ActorTest.h"
#include "battle/pve/PVE2MonsterDataComponent.h"
#include "battle/weapons/WeaponComponent.h"
#include "battle/weapons/WeaponZoomComponent.h"
#include "engine/time/Time.h"

namespace Quillory {

using namespace PbProtocol;

class ActorLifeTest : public ActorTest {
protected:
    /// Lets the server report a death, then runs the step in which the death action starts.
    void Kill(const Battle2CKillInfoNotify& kill) {
        SendStatus(kill.killed, EActorStatus_Dead);
        Receive(MSGID_BATTLE2C_KILLINFO_NOTIFY, kill);
        Step();
    }
};

TEST_F(ActorLifeTest, PlayerBotAndMonsterDieReviveAndLeave) {
    Enter();
    const auto& deaths = Watch(Quillory_ECS_UI_Player_Die);
    const auto& revivals = Watch(Quillory_ECS_UI_Player_Recover);
    const EntityRef actors[] = {&SpawnPlayer(1), &Spawn(2, kHero, kEnemyCamp), &Spawn(3, kImp, kNoCamp)};
    const auto& registry = battle->world().GetSingleEntity().actorGroupComponent()->actors;
    EXPECT_EQ(registry.size(), 3u);
    EXPECT_EQ(Running(*actors[1], kAppear), 0) << "players and bots only start this action when they are revived";
    EXPECT_EQ(Running(*actors[2], kAppear), 1);

    for (const EntityRef& actor : actors) {
        // The actor dies. The server reports this twice.
        const auto index = static_cast<int32_t>(actor->Index());
        Kill({.killer = index, .killed = index, .deadType = EdeadType_Fall});
        SendStatus(index, EActorStatus_Dead);
        Step();
        EXPECT_FALSE(actor->CanbeHurt());
        EXPECT_EQ(Running(*actor, kFall), 1);
        if (auto* animator = actor->animatorComponent()) animator->SetInteger("Dead", 1);

        // It is revived.
        SendStatus(index, EActorStatus_Normal);
        Step();
        EXPECT_TRUE(actor->CanbeHurt());
        EXPECT_EQ(Running(*actor, kFall), 0);
        EXPECT_EQ(Running(*actor, kAppear), 1);
        EXPECT_FALSE(actor->animatorComponent() && actor->animatorComponent()->GetBool("Dead"));

        // It leaves the battle. The action `kVanish` removes it after 0.3 s.
        SendStatus(index, EActorStatus_Destroy);
        Step();
        ASSERT_TRUE(actor);
        EXPECT_FALSE(actor->CanbeHurt());
        StepFor(0.55f);
        EXPECT_FALSE(actor);
    }
    EXPECT_EQ(deaths.size(), 3u);
    EXPECT_EQ(revivals.size(), 3u);
    EXPECT_EQ(registry.size(), 0u);
    EXPECT_EQ(battle->world().GetSingleEntity().monsterDataComponent()->CurrentMonsterDeadAction, 0)
        << "should no longer count the death action of the monster";
}

TEST_F(ActorLifeTest, EachBattleHasItsOwnReviveDelay) {
    for (const auto& [mode, seconds] : {std::pair{EGameModeType_KillEvent, 5}, {EGameModeType_FootBall, 9}}) {
        Enter(mode);
        const ActorDataComponent& actor = *Spawn(2, kHero, kEnemyCamp).actorDataComponent();
        SendStatus(2, EActorStatus_Dead);
        Step();
        EXPECT_NEAR(actor.actorReviveTime - Time::Now(), seconds, 0.1);
    }
}

TEST_F(ActorLifeTest, DeathActionDependsOnKillersWeaponOrSkill) {
    constexpr int32_t kByHeadShot = 21, kByShot = 22, kBySkill = 23, kNone = 0;
    for (const int32_t action : {kByHeadShot, kByShot, kBySkill})
        DefineAs(action, R"({"class": "KeepRunningNode", "durationTime": 9000})");
    // Skins with actions for all shots, without a special one for headshots, and without any.
    constexpr int32_t kComplete = 1, kWithoutHeadShot = 2, kPlain = 3, kUnknownSkin = 9;
    AddTable(WeaponSkin{.infos = {{.tblId = kComplete, .kill_animation = kByShot, .defeat_Action = kByHeadShot},
                                  {.tblId = kWithoutHeadShot, .kill_animation = kByShot},
                                  {.tblId = kPlain}}});
    constexpr int32_t kSkill = 7, kUnknownSkill = 8;
    AddTable(SkillInfos{.infos = {{.tblId = kSkill, .kill_action = kBySkill}}});
    Enter();
    Spawn(2, kHero, kEnemyCamp);

    constexpr int32_t kHead = EActorPartType_Head, kBody = EActorPartType_Body;
    // If neither the weapon nor the skill defines an action, the victim plays its own, `kFall`. By design, there is no
    // action at all after a shot with an unknown skin.
    const struct {
        int32_t cause, skin, part, skill, action;
    } cases[] = {{EdeadType_Shoot, kComplete, kHead, 0, kByHeadShot},
                 {EdeadType_Shoot, kComplete, kBody, 0, kByShot},
                 {EdeadType_Shoot, kWithoutHeadShot, kHead, 0, kByShot},
                 {EdeadType_Shoot, kPlain, kHead, 0, kFall},
                 {EdeadType_Shoot, kUnknownSkin, kHead, 0, kNone},
                 {EdeadType_Skill, kComplete, kHead, kSkill, kBySkill},
                 {EdeadType_Skill, kComplete, kHead, kUnknownSkill, kFall},
                 {EdeadType_Poison, kComplete, kHead, kSkill, kFall}};
    int32_t index = 10;
    for (const auto& testCase : cases) {
        const GameEntity& victim = Spawn(++index, kHero, kOwnCamp);
        Kill({.killer = 2,
              .killed = index,
              .weaponSkinId = testCase.skin,
              .deadType = testCase.cause,
              .part = testCase.part,
              .weaponOrSkillId = testCase.skill});
        EXPECT_EQ(victim.actionV2Component()->deadAction, testCase.action) << "case " << &testCase - cases;
        EXPECT_EQ(Running(victim, testCase.action), testCase.action != kNone) << "case " << &testCase - cases;
    }
}

TEST_F(ActorLifeTest, RevivalEndsAllDeathActionsOfOneStep) {
    Enter();
    const GameEntity& victim = Spawn(2, kHero, kEnemyCamp);
    for (const int32_t killer : {3, 4}) Spawn(killer, kHero, kOwnCamp);
    for (const bool wasDead : {false, true}) {
        if (wasDead) Kill({.killer = 3, .killed = 2, .deadType = EdeadType_Skill});

        // Within one step, the victim is revived and killed twice, by different enemies.
        for (const int32_t killer : {3, 4}) {
            SendStatus(2, EActorStatus_Normal);
            Receive(MSGID_BATTLE2C_KILLINFO_NOTIFY,
                    Battle2CKillInfoNotify{.killer = killer, .killed = 2, .deadType = EdeadType_Skill});
            SendStatus(2, EActorStatus_Dead);
        }
        Step();
        EXPECT_EQ(Running(victim, kFall), 1);

        SendStatus(2, EActorStatus_Normal);
        Step();
        EXPECT_EQ(Running(victim, kFall), 0) << (wasDead ? "was dead before" : "was alive before");
    }
}

TEST_F(ActorLifeTest, DeathReleasesTriggerEvenIfRevivedInSameStep) {
    const int32_t fires = DefineAs(100, R"({"class": "KeepRunningNode"})"),
                  stopsFire = DefineAs(101, R"({"class": "CancelRunningActionNode", "attribute": {"actionID": 100}})");
    Enter();
    const GameEntity& player = SpawnPlayer();
    auto& zoom = need(player.weaponZoomComponent(), "scope");
    auto& weapon = need(player.weaponComponent(), "weapon");
    weapon.shootActionID = fires;
    weapon.shutShootActionID = stopsFire;
    // The player dies and is revived within one step: after the first shot, or before the step that starts to fire.
    for (const bool hasBegun : {true, false}) {
        // The player fires and looks through the scope.
        zoom.SetIsTriggerZoom(true);
        player.actionV2Component()->Add(fires);
        if (hasBegun) {
            // The server reports that the player is alive, which isn't a revival.
            SendStatus(1, EActorStatus_Normal);
            Step();
            EXPECT_TRUE(zoom.IsTriggerZoom());
            EXPECT_EQ(Running(player, fires), 1) << "a living player should keep firing";
        }
        SendStatus(1, EActorStatus_Dead);
        SendStatus(1, EActorStatus_Normal);
        Step();
        EXPECT_FALSE(zoom.IsTriggerZoom()) << hasBegun;
        EXPECT_EQ(Running(player, fires), 0) << hasBegun;
    }
}

TEST_F(ActorLifeTest, LeavingActorCeasesFire) {
    Enter();
    GameEntity& actor = Spawn(2, kHero, kEnemyCamp);
    // Any long action can serve as the one that fires the weapon.
    need(actor.weaponComponent(), "weapon").shootActionID = kAppear;
    Start(actor, kAppear);
    SendStatus(2, EActorStatus_Destroy);
    Step();
    EXPECT_EQ(Running(actor, kAppear), 0);
    EXPECT_EQ(Running(actor, kVanish), 1);
}

TEST_F(ActorLifeTest, HudReceivesKillsWithScoresAndAssists) {
    Enter();
    SpawnPlayer();
    Spawn(2, kHero, kOwnCamp);
    Spawn(3, kHero, kEnemyCamp).actorDataComponent()->score = 6;
    Spawn(4, kHero, kEnemyCamp);
    const auto& feed = Watch(Quillory_ECS_UI_KillInfo);
    const auto& assists = Watch(Quillory_ECS_UI_AssistKillTip);
    Receive(MSGID_BATTLE2C_KILLINFO_NOTIFY, Battle2CKillInfoNotify{.killer = 2, .killed = 3});
    // Ignored, because there is no actor 77.
    Receive(MSGID_BATTLE2C_KILLINFO_NOTIFY, Battle2CKillInfoNotify{.killer = 77, .killed = 3, .assistKiller = {1}});
    Receive(MSGID_BATTLE2C_KILLINFO_NOTIFY,
            Battle2CKillInfoNotify{.killer = 2, .killed = 4, .assistKiller = {1}, .killScore = 9});
    Step(2);
    ASSERT_EQ(feed.size(), 2u);
    EXPECT_EQ(assists.size(), 2u) << "a helper should count for all kills of a killer in the same step";
    // `iParam2` contains the victim, `iParam6` the score of the kill.
    EXPECT_EQ(std::pair(feed[0].iParam2, feed[0].iParam6), std::pair(3, 6)) << "should contain the victim's own score";
    EXPECT_EQ(std::pair(feed[1].iParam2, feed[1].iParam6), std::pair(4, 9)) << "should contain the server's score";
}

TEST_F(ActorLifeTest, ActorIsRemovedEvenIfLastActionCannotStart) {
    actorRows.infos[kImp - 1].templateId3 = 404;
    Enter();
    const EntityRef monster = &Spawn(3, kImp, kNoCamp);
    SendStatus(3, EActorStatus_Destroy);
    Step(2);
    TakeErrors();
    EXPECT_FALSE(monster);
    EXPECT_EQ(battle->world().GetSingleEntity().monsterDataComponent()->CurrentMonsterDeadAction, 0);
}

TEST_F(ActorLifeTest, ServerMonsterPlaysLastActionDespiteRagdollLimit) {
    Enter();
    SceneEntity()->monsterDataComponent()->CurrentMonsterDeadAction = PVE2GamePlayConstant::GetMaxRagdollCount();
    const EntityRef monster = &Spawn(3, kImp, kNoCamp);
    SendStatus(3, EActorStatus_Destroy);
    Step();
    EXPECT_EQ(Running(*monster, kVanish), 1);
    StepFor(0.55f);
    EXPECT_FALSE(monster);
}

TEST_F(ActorLifeTest, StateChangesRaiseEventsAndInterruptActions) {
    Enter();
    GameEntity& hero = Spawn(2, kHero, kEnemyCamp);
    StateComponent& state = *hero.stateComponent();
    const auto& events = Watch(Quillory_ECS_UI_Player_StateChange);
    // An event is only raised for a change. If the actor has one of several states, it counts as having all of them.
    state.AddState(State::Charge);
    state.AddState(State::Charge | State::Hide);
    state.RemoveState(State::Fly);
    state.RemoveState(State::Charge | State::Hide);
    EXPECT_EQ(events.size(), 2u);

    // Only the end of `Charge` on its own interrupts actions.
    EXPECT_EQ(hero.interruptComponent()->GetHitStatus(), 0);
    state.AddState(State::Charge);
    state.RemoveState(State::Charge);
    EXPECT_EQ(hero.interruptComponent()->GetHitStatus(), EPhysicsHitType_ChargeInterrupt);
}

TEST_F(ActorLifeTest, ListenersMayEndBattleDuringAnyEvent) {
    for (const EventDefine event :
         {Quillory_ECS_UI_Player_StateChange, Quillory_ECS_UI_Player_Die, Quillory_ECS_UI_KillInfo,
          Quillory_ECS_UI_Player_Recover, Quillory_ECS_UI_HpChange}) {
        Enter();
        SpawnPlayer();
        Spawn(2, kHero, kEnemyCamp);
        const EventDelegate leave{this, [this](const Event&) { battle->DestoryAll(); }};
        Manager::Get<EventManager>()->AddListen(event, leave);
        SendStatus(1, EActorStatus_Dead);
        if (battle->isRuning()) Kill({.killer = 1, .killed = 2, .deadType = EdeadType_Fall});
        if (battle->isRuning()) Send({Record(1, kHero, kOwnCamp, kPlayerId), Record(2, kHero, kEnemyCamp)});
        Step();
        EXPECT_FALSE(battle->isRuning()) << event;
        EXPECT_FALSE(Find(1) || Find(2));
        Manager::Get<EventManager>()->RemoveListen(event, leave);
    }
}

}  // namespace Quillory
