#include "battle/GameValues.h"
#include "battle/TimeManager.h"
#include "battle/actors/state/ActorBattleInfoComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/ActorGroupComponent.h"
#include "battle/actors/testing/ActorTest.h"
#include "battle/movement/RigibodyComponent.h"
#include "battle/movement/VelocityComponent.h"
#include "battle/weapons/WeaponComponent.h"

namespace Quillory {

using namespace PbProtocol;

class ActorDataTest : public ActorTest {};

TEST_F(ActorDataTest, StoresHealthWithRatio) {
    Enter();
    ActorDataComponent& actor = *Spawn(5, kHero, kEnemyCamp).actorDataComponent();
    // Health is sent in points, and stored multiplied by this ratio. The actor had 100 points before.
    BattleValues().ClientHpRatio = 10;
    SendProperty(5, PROPERTY_DATA_TYPE_HP, 70, 250);
    EXPECT_EQ(actor.GetNowProperty(PROPERTY_DATA_TYPE_HP), 700);
    EXPECT_EQ(actor.curHp, 70);
    EXPECT_EQ(actor.maxHp, 250);
    EXPECT_EQ(actor.changeHp, 70 - 100);
}

TEST_F(ActorDataTest, StoresOtherPropertiesInTenThousandths) {
    Enter();
    const GameEntity& hero = Spawn(5, kHero, kEnemyCamp);
    ActorDataComponent& actor = *hero.actorDataComponent();
    // The server sends thousandths.
    SendProperty(5, PROPERTY_DATA_TYPE_MAGAZINE, 0, 30'000);
    EXPECT_EQ(actor.GetMaxProperty(PROPERTY_DATA_TYPE_MAGAZINE), 300'000);
    EXPECT_EQ(actor.maxMagazine, 30);
    EXPECT_EQ(hero.weaponComponent()->magazine, 30);
    actor.UpdateNowProperty(PROPERTY_DATA_TYPE_SP, 19'999);
    EXPECT_EQ(actor.curSp, 1) << "should round down";
}

TEST_F(ActorDataTest, NewSpeedWaitsWhileJumpPadLaunchesActor) {
    Enter();
    const GameEntity& hero = Spawn(5, kHero, kEnemyCamp);
    SendProperty(5, PROPERTY_DATA_TYPE_SPEED, 5000, 5000);
    hero.rigibodyComponent()->ActiveActionId = ESAT_JumpBoard;
    SendProperty(5, PROPERTY_DATA_TYPE_SPEED, 7000, 7000);
    EXPECT_EQ(hero.velocityComponent()->Multiply_velocity(), Vector3::One() * 5);
    EXPECT_EQ(hero.velocityComponent()->TmpMultiply_velocity, Vector3::One() * 7);
}

TEST_F(ActorDataTest, IgnoresUnknownPropertiesAndLimitsExtremeValues) {
    Enter();
    const ActorDataComponent& actor = *Spawn(5, kHero, kEnemyCamp).actorDataComponent();
    // There are types from 0 to 63.
    for (const int32_t type : {-1, 64, INT32_MAX}) {
        SendProperty(5, type, INT32_MAX, INT32_MIN);
        EXPECT_FALSE(actor.HasNowProperty(type));
    }
    SendProperty(5, PROPERTY_DATA_TYPE_JUMP, INT32_MAX, INT32_MIN);
    EXPECT_EQ(actor.GetNowProperty(PROPERTY_DATA_TYPE_JUMP), INT32_MAX);
}

TEST_F(ActorDataTest, ScalesCanBeRemovedInAnyOrderEvenZero) {
    Enter();
    ActorDataComponent& actor = *Spawn(5, kHero, kEnemyCamp).actorDataComponent();
    constexpr bool kAdd = false, kRemove = true;
    const struct {
        bool remove;
        float scale;
        int32_t health;
    } steps[] = {{kAdd, 1.5f, 150},   //
                 {kAdd, 0, 0},        //
                 {kAdd, 0, 0},        //
                 {kAdd, 2, 0},        //
                 {kRemove, 0, 0},     // One scale of 0 is left.
                 {kRemove, 1.5f, 0},  //
                 {kRemove, 0, 200},   //
                 {kRemove, 2, 100}};
    for (const auto& step : steps) {
        actor.ModifyLocalScale(PROPERTY_DATA_TYPE_HP, step.scale, step.remove);
        EXPECT_EQ(actor.curHp, step.health) << "step " << &step - steps;
        EXPECT_EQ(actor.maxHp, 100);
    }
}

TEST_F(ActorDataTest, ReportsShieldOrHealthOncePerStep) {
    Enter();
    Spawn(5, kHero, kEnemyCamp);
    const auto& events = Watch(Quillory_ECS_UI_HpChange);
    SendProperty(5, PROPERTY_DATA_TYPE_HP, 60, 100);
    SendProperty(5, PROPERTY_DATA_TYPE_SP, 20000, 50000);
    Step(2);
    SendProperty(5, PROPERTY_DATA_TYPE_SP, 0, 50000);
    Step();

    // The events contain the actor's index (`iParam`), whether they are about the health (`bParam`), the current value
    // (`iParam3`) and the maximum (`iParam2`).
    ASSERT_EQ(events.size(), 2u);
    EXPECT_EQ(events[0].iParam, 5);
    EXPECT_EQ(std::tuple(events[0].bParam, events[0].iParam3, events[0].iParam2), std::tuple(false, 20, 50))
        << "should report the shield, although the health has changed, too";
    EXPECT_EQ(std::tuple(events[1].bParam, events[1].iParam3, events[1].iParam2), std::tuple(true, 60, 100))
        << "should report the health, because the shield is gone";
}

TEST_F(ActorDataTest, DroneReportsUnderIndexOfItsOwner) {
    Enter();
    const auto& health = Watch(Quillory_ECS_UI_SubControllerHpChange);
    const auto& time = Watch(Quillory_ECS_UI_SubControllerTimeChange);
    constexpr int32_t kDroneIndex = 7, kOwner = 3, kLifetime = 4000;
    ActorInfo drone = Record(kDroneIndex, kDrone, kOwnCamp);
    drone.actorBaseData->ownIndex = kOwner;
    drone.actorBaseData->destroyTime = TimeManager::GetServerTime() + kLifetime;
    Send({drone});
    // The drone appears in the first step.
    Step(1 + kStepsPerSecond);

    ASSERT_EQ(health.size(), 1u);
    ASSERT_FALSE(time.empty());
    EXPECT_EQ(health[0].iParam, kOwner);
    EXPECT_EQ(time.back().iParam, kOwner);
    // `iParam2` contains the milliseconds that have passed, `iParam3` the drone's lifetime.
    EXPECT_NEAR(time.back().iParam2, 1000, 2);
    EXPECT_EQ(time.back().iParam3, kLifetime);
}

TEST_F(ActorDataTest, OnlyLocalPlayerHasSphereColliderEvenWithPooledModel) {
    Enter();
    GameEntity& player = SpawnPlayer();
    EXPECT_EQ(battle->localPlayer, &player);
    const Ref<CapsuleCollider> capsule = player.rigibodyComponent()->GetCollider();
    // The template defines a capsule with a diameter of 1 and a height of 2. For the player, it becomes a sphere with
    // the average of both as its diameter, which also touches the ground. The height of a sphere is 0.
    EXPECT_EQ(std::tuple(capsule->Radius(), capsule->Height(), capsule->Center().y), std::tuple(0.75f, 0.0f, 0.75f));

    // In the next battle, another actor receives the same model.
    Enter();
    ASSERT_EQ(capsule, Spawn(5, kHero, kEnemyCamp).rigibodyComponent()->GetCollider());
    EXPECT_EQ(std::tuple(capsule->Radius(), capsule->Height(), capsule->Center().y), std::tuple(0.5f, 2.0f, 1.0f))
        << "should have the size that the template defines";
    EXPECT_FALSE(battle->localPlayer);
}

TEST_F(ActorDataTest, UnknownTableRowKeepsIdentity) {
    Enter();
    const ActorDataComponent& actor = *Spawn(5, kHero, kEnemyCamp).actorDataComponent();
    constexpr int32_t kUnknownRow = 99;
    Send({Record(5, kUnknownRow, kOwnCamp)});
    EXPECT_EQ(TakeErrors(), std::vector<std::string>{"ActorInfo表里未找到此Actor，tblId为：99"});
    ASSERT_TRUE(actor.profileData);
    EXPECT_EQ(std::tuple(actor.profileData->tblId, actor.Camp, actor.IsEnemy), std::tuple(kHero, kOwnCamp, false));
}

TEST_F(ActorDataTest, HudReceivesStatisticsInOrder) {
    Enter();
    SpawnPlayer();
    const auto& ownEvents = Watch(Quillory_ECS_UI_BattleInfoNotify);
    const auto& allEvents = Watch(Quillory_ECS_UI_BattleInfoChange);
    Receive(MSGID_BATTLE2C_ACTOR_BATTLEINFO_NOTIFY,
            Battle2CActorBattleInfoNotify{.actorBattleInfos = {{.index = 1, .killCount = 1, .waveEnergy = {4}},
                                                               {.index = 8},
                                                               {.index = 1, .killCount = 2}}});
    Step(2);
    ASSERT_EQ(ownEvents.size(), 2u) << "should only report the local player's own statistics";
    EXPECT_EQ(ownEvents[0].iParam2, 1) << "should contain the kills";
    EXPECT_EQ(ownEvents[1].iParam2, 2);
    ASSERT_EQ(allEvents.size(), 3u);
    EXPECT_EQ(allEvents[1].iParam, 8) << "should contain the actor's index";

    const auto* latest = battle->world().GetSingleEntity().actorBattleInfoComponent()->GetPlayerBattleInfo();
    EXPECT_EQ(latest->killCount, 2);
    EXPECT_EQ(latest->waveEnergy, std::vector{4}) << "should keep what the second report doesn't contain";
}

TEST_F(ActorDataTest, HudReceivesExperienceInOrder) {
    Enter();
    SpawnPlayer();
    const auto& events = Watch(Quillory_ECS_UI_PveExp);
    Receive(MSGID_BATTLE2C_ACTOR_EXP_NOTIFY,
            Battle2CActorExpNotify{.expDatas = {{.index = 1, .curExp = 5}, {.index = 1, .curLevel = 3}}});
    Step(2);
    ASSERT_EQ(events.size(), 2u);
    EXPECT_EQ(events[0].iParam3, 0 + 1) << "the server counts levels from 0, the HUD from 1";
    EXPECT_EQ(events[1].iParam3, 3 + 1);
}

}  // namespace Quillory
