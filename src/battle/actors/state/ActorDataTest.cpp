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

TEST_F(ActorDataTest, ConvertsPropertiesToTheirUnits) {
    Enter();
    GameEntity& hero = Spawn(5, kHero, 1);
    ActorDataComponent& actor = *hero.actorDataComponent();
    BattleValues().ClientHpRatio = 10;
    SendProperty(5, PROPERTY_DATA_TYPE_HP, 70, 250);
    EXPECT_EQ(std::tuple(actor.GetNowProperty(3), actor.curHp, actor.changeHp, actor.maxHp),
              std::tuple(700, 70, -30, 250));
    actor.UpdateNowProperty(PROPERTY_DATA_TYPE_SP, 19999);
    EXPECT_EQ(actor.curSp, 1);
    SendProperty(5, PROPERTY_DATA_TYPE_MAGAZINE, 0, 30000);
    EXPECT_EQ(std::tuple(actor.maxMagazine, hero.weaponComponent()->magazine, actor.GetMaxProperty(5)),
              std::tuple(30, 30, 300000));

    SendProperty(5, PROPERTY_DATA_TYPE_SPEED, 5000, 5000);
    hero.rigibodyComponent()->ActiveActionId = ESAT_JumpBoard;
    SendProperty(5, PROPERTY_DATA_TYPE_SPEED, 7000, 7000);
    EXPECT_EQ(hero.velocityComponent()->Multiply_velocity(), Vector3::One() * 5);
    EXPECT_EQ(hero.velocityComponent()->TmpMultiply_velocity, Vector3::One() * 7);

    for (const int32_t type : {-1, 64, INT32_MAX}) {
        SendProperty(5, type, INT32_MAX, INT32_MIN);
        EXPECT_FALSE(actor.HasNowProperty(type));
    }
    SendProperty(5, PROPERTY_DATA_TYPE_JUMP, INT32_MAX, INT32_MIN);
    EXPECT_EQ(actor.GetNowProperty(PROPERTY_DATA_TYPE_JUMP), INT32_MAX);
}

TEST_F(ActorDataTest, ScalesCanBeRemovedInAnyOrderEvenZero) {
    Enter();
    ActorDataComponent& actor = *Spawn(5, kHero, 1).actorDataComponent();
    const std::tuple<float, bool, int32_t> steps[] = {{1.5f, false, 150}, {0, false, 0}, {0, false, 0},
                                                      {2, false, 0},      {0, true, 0},  {1.5f, true, 0},
                                                      {0, true, 200},     {2, true, 100}};
    for (const auto& [scale, remove, health] : steps) {
        actor.ModifyLocalScale(PROPERTY_DATA_TYPE_HP, scale, remove);
        EXPECT_EQ(actor.curHp, health);
        EXPECT_EQ(actor.maxHp, 100);
    }
}

TEST_F(ActorDataTest, ReportsShieldOrHealthOncePerStep) {
    Enter();
    Spawn(5, kHero, 1);
    const auto& events = Watch(Quillory_ECS_UI_HpChange);
    SendProperty(5, PROPERTY_DATA_TYPE_HP, 60, 100);
    SendProperty(5, PROPERTY_DATA_TYPE_SP, 20000, 50000);
    Step(2);
    SendProperty(5, PROPERTY_DATA_TYPE_SP, 0, 50000);
    Step();
    ASSERT_EQ(events.size(), 2u);
    EXPECT_EQ(std::tuple(events[0].iParam, events[0].bParam, events[0].iParam3, events[0].iParam2),
              std::tuple(5, false, 20, 50));
    EXPECT_EQ(std::tuple(events[1].bParam, events[1].iParam3, events[1].iParam2), std::tuple(true, 60, 100));
}

TEST_F(ActorDataTest, DroneReportsUnderIndexOfItsOwner) {
    Enter();
    const auto& health = Watch(Quillory_ECS_UI_SubControllerHpChange);
    const auto& time = Watch(Quillory_ECS_UI_SubControllerTimeChange);
    ActorInfo drone = Record(7, kDrone, 2);
    drone.actorBaseData->ownIndex = 3;
    drone.actorBaseData->destroyTime = TimeManager::GetServerTime() + 4000;
    Send({drone});
    Step(16);
    ASSERT_EQ(health.size(), 1u);
    ASSERT_FALSE(time.empty());
    EXPECT_EQ(std::tuple(health[0].iParam, time.back().iParam, time.back().iParam3), std::tuple(3, 3, 4000));
    EXPECT_NEAR(time.back().iParam2, 1000, 2);
}

TEST_F(ActorDataTest, OnlyLocalPlayerHasSphereColliderEvenWithPooledModel) {
    Enter();
    GameEntity& player = SpawnPlayer();
    EXPECT_EQ(battle->localPlayer, &player);
    const Ref<CapsuleCollider> capsule = player.rigibodyComponent()->GetCollider();
    EXPECT_EQ(std::tuple(capsule->Radius(), capsule->Height(), capsule->Center().y), std::tuple(0.75f, 0.0f, 0.75f));
    Enter();
    ASSERT_EQ(capsule, Spawn(5, kHero, 1).rigibodyComponent()->GetCollider());
    EXPECT_EQ(std::tuple(capsule->Radius(), capsule->Height(), capsule->Center().y), std::tuple(0.5f, 2.0f, 1.0f));
    EXPECT_FALSE(battle->localPlayer);
}

TEST_F(ActorDataTest, UnknownTableRowKeepsIdentity) {
    Enter();
    const ActorDataComponent& actor = *Spawn(5, kHero, 1).actorDataComponent();
    Send({Record(5, 99, 2)});
    EXPECT_EQ(TakeErrors(), std::vector<std::string>{"ActorInfo表里未找到此Actor，tblId为：99"});
    ASSERT_TRUE(actor.profileData);
    EXPECT_EQ(std::tuple(actor.profileData->tblId, actor.Camp, actor.IsEnemy), std::tuple(kHero, 2, false));
}

TEST_F(ActorDataTest, HudReceivesStatisticsAndExperienceInOrder) {
    Enter();
    SpawnPlayer();
    const auto& ownEvents = Watch(Quillory_ECS_UI_BattleInfoNotify);
    const auto& allEvents = Watch(Quillory_ECS_UI_BattleInfoChange);
    const auto& levelEvents = Watch(Quillory_ECS_UI_PveExp);
    Receive(MSGID_BATTLE2C_ACTOR_BATTLEINFO_NOTIFY,
            Battle2CActorBattleInfoNotify{.actorBattleInfos = {{.index = 1, .killCount = 1, .waveEnergy = {4}},
                                                               {.index = 8},
                                                               {.index = 1, .killCount = 2}}});
    Receive(MSGID_BATTLE2C_ACTOR_EXP_NOTIFY,
            Battle2CActorExpNotify{.expDatas = {{.index = 1, .curExp = 5}, {.index = 1, .curLevel = 3}}});
    Step(2);
    ASSERT_EQ(std::tuple(ownEvents.size(), allEvents.size(), levelEvents.size()), std::tuple(2u, 3u, 2u));
    EXPECT_EQ(std::tuple(ownEvents[1].iParam2, allEvents[1].iParam, levelEvents[0].iParam3, levelEvents[1].iParam3),
              std::tuple(2, 8, 1, 4));
    const auto* latest = battle->world().GetSingleEntity().actorBattleInfoComponent()->GetPlayerBattleInfo();
    EXPECT_EQ(std::tuple(latest->killCount, latest->waveEnergy), std::tuple(2, std::vector{4}));
}

}  // namespace Quillory
