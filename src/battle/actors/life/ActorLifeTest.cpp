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
    const EntityRef actors[] = {&SpawnPlayer(1), &Spawn(2, kHero, 1), &Spawn(3, kImp, 0)};
    const auto& registry = battle->world().GetSingleEntity().actorGroupComponent()->actors;
    EXPECT_EQ(registry.size(), 3u);
    EXPECT_EQ(Running(*actors[1], kAppear), 0);
    EXPECT_EQ(Running(*actors[2], kAppear), 1);
    for (const EntityRef& actor : actors) {
        const auto index = static_cast<int32_t>(actor->Index());
        Kill({.killer = index, .killed = index, .deadType = EdeadType_Fall});
        SendStatus(index, EActorStatus_Dead);
        Step();
        EXPECT_FALSE(actor->CanbeHurt());
        EXPECT_EQ(Running(*actor, kFall), 1);
        if (auto* animator = actor->animatorComponent()) animator->SetInteger("Dead", 1);

        SendStatus(index, EActorStatus_Normal);
        Step();
        EXPECT_TRUE(actor->CanbeHurt());
        EXPECT_EQ(std::pair(Running(*actor, kFall), Running(*actor, kAppear)), std::pair(0, 1));
        EXPECT_FALSE(actor->animatorComponent() && actor->animatorComponent()->GetBool("Dead"));

        SendStatus(index, EActorStatus_Destroy);
        Step();
        ASSERT_TRUE(actor);
        EXPECT_FALSE(actor->CanbeHurt());
        Step(8);
        EXPECT_FALSE(actor);
    }
    EXPECT_EQ(std::tuple(deaths.size(), revivals.size(), registry.size()), std::tuple(3u, 3u, 0u));
    EXPECT_EQ(battle->world().GetSingleEntity().monsterDataComponent()->CurrentMonsterDeadAction, 0);
}

TEST_F(ActorLifeTest, EachBattleHasItsOwnReviveDelay) {
    for (const auto& [mode, seconds] : {std::pair{EGameModeType_KillEvent, 5}, {EGameModeType_FootBall, 9}}) {
        Enter(mode);
        const ActorDataComponent& actor = *Spawn(2, kHero, 1).actorDataComponent();
        SendStatus(2, EActorStatus_Dead);
        Step();
        EXPECT_NEAR(actor.actorReviveTime - Time::Now(), seconds, 0.1);
    }
}

TEST_F(ActorLifeTest, DeathActionDependsOnKillersWeaponOrSkill) {
    for (const int32_t action : {21, 22, 23}) DefineAs(action, R"({"class": "KeepRunningNode", "durationTime": 9000})");
    WeaponSkin skins;
    skins.infos.Add().tblId = 1;
    skins.infos.Add().tblId = 2;
    skins.infos.Add().tblId = 3;
    skins.infos[0].defeat_Action = 21;
    skins.infos[0].kill_animation = skins.infos[1].kill_animation = 22;
    AddTable(skins);
    AddTable(SkillInfos{.infos = {{.tblId = 7, .kill_action = 23}}});
    Enter();
    Spawn(2, kHero, 1);
    const struct {
        int32_t type, skin, part, skill, action;
    } cases[] = {{EdeadType_Shoot, 1, 1, 0, 21},    {EdeadType_Shoot, 1, 2, 0, 22},    {EdeadType_Shoot, 2, 1, 0, 22},
                 {EdeadType_Shoot, 3, 1, 0, kFall}, {EdeadType_Shoot, 9, 1, 0, 0},     {EdeadType_Skill, 1, 1, 7, 23},
                 {EdeadType_Skill, 1, 1, 8, kFall}, {EdeadType_Poison, 1, 1, 7, kFall}};
    int32_t index = 10;
    for (const auto& testCase : cases) {
        const GameEntity& victim = Spawn(++index, kHero, 2);
        Kill({.killer = 2,
              .killed = index,
              .weaponSkinId = testCase.skin,
              .deadType = testCase.type,
              .part = testCase.part,
              .weaponOrSkillId = testCase.skill});
        EXPECT_EQ(victim.actionV2Component()->deadAction, testCase.action) << index;
        EXPECT_EQ(Running(victim, testCase.action), testCase.action != 0) << index;
    }
}

TEST_F(ActorLifeTest, RevivalEndsAllDeathActionsOfOneStep) {
    Enter();
    const GameEntity& victim = Spawn(2, kHero, 1);
    for (const int32_t killer : {3, 4}) Spawn(killer, kHero, 2);
    for (const bool wasDead : {false, true}) {
        if (wasDead) Kill({.killer = 3, .killed = 2, .deadType = EdeadType_Skill});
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
        EXPECT_EQ(Running(victim, kFall), 0) << wasDead;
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
    const auto holds = [&] { return std::pair(zoom.IsTriggerZoom(), Running(player, fires)); };
    for (const bool hasBegun : {true, false}) {
        zoom.SetIsTriggerZoom(true);
        player.actionV2Component()->Add(fires);
        if (hasBegun) {
            SendStatus(1, EActorStatus_Normal);
            Step();
            EXPECT_EQ(holds(), std::pair(true, 1)) << "a living player keeps firing";
        }
        SendStatus(1, EActorStatus_Dead);
        SendStatus(1, EActorStatus_Normal);
        Step();
        EXPECT_EQ(holds(), std::pair(false, 0)) << hasBegun;
    }
}

TEST_F(ActorLifeTest, LeavingActorCeasesFire) {
    Enter();
    GameEntity& actor = Spawn(2, kHero, 1);
    need(actor.weaponComponent(), "weapon").shootActionID = kAppear;
    Start(actor, kAppear);
    SendStatus(2, EActorStatus_Destroy);
    Step();
    EXPECT_EQ(std::pair(Running(actor, kAppear), Running(actor, kVanish)), std::pair(0, 1));
}

TEST_F(ActorLifeTest, HudReceivesKillsWithScoresAndAssists) {
    Enter();
    SpawnPlayer();
    Spawn(2, kHero, 2);
    Spawn(3, kHero, 1).actorDataComponent()->score = 6;
    Spawn(4, kHero, 1);
    const auto& feed = Watch(Quillory_ECS_UI_KillInfo);
    const auto& assists = Watch(Quillory_ECS_UI_AssistKillTip);
    Receive(MSGID_BATTLE2C_KILLINFO_NOTIFY, Battle2CKillInfoNotify{.killer = 2, .killed = 3});
    Receive(MSGID_BATTLE2C_KILLINFO_NOTIFY, Battle2CKillInfoNotify{.killer = 77, .killed = 3, .assistKiller = {1}});
    Receive(MSGID_BATTLE2C_KILLINFO_NOTIFY,
            Battle2CKillInfoNotify{.killer = 2, .killed = 4, .assistKiller = {1}, .killScore = 9});
    Step(2);
    ASSERT_EQ(std::pair(feed.size(), assists.size()), std::pair(size_t(2), size_t(2)));
    EXPECT_EQ(std::tuple(feed[0].iParam2, feed[0].iParam6, feed[1].iParam2, feed[1].iParam6), std::tuple(3, 6, 4, 9));
}

TEST_F(ActorLifeTest, ActorIsRemovedEvenIfLastActionCannotStart) {
    actorRows.infos[kImp - 1].templateId3 = 404;
    Enter();
    const EntityRef monster = &Spawn(3, kImp, 0);
    SendStatus(3, EActorStatus_Destroy);
    Step(2);
    TakeErrors();
    EXPECT_FALSE(monster);
    EXPECT_EQ(battle->world().GetSingleEntity().monsterDataComponent()->CurrentMonsterDeadAction, 0);
}

TEST_F(ActorLifeTest, ServerMonsterPlaysLastActionDespiteRagdollLimit) {
    Enter();
    SceneEntity()->monsterDataComponent()->CurrentMonsterDeadAction = PVE2GamePlayConstant::GetMaxRagdollCount();
    const EntityRef monster = &Spawn(3, kImp, 0);
    SendStatus(3, EActorStatus_Destroy);
    Step();
    EXPECT_EQ(Running(*monster, kVanish), 1);
    Step(8);
    EXPECT_FALSE(monster);
}

TEST_F(ActorLifeTest, StateChangesRaiseEventsAndInterruptActions) {
    Enter();
    GameEntity& hero = Spawn(2, kHero, 1);
    StateComponent& state = *hero.stateComponent();
    const auto& events = Watch(Quillory_ECS_UI_Player_StateChange);
    state.AddState(State::Charge);
    state.AddState(State::Charge | State::Hide);
    state.RemoveState(State::Fly);
    state.RemoveState(State::Charge | State::Hide);
    EXPECT_EQ(events.size(), 2u);
    EXPECT_EQ(hero.interruptComponent()->GetHitStatus(), 0);
    state.AddState(State::Charge);
    state.RemoveState(State::Charge);
    EXPECT_EQ(hero.interruptComponent()->GetHitStatus(), 64);
}

TEST_F(ActorLifeTest, ListenersMayEndBattleDuringAnyEvent) {
    for (const EventDefine event :
         {Quillory_ECS_UI_Player_StateChange, Quillory_ECS_UI_Player_Die, Quillory_ECS_UI_KillInfo,
          Quillory_ECS_UI_Player_Recover, Quillory_ECS_UI_HpChange}) {
        Enter();
        SpawnPlayer();
        Spawn(2, kHero, 1);
        const EventDelegate leave{this, [this](const Event&) { battle->DestoryAll(); }};
        Manager::Get<EventManager>()->AddListen(event, leave);
        SendStatus(1, EActorStatus_Dead);
        if (battle->isRuning()) Kill({.killer = 1, .killed = 2, .deadType = EdeadType_Fall});
        if (battle->isRuning()) Send({Record(1, kHero, 2, kPlayerId), Record(2, kHero, 1)});
        Step();
        EXPECT_FALSE(battle->isRuning()) << event;
        EXPECT_FALSE(Find(1) || Find(2));
        Manager::Get<EventManager>()->RemoveListen(event, leave);
    }
}

}  // namespace Quillory
