/*
 * Plays battles in which the test takes the place of the server, and checks how actors die,
 * revive, leave and report kills. A test enters a battle, spawns actors, sends status changes and
 * kill reports, and then advances the battle in steps before it looks at the result. The results
 * are read as counts of running actions, as lists of raised events, and as entity references that
 * turn false once the actor is gone. How many messages arrive before a step matters: several tests
 * put a death and a revival into the same one.
 */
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
        // The status comes before the report, because the death action starts with the report and
        // expects an actor that is already dead. `ReviveAndKillTwice` uses the opposite order.
        SendStatus(kill.killed, EActorStatus_Dead);
        Receive(MSGID_BATTLE2C_KILLINFO_NOTIFY, kill);
        Step();
    }
    /// Within one step, revives actor 2 and kills it again, twice. The killers are the actors 3 and 4.
    void ReviveAndKillTwice() {
        // Both rounds come before the single step at the end, so two revivals and two deaths have
        // to be resolved together. Both killers must have been spawned, since reports about a
        // missing killer are ignored.
        for (const int32_t killer : {3, 4}) {
            SendStatus(2, EActorStatus_Normal);
            Receive(MSGID_BATTLE2C_KILLINFO_NOTIFY,
                    Battle2CKillInfoNotify{.killer = killer, .killed = 2, .deadType = EdeadType_Skill});
            SendStatus(2, EActorStatus_Dead);
        }
        Step();
    }
    /// The action with which the player of `EnterAndFire` fires.
    static constexpr int32_t kFires = 100;
    /// Starts a battle with a player who looks through the scope, and starts to fire in the next step.
    GameEntity& EnterAndFire() {
        constexpr int32_t kStopsFire = 101;
        DefineAs(kFires, R"({"class": "KeepRunningNode"})");
        // The 100 in this text has to equal `kFires`. If only one of them is changed, this action
        // no longer cancels the shot.
        DefineAs(kStopsFire, R"({"class": "CancelRunningActionNode", "attribute": {"actionID": 100}})");
        Enter();
        GameEntity& player = SpawnPlayer();
        auto& weapon = need(player.weaponComponent(), "weapon");
        weapon.shootActionID = kFires;
        weapon.shutShootActionID = kStopsFire;
        need(player.weaponZoomComponent(), "scope").SetIsTriggerZoom(true);
        // There is no step after this, so the shot is requested but hasn't started when the
        // function returns. `DeathPreventsShotThatHasNotStarted` depends on that.
        player.actionV2Component()->Add(kFires);
        return player;
    }
    /// Spawns the local player, a bot and a monster.
    std::array<EntityRef, 3> SpawnOneOfEachKind() {
        // The order is fixed as player, bot, monster, with the indexes 1, 2 and 3. Callers unpack
        // the array by position and use the index to address messages.
        return {&SpawnPlayer(1), &Spawn(2, kHero, kEnemyCamp), &Spawn(3, kImp, kNoCamp)};
    }
    /// Spawns another actor, and lets it die in the given way. Returns the action that shows its death, or 0.
    int32_t DeathActionAfter(Battle2CKillInfoNotify kill) {
        // Each call gets a new victim, starting with index 11, so no action of an earlier death
        // can be counted. The index set by the caller is overwritten. The killer has to exist
        // already.
        kill.killed = ++mLastVictim;
        const GameEntity& victim = Spawn(kill.killed, kHero, kOwnCamp);
        Kill(kill);
        const int32_t action = victim.actionV2Component()->deadAction;
        // The stored ID alone would not prove that the action started, so it must also be running
        // exactly once. With ID 0, nothing may run.
        EXPECT_EQ(Running(victim, action), action != 0 ? 1 : 0);
        return action;
    }

private:
    int32_t mLastVictim = 10;
};

TEST_F(ActorLifeTest, DyingActorFallsOnce) {
    Enter();
    const auto& deaths = Watch(Quillory_ECS_UI_Player_Die);
    for (const EntityRef& actor : SpawnOneOfEachKind()) {
        // The server reports the death twice.
        const auto index = static_cast<int32_t>(actor->Index());
        // The actor is named as its own killer, so the report refers to an existing killer without
        // a further spawn.
        Kill({.killer = index, .killed = index, .deadType = EdeadType_Fall});
        SendStatus(index, EActorStatus_Dead);
        Step();
        EXPECT_FALSE(actor->CanbeHurt());
        EXPECT_EQ(Running(*actor, kFall), 1);
    }
    // One event for each of the three actors, although each received the dead status twice.
    EXPECT_EQ(deaths.size(), 3u);
}

TEST_F(ActorLifeTest, RevivedActorAppearsAgain) {
    Enter();
    const auto& revivals = Watch(Quillory_ECS_UI_Player_Recover);
    for (const EntityRef& actor : SpawnOneOfEachKind()) {
        const auto index = static_cast<int32_t>(actor->Index());
        Kill({.killer = index, .killed = index, .deadType = EdeadType_Fall});
        // Sets the flag by hand, so that the revival has something to clear. Actors without an
        // animator are skipped here and pass the check below.
        if (auto* animator = actor->animatorComponent()) animator->SetInteger("Dead", 1);

        SendStatus(index, EActorStatus_Normal);
        Step();
        EXPECT_TRUE(actor->CanbeHurt());
        EXPECT_EQ(Running(*actor, kFall), 0);
        EXPECT_EQ(Running(*actor, kAppear), 1);
        EXPECT_FALSE(actor->animatorComponent() && actor->animatorComponent()->GetBool("Dead"));
    }
    EXPECT_EQ(revivals.size(), 3u);
}

TEST_F(ActorLifeTest, LeavingActorIsRemovedAfterItsLastAction) {
    Enter();
    // This is a reference to the scene's own container, so its size follows the removals below,
    // from 3 to 0.
    const auto& registry = SceneEntity()->actorGroupComponent()->actors;
    const auto actors = SpawnOneOfEachKind();
    EXPECT_EQ(registry.size(), 3u);
    for (const EntityRef& actor : actors) {
        SendStatus(static_cast<int32_t>(actor->Index()), EActorStatus_Destroy);
        Step();
        // The action `kVanish` takes 0.3 s.
        ASSERT_TRUE(actor);
        EXPECT_FALSE(actor->CanbeHurt());
        // One step has already started the action. 0.55 s outlasts its 0.3 s and leaves time for
        // the removal that follows.
        StepFor(0.55f);
        EXPECT_FALSE(actor);
    }
    EXPECT_EQ(registry.size(), 0u);
    EXPECT_EQ(SceneEntity()->monsterDataComponent()->CurrentMonsterDeadAction, 0)
        << "should no longer count the action of the monster";
}

TEST_F(ActorLifeTest, OnlyMonsterAppearsWithActionWhenItIsCreated) {
    Enter();
    const auto [player, bot, monster] = SpawnOneOfEachKind();
    EXPECT_EQ(Running(*player, kAppear), 0);
    EXPECT_EQ(Running(*bot, kAppear), 0);
    EXPECT_EQ(Running(*monster, kAppear), 1);
}

TEST_F(ActorLifeTest, EachBattleHasItsOwnReviveDelay) {
    // The respawn delay is cached for a battle. If the 5 s of the first battle were kept, the
    // second would also give 5 instead of 9.
    for (const auto& [mode, seconds] : {std::pair{EGameModeType_KillEvent, 5}, {EGameModeType_FootBall, 9}}) {
        Enter(mode);
        const ActorDataComponent& actor = *Spawn(2, kHero, kEnemyCamp).actorDataComponent();
        SendStatus(2, EActorStatus_Dead);
        Step();
        // `actorReviveTime` is a point in time, so the current time is subtracted to get the
        // delay. The tolerance covers the time that passes in the step.
        EXPECT_NEAR(actor.actorReviveTime - Time::Now(), seconds, 0.1);
    }
}

TEST_F(ActorLifeTest, WeaponSkinDeterminesDeathActionAfterShot) {
    constexpr int32_t kByHeadShot = 21, kByShot = 22;
    // The long duration keeps these actions running until `DeathActionAfter` counts them.
    for (const int32_t action : {kByHeadShot, kByShot})
        DefineAs(action, R"({"class": "KeepRunningNode", "durationTime": 9000})");
    // Skins with actions for all shots, without a special one for headshots, and without any.
    constexpr int32_t kComplete = 1, kWithoutHeadShot = 2, kPlain = 3, kUnknown = 9;
    AddTable(WeaponSkin{.infos = {{.tblId = kComplete, .kill_animation = kByShot, .defeat_Action = kByHeadShot},
                                  {.tblId = kWithoutHeadShot, .kill_animation = kByShot},
                                  {.tblId = kPlain}}});
    Enter();
    Spawn(2, kHero, kEnemyCamp);
    const auto actionAfterShot = [&](int32_t skin, int32_t part) {
        return DeathActionAfter({.killer = 2, .weaponSkinId = skin, .deadType = EdeadType_Shoot, .part = part});
    };
    EXPECT_EQ(actionAfterShot(kComplete, EActorPartType_Head), kByHeadShot);
    EXPECT_EQ(actionAfterShot(kComplete, EActorPartType_Body), kByShot);
    // Without a headshot action, the choice falls back to the one for all shots, here 22. A skin
    // with neither leads to `kFall`, whereas a skin without a table row gives 0.
    EXPECT_EQ(actionAfterShot(kWithoutHeadShot, EActorPartType_Head), kByShot);
    EXPECT_EQ(actionAfterShot(kPlain, EActorPartType_Head), kFall) << "should be the victim's own action";
    EXPECT_EQ(actionAfterShot(kUnknown, EActorPartType_Head), 0) << "by design, there is no action at all";
}

TEST_F(ActorLifeTest, SkillDeterminesDeathAction) {
    constexpr int32_t kSkill = 7, kUnknownSkill = 8, kBySkill = 23, kByShot = 22, kWeaponSkin = 1;
    DefineAs(kBySkill, R"({"class": "KeepRunningNode", "durationTime": 9000})");
    AddTable(SkillInfos{.infos = {{.tblId = kSkill, .kill_action = kBySkill}}});
    // Every report below also carries this weapon skin. If it were used for a death that isn't a
    // shot, the result would be 22, which no check accepts.
    AddTable(WeaponSkin{.infos = {{.tblId = kWeaponSkin, .kill_animation = kByShot}}});
    Enter();
    Spawn(2, kHero, kEnemyCamp);
    const auto actionAfter = [&](int32_t cause, int32_t skill) {
        return DeathActionAfter(
            {.killer = 2, .weaponSkinId = kWeaponSkin, .deadType = cause, .weaponOrSkillId = skill});
    };
    EXPECT_EQ(actionAfter(EdeadType_Skill, kSkill), kBySkill);
    // Unlike an unknown weapon skin, an unknown skill doesn't suppress the action.
    EXPECT_EQ(actionAfter(EdeadType_Skill, kUnknownSkill), kFall) << "should be the victim's own action";
    EXPECT_EQ(actionAfter(EdeadType_Poison, kSkill), kFall) << "should ignore the skill if it wasn't the cause";
}

TEST_F(ActorLifeTest, RevivalEndsAllDeathActionsOfOneStep) {
    Enter();
    const GameEntity& victim = Spawn(2, kHero, kEnemyCamp);
    for (const int32_t killer : {3, 4}) Spawn(killer, kHero, kOwnCamp);
    ReviveAndKillTwice();
    // Two kills in one step may leave only one running action. A second one that nobody keeps
    // track of would survive the revival below.
    EXPECT_EQ(Running(victim, kFall), 1);
    SendStatus(2, EActorStatus_Normal);
    Step();
    EXPECT_EQ(Running(victim, kFall), 0);

    // The same happens to a victim who was already dead.
    Kill({.killer = 3, .killed = 2, .deadType = EdeadType_Skill});
    // This time `kFall` is already running from an earlier step when the first revival arrives.
    ReviveAndKillTwice();
    EXPECT_EQ(Running(victim, kFall), 1);
    SendStatus(2, EActorStatus_Normal);
    Step();
    EXPECT_EQ(Running(victim, kFall), 0);
}

TEST_F(ActorLifeTest, LivingPlayerKeepsFiring) {
    const GameEntity& player = EnterAndFire();
    // The server reports that the player is alive, which isn't a revival.
    SendStatus(1, EActorStatus_Normal);
    Step();
    EXPECT_TRUE(player.weaponZoomComponent()->IsTriggerZoom());
    EXPECT_EQ(Running(player, kFires), 1);
}

TEST_F(ActorLifeTest, DeathStopsFireEvenIfPlayerIsRevivedInSameStep) {
    const GameEntity& player = EnterAndFire();
    // Here the shot really starts before the death arrives, so a running action has to be stopped.
    Step();
    SendStatus(1, EActorStatus_Dead);
    // The player ends the step alive. The death must still take effect, so comparing only the
    // states before and after the step would miss it.
    SendStatus(1, EActorStatus_Normal);
    Step();
    EXPECT_FALSE(player.weaponZoomComponent()->IsTriggerZoom());
    EXPECT_EQ(Running(player, kFires), 0);
}

TEST_F(ActorLifeTest, DeathPreventsShotThatHasNotStarted) {
    const GameEntity& player = EnterAndFire();
    // No step has run since the shot was requested, so the death has to discard a request instead
    // of stopping an action.
    SendStatus(1, EActorStatus_Dead);
    SendStatus(1, EActorStatus_Normal);
    Step();
    EXPECT_FALSE(player.weaponZoomComponent()->IsTriggerZoom());
    EXPECT_EQ(Running(player, kFires), 0);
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
    // Ending the fire must not affect the action with which the actor leaves.
    EXPECT_EQ(Running(actor, kVanish), 1);
}

TEST_F(ActorLifeTest, KillFeedContainsScoreOfServerOrVictim) {
    Enter();
    Spawn(2, kHero, kOwnCamp);
    Spawn(3, kHero, kEnemyCamp).actorDataComponent()->score = 6;
    Spawn(4, kHero, kEnemyCamp);
    const auto& feed = Watch(Quillory_ECS_UI_KillInfo);
    // This report has no score, so the feed shows the 6 stored in actor 3. In the last report, the
    // server's 9 takes precedence.
    Receive(MSGID_BATTLE2C_KILLINFO_NOTIFY, Battle2CKillInfoNotify{.killer = 2, .killed = 3});
    Receive(MSGID_BATTLE2C_KILLINFO_NOTIFY, Battle2CKillInfoNotify{.killer = 77, .killed = 3});
    Receive(MSGID_BATTLE2C_KILLINFO_NOTIFY, Battle2CKillInfoNotify{.killer = 2, .killed = 4, .killScore = 9});
    Step(2);
    // Stops the test if an entry is missing, because the lines below access both by index.
    ASSERT_EQ(feed.size(), 2u) << "should ignore the report about actor 77, who doesn't exist";
    // `iParam2` contains the victim, `iParam6` the score of the kill.
    EXPECT_EQ(std::pair(feed[0].iParam2, feed[0].iParam6), std::pair(3, 6)) << "should contain the victim's own score";
    EXPECT_EQ(std::pair(feed[1].iParam2, feed[1].iParam6), std::pair(4, 9)) << "should contain the server's score";
}

TEST_F(ActorLifeTest, HelperCountsForAllKillsOfSameStep) {
    Enter();
    SpawnPlayer();
    Spawn(2, kHero, kOwnCamp);
    for (const int32_t victim : {3, 4}) Spawn(victim, kHero, kEnemyCamp);
    const auto& assists = Watch(Quillory_ECS_UI_AssistKillTip);
    Receive(MSGID_BATTLE2C_KILLINFO_NOTIFY, Battle2CKillInfoNotify{.killer = 2, .killed = 3});
    // Ignored, because there is no actor 77.
    Receive(MSGID_BATTLE2C_KILLINFO_NOTIFY, Battle2CKillInfoNotify{.killer = 77, .killed = 3, .assistKiller = {1}});
    // Only this last report names actor 1 as helper, yet the kill of actor 3 in the same step
    // counts as well. That makes two tips; a third would mean that the report about actor 77 was
    // used.
    Receive(MSGID_BATTLE2C_KILLINFO_NOTIFY, Battle2CKillInfoNotify{.killer = 2, .killed = 4, .assistKiller = {1}});
    Step(2);
    EXPECT_EQ(assists.size(), 2u) << "should include the first kill, although it lists no helper";
}

TEST_F(ActorLifeTest, ActorIsRemovedEvenIfLastActionCannotStart) {
    // Row IDs start at 1 and the list at 0, hence the subtraction. No action 404 is defined, so
    // the monster's last action can't start.
    actorRows.infos[kImp - 1].templateId3 = 404;
    Enter();
    const EntityRef monster = &Spawn(3, kImp, kNoCamp);
    SendStatus(3, EActorStatus_Destroy);
    Step(2);
    TakeErrors();
    EXPECT_FALSE(monster);
    // The count has to return to 0 even though no action ran to its end. Otherwise each such
    // monster would use up a place under the ragdoll limit.
    EXPECT_EQ(battle->world().GetSingleEntity().monsterDataComponent()->CurrentMonsterDeadAction, 0);
}

TEST_F(ActorLifeTest, ServerMonsterPlaysLastActionDespiteRagdollLimit) {
    Enter();
    // Fills the count up to the limit before the monster leaves, so one that respects the limit
    // would have no place left for its action.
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
    // The first and the last call raise an event. The second adds nothing, because having `Charge`
    // counts as having both states, and the third removes a state that the actor doesn't have.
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
        // Ends the battle from inside the event, while the code that raised it is still running.
        // That code must not go on using its actors afterwards.
        const EventDelegate leave{this, [this](const Event&) { battle->DestoryAll(); }};
        Manager::Get<EventManager>()->AddListen(event, leave);
        SendStatus(1, EActorStatus_Dead);
        // The listener may already have ended the battle during the previous message, so each
        // further message is sent only while it runs.
        if (battle->isRuning()) Kill({.killer = 1, .killed = 2, .deadType = EdeadType_Fall});
        if (battle->isRuning()) Send({Record(1, kHero, kOwnCamp, kPlayerId), Record(2, kHero, kEnemyCamp)});
        Step();
        // Only the listener ends the battle here, so this also proves that the event was raised.
        // The message names the event that failed.
        EXPECT_FALSE(battle->isRuning()) << event;
        EXPECT_FALSE(Find(1) || Find(2));
        // Without this, the listener would stay active in the next round and end that battle at
        // the wrong event.
        Manager::Get<EventManager>()->RemoveListen(event, leave);
    }
}

}  // namespace Quillory
