#include "actions/nodes/testing/WeaponNodeTest.h"
#include "battle/BattleWorld.h"
#include "battle/GameValues.h"
#include "battle/TimeManager.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/ActorGroupComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/combat/skills/SkillComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "battle/weapons/OperatorControllerNew.h"
#include "battle/weapons/WeaponComponent.h"
#include "battle/weapons/WeaponHeatComponent.h"
#include "battle/weapons/WeaponReloadComponent.h"
#include "battle/weapons/bullets/BulletComponent.h"
#include "battle/weapons/camera/CameraHelper.h"
#include "core/events/RaiseEvent.h"
#include "ecs/framework/IdComponent.h"
#include "engine/physics/Rigidbody.h"
#include "engine/render/Camera.h"
#include "engine/time/Time.h"

namespace Quillory {

using namespace PbProtocol;
using ::testing::ElementsAre;
using ::testing::IsEmpty;
using ::testing::UnorderedElementsAre;

class WeaponNodesTest : public WeaponNodeTest {
protected:
    std::vector<int32_t> TakeHitTargets() {
        std::vector<int32_t> indices;
        for (const DamageData& hit : TakeHits()) indices.push_back(hit.desIndex);
        return indices;
    }
};

TEST_F(WeaponNodesTest, ReloadReportsUsedRoundsFirstAndRefillsAtEnd) {
    const int32_t reload = Define(R"({"class": "ReloadNode"})");
    const int32_t once = Define(R"({"class": "ShootNode", "attribute": {"type": 1}})");
    Enter();
    GameEntity& player = AddFighter(1, ActorKind::Local);
    WeaponReloadComponent& rounds = *player.weaponReloadComponent();
    const auto begin = [&] {
        rounds.SetReloadTime(0.5f);
        rounds.SetStartReloadTime(Time::Now());
        Start(player, reload);
    };
    // 26 of 30 rounds are left. The use of the other 4 has not been reported yet.
    rounds.CorrectConsumeBullet(26, 30);
    rounds.CostBulletCount = 4;
    begin();
    ASSERT_EQ(reports->size(), 1u);
    EXPECT_EQ(reports->front().bulletCount, 4);
    EXPECT_TRUE(rounds.IsReloading());
    player.actionV2Component()->RemoveAction(reload, EInterruptType_Force);
    Step(10);
    EXPECT_FALSE(rounds.IsReloading());
    Start(player, once);
    EXPECT_EQ(rounds.remainCount(), 25);

    begin();
    Step(5);
    EXPECT_EQ(rounds.remainCount(), 25);
    Step(3);
    EXPECT_EQ(rounds.remainCount(), 30);
    EXPECT_FALSE(rounds.IsReloading());
    EXPECT_EQ(reports->size(), 2u);
}

TEST_F(WeaponNodesTest, SwitchesAreSetAndReverted) {
    const auto node = [&](const char* name, const char* attribute) {
        return Define(Format(R"({{"class": "{0}", "durationTime": 200, "attribute": {{{1}}}}})", name, attribute));
    };
    // The changes while the node runs, and those that remain after its end.
    const std::tuple<int32_t, ActorState, ActorState> cases[] = {
        {node("ForceFireNode", ""), {{"trigger", "1"}, {"manual fire", "1"}}, {}},
        {node("ForceFireNode", R"("bGrenade": true)"), {{"trigger", "1"}}, {}},
        {node("SetWeaponFireNode", ""), {{"firing", "1"}}, {{"firing", "1"}}},
        {node("SetWeaponEnableNode", R"("enable": false, "appear": false, "autoRevert_enable": true)"),
         {{"weapon", "0"}, {"seen", "0"}},
         {{"seen", "0"}}},
        {node("SensitivityNode", R"("sensitivity": 0.5)"), {{"sensitivity", "0.5"}}, {}},
    };
    extraObservers["trigger"] = [](const GameEntity& actor) {
        return Format("{0}", +actor.weaponComponent()->isTrigger);
    };
    extraObservers["manual fire"] = [](const GameEntity& actor) {
        return Format("{0}", +actor.weaponComponent()->isManualFire);
    };
    extraObservers["firing"] = [](const GameEntity& actor) {
        return Format("{0}", +actor.weaponComponent()->isFiring);
    };
    extraObservers["seen"] = [](const GameEntity& actor) {
        return Format("{0}", +actor.initialWeaponComponent()->GetAppearModel());
    };
    extraObservers["sensitivity"] = [](const GameEntity&) {
        return Format("{0}", OperatorControllerNew::Instance().sensitivityValue);
    };
    Enter();
    for (const auto& [action, changes, lasting] : cases) ExpectChanges(action, ActorKind::Remote, changes, lasting);
    EXPECT_EQ(OperatorControllerNew::Instance().sensitivityValue, 1);
}

TEST_F(WeaponNodesTest, DisablingStopsFireExceptRockets) {
    const int32_t disable = Define(R"({"class": "SetWeaponEnableNode", "attribute": {"enable": false}})");
    const int32_t cease = Define(R"({"class": "KeepRunningNode"})");
    Enter();
    for (const auto type : {EBulletType_RAY, EBulletType_RPG}) {
        skinRow.bullet_model = BulletOf(type);
        GameEntity& actor = AddFighter(1 + type, ActorKind::Remote);
        actor.weaponComponent()->shutShootActionID = cease;
        actor.weaponComponent()->isTrigger = true;
        Start(actor, disable);
        Step();
        EXPECT_EQ(actor.weaponComponent()->isTrigger, type == EBulletType_RPG);
        EXPECT_EQ(Running(actor, cease), type == EBulletType_RAY);
    }
}

TEST_F(WeaponNodesTest, HeatLimitRisesByWeaponLevelAndIsRestored) {
    // `skillParams` contains the increase for each weapon level. That of level 2 is invalid.
    const int32_t rage = Define(R"({"class": "WeaponHeatRageNode", "attribute": {"addType": 1, "bRevert": true}})",
                                R"("maxCountLow": 1, "maxCountHigh": 1)", R"("skillParams": ["5", "7x", "10"])");
    Enter();
    GameEntity& actor = AddFighter(1, ActorKind::Remote);
    auto& heat = *actor.AddComponent<WeaponHeatComponent>();
    heat.maxHeatCnt = 100;
    for (const auto& [level, limit] : {std::pair{0, 105}, {2, 100}, {3, 110}, {9, 110}}) {
        actor.initialWeaponComponent()->level = level;
        Start(actor, rage);
        EXPECT_EQ(heat.maxHeatCnt, limit) << level;
        actor.actionV2Component()->RemoveAction(rage, EInterruptType_Force);
        EXPECT_EQ(heat.maxHeatCnt, 100);
    }
    Start(actor, rage);
    heat.SetWeaponInfoDta({.heat_max = 40});
    actor.actionV2Component()->RemoveAction(rage, EInterruptType_Force);
    EXPECT_EQ(heat.maxHeatCnt, 40) << "the limit of a new weapon should not be lowered";
}

TEST_F(WeaponNodesTest, BulletCostEndsWithBattleAndInterruptionDropsCharge) {
    const int32_t cost = Define(R"({"class": "ChangeBulletCostNode", "attribute": {"bulletCostCnt": 3}})");
    const int32_t charge = Define(R"({"class": "ClearChargeDataNode"})");
    Enter();
    GameEntity& actor = AddFighter(1, ActorKind::Remote);
    for (const auto reason : {EInterruptType_None, EInterruptType_Physic}) {
        actor.weaponComponent()->chargeState = 2;
        Start(actor, charge);
        actor.actionV2Component()->RemoveAction(charge, reason);
        EXPECT_EQ(actor.weaponComponent()->chargeState, reason == EInterruptType_None ? 2 : 0);
    }
    Start(actor, cost);
    EXPECT_EQ(BattleValues().shootCostBulletCnt, 3);
    battle->DestoryAll();
    EXPECT_EQ(BattleValues().shootCostBulletCnt, 1);
}

TEST_F(WeaponNodesTest, SwingHitsLivingEnemiesInFanAtWeaponRate) {
    const int32_t swing = Define(R"({"class": "MeleeAttackNode"})");
    const auto fight = [&](const char* attribute) {
        return Define(Format(
            R"({{"class": "CloseFightNode", "durationTime": 1, "attribute": {{"searchRange": 3, {0}}}}})", attribute));
    };
    const int32_t nearest = fight(R"("searchAngle": 90, "singleAtk": true)");
    const int32_t allAround = fight(R"("searchAngle": 360, "bSkllAtk": true, "bControllerDamage": true)");
    Enter();
    weaponRow.shoot_range = 3;
    weaponRow.fire_angle = 90;
    GameEntity& player = AddFighter(1, ActorKind::Local);
    AddFighter(2, ActorKind::Remote, {1, 0, 2});
    AddFighter(3, ActorKind::Remote, {-1, 0, 1.5f});
    // Not hit: a friend, a dead enemy, one behind the player, and one that is too far away.
    AddFighter(4, ActorKind::Remote, {0, 0, 1}, 2);
    AddFighter(5, ActorKind::Remote, {0, 0, 2.4f}).stateComponent()->AddState(State::Dead);
    AddFighter(6, ActorKind::Remote, {0, 0, -2});
    AddFighter(7, ActorKind::Remote, {0.5f, 0, 4});
    for (int press = 0; press < 6; ++press) Start(player, swing);
    EXPECT_THAT(TakeHitTargets(), UnorderedElementsAre(2, 3, 2, 3));
    for (int press = 0; press < 5; ++press) Start(player, nearest);
    EXPECT_THAT(TakeHitTargets(), ElementsAre(3, 3));

    GameEntity& summon = AddFighter(8, ActorKind::Bot, {}, 2);
    summon.GetComponent<IdComponent>()->ownIndex = 1;
    player.skillComponent()->SetNewSkillId(77, 0, ESkillSlotType_Weapon);
    Start(summon, allAround);
    const auto hits = TakeHits();
    ASSERT_EQ(hits.size(), 3u);
    EXPECT_EQ(std::tie(hits[2].srcIndex, hits[2].desIndex, hits[2].weaponOrSkillId, hits[2].damageType),
              std::tuple(1, 6, 77, EDamageType_Collide));

    const ActorInfosData ball{.actor_type = EActorType_FootBall}, barrel{.actor_type = EActorType_SceneInteractionItem};
    AddFighter(9, ActorKind::Remote, {0, 0, 1}).actorDataComponent()->profileData = &ball;
    AddFighter(10, ActorKind::Remote, {0, 0, 1.2f}).actorDataComponent()->profileData = &barrel;
    Start(player, nearest);
    EXPECT_THAT(TakeHitTargets(), ElementsAre(10));
}

TEST_F(WeaponNodesTest, HeldAttackDoesNotCatchUpAfterPause) {
    const int32_t held[] = {Define(R"({"class": "MeleeAttackNode", "attribute": {"atkType": 0}})"),
                            Define(R"({"class": "ShootNode"})")};
    Enter();
    weaponRow.shoot_range = 3;
    weaponRow.fire_angle = 90;
    GameEntity& player = AddFighter(1, ActorKind::Local);
    AddFighter(2, ActorKind::Remote, {0, 0, 2});
    for (const int32_t action : held) {
        player.weaponComponent()->fireRate = 0.5f;
        Start(player, action);
        Step(30);
        EXPECT_NEAR(TakeHits().size(), 5, 1);
        TimeManager::PauseFightGameClient(true);
        Step(150);
        TimeManager::PauseFightGameClient(false);
        Step(30);
        EXPECT_NEAR(TakeHits().size(), 5, 1);
        player.actionV2Component()->RemoveAction(action, EInterruptType_Force);
        Step(15);
    }
}

TEST_F(WeaponNodesTest, StopCancelsDelayedEffectOfSwing) {
    // The effect appears after 300 ms, in the fifth step after the start.
    const int32_t swing = Define(R"({"class": "MeleeAttackNode", "attribute": {"effectDelayTime": 300}})");
    bulletRows.infos[0].bullet_fire_gfx = kEffect;
    skinRow.closefight_model = 100;
    Enter();
    GameEntity& actor = AddFighter(1, ActorKind::Remote);
    actor.AddComponent<RenderTransformComponent>();
    actor.weaponComponent()->fireRate = 1;
    Start(actor, swing);
    actor.actionV2Component()->RemoveAction(swing, EInterruptType_Force);
    Step(6);
    Start(actor, swing);
    Step(10);
    Start(actor, swing);
    Step(4);
    EXPECT_EQ(LiveEffects(), 0u);
    Step();
    EXPECT_EQ(LiveEffects(), 1u);
    EXPECT_EQ(Running(actor, swing), 0);
}

TEST_F(WeaponNodesTest, ZoomBlocksFireUntilCompleteAndCanBeUndoneAtAnyTime) {
    const int32_t zoom =
        Define(R"({"class": "ZoomNode", "attribute": {"power": 2, "animationTime": 0.3, "cameraDis": 1.5}})");
    const int32_t powerless = Define(R"({"class": "ZoomNode", "attribute": {"cameraDis": 1}})");
    Enter();
    GameEntity& player = AddFighter(1, ActorKind::Local);
    const CameraHelper& rig = *camera->GetComponent<CameraHelper>();
    // The zoom takes 0.3 s: it is incomplete after 1 step, and complete after 6. It halves the field of view of 60
    // degrees.
    for (const int steps : {1, 6}) {
        Start(player, zoom);
        Step(steps);
        EXPECT_EQ(rig.cameraDist, 1.5f);
        EXPECT_EQ(player.weaponComponent()->enable, steps == 6);
        EXPECT_EQ(camera->fieldOfView == 30, steps == 6);
        player.actionV2Component()->RemoveAction(zoom, EInterruptType_None);
        EXPECT_TRUE(player.weaponComponent()->enable);
        Step(6);
        EXPECT_EQ(std::pair(camera->fieldOfView, rig.cameraDist), std::pair(60.0f, 3.0f));
    }
    Start(AddFighter(2, ActorKind::Bot, {5, 0, 0}), zoom);
    Start(player, powerless);
    Step(6);
    EXPECT_EQ(camera->fieldOfView, 60);
}

TEST_F(WeaponNodesTest, LockedEnemiesBecomeTargetsOfVolley) {
    const int32_t hunt = Define(R"({"class": "Sequence", "children": [
        {"class": "LockEnemyNode", "durationTime": 300,
         "attribute": {"aimScreenDistance": 200, "lockDistance": 30, "lockCnt": 2, "lockEffectPath": "Test/Spark"}},
        {"class": "SkillShootNode", "attribute": {"bulletId": 105, "skillShootType": 1, "ShootCnt": 2, "shootInterval": 0.19}}]})");
    Enter();
    GameEntity& player = AddFighter(1, ActorKind::Local);
    std::vector<GameEntity*> enemies;
    for (const int32_t index : {2, 3, 4}) {
        enemies.push_back(&AddFighter(index, ActorKind::Remote, {index - 3.0f, 0, 15}));
        enemies.back()->AddComponent<RenderTransformComponent>();
        GetSceneComponent<ActorGroupComponent>()->UpdateGroupData(index, index);
    }
    const auto held = [&] {
        return std::ranges::count_if(enemies, [](auto* enemy) { return enemy->renderTransformComponent()->isLock; });
    };
    Start(player, hunt);
    EXPECT_EQ(std::pair(LiveEffects(), held()), std::pair(2ul, 3l));
    player.actionV2Component()->RemoveAction(hunt, EInterruptType_Force);
    EXPECT_EQ(std::pair(LiveEffects(), held()), std::pair(0ul, 0l));

    auto& events = Watch(Quillory_ECS_GamePlay_Shooting);
    Start(player, hunt);
    enemies[0]->transformComponent()->SetPosition({-20, 0, 15});
    Step();
    EXPECT_EQ(std::pair(LiveEffects(), held()), std::pair(2ul, 2l));
    Step(4);
    std::vector<GameEntity*> hunted;
    for (const GameEntity* missile : ActiveEntities<BulletComponent>())
        hunted.push_back(missile->bulletComponent()->dest.Get());
    EXPECT_THAT(hunted, UnorderedElementsAre(enemies[1], enemies[2]));
    Step(3);
    ASSERT_EQ(events.size(), 5u);
    EXPECT_EQ(events[3].position, Vector3(1, 0.8f, 0));
    EXPECT_FALSE(events[4].bParam);
}

TEST_F(WeaponNodesTest, BallRollsForwardWhereverItFaces) {
    const int32_t bowl = Define(R"({"class": "CreateBowlingBulletNode", "attribute":
        {"bulletId": 107, "throwAngle": -30, "force": 8, "isAimTarget": true, "skillId": 5, "throwOffset": [0, 1, 1]}})");
    bulletRows.infos[EBulletType_BOWLING].bullet_radius = 0.3f;
    Enter();
    Start(AddFighter(1, ActorKind::Remote), bowl, [](ActionRequestData& request) {
        request.dataMask = ActionMask::Position;
        request.actionData.position = {0, 0, -9};
    });
    ASSERT_EQ(ActiveEntities<BulletComponent>().size(), 1u);
    const GameEntity& ball = *ActiveEntities<BulletComponent>()[0];
    EXPECT_EQ(ball.transformComponent()->GetForward(), Vector3::Back());
    const Vector3 velocity = ball.transformComponent()->GetRoot()->Object().GetComponent<Rigidbody>()->Velocity();
    // The ball starts at 8 m/s, 30 degrees upwards: 8 * cos(30°) and 8 * sin(30°).
    EXPECT_NEAR(velocity.z, 6.93f, 0.01f);
    EXPECT_NEAR(velocity.y, 4, 0.7f);
    EXPECT_EQ(ball.bulletComponent()->nPVELocalBulletSkillId, 5);
    Step(60);
    EXPECT_GT(PositionOf(ball).z, 20) << "the ball should roll on instead of sliding to a halt";
}

TEST_F(WeaponNodesTest, BarrageIntervalOnlyCountsTicksWithoutBullet) {
    const int32_t barrage = Define(R"({"class": "BOSSCreateBarrageBulletNode", "attribute":
        {"bulletId": 102, "fireCnt": 3, "interval": 0.2, "forwardOffset": [90, 0], "posOffset": [0, 2, 0]}})");
    Enter();
    GameEntity& boss = AddFighter(1, ActorKind::Remote);
    boss.actionV2Component()->Add(barrage);
    std::vector<size_t> counts;
    for (int step = 0; step < 9; ++step) {
        Step();
        counts.push_back(ActiveEntities<BulletComponent>().size());
    }
    // The interval of 0.2 s is 3 steps long. The step that fires a bullet is not part of it.
    ASSERT_THAT(counts, ElementsAre(1, 1, 1, 1, 2, 2, 2, 2, 3));
    EXPECT_EQ(ActiveEntities<BulletComponent>()[2]->transformComponent()->GetForward(), Vector3::Right());
    EXPECT_EQ(Running(boss, barrage), 0);
}

}  // namespace Quillory
