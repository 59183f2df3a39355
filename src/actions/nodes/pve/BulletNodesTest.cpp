#include "actions/nodes/testing/SkillNodeTest.h"
#include "actions/runner/ActionV2Component.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/effects/EffectLevelManager.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/pve/skills/BulletKindComponents.h"
#include "battle/pve/skills/PVE2ParticleBulletTrigger.h"
#include "battle/pve/skills/SkillGeometry.h"
#include "battle/weapons/bullets/BulletComponent.h"
#include "battle/weapons/grenades/GrenadeComponent.h"
#include "engine/scene/SceneObject.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/messages/TablesGToP.h"

namespace Quillory {

namespace {

using namespace PbProtocol;
using testing::AllOf;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

class BulletNodesTest : public SkillNodeTest {
protected:
    const std::string kDamageFilter = Node("RegistDamageFilterNode") + ",";
    const std::string kCollisionFilter = Node("RegistCollisionFilterNode", {}, false) + ",";
    const std::string kReboundFilter = Node("RegistReboundFilterNode") + ",";
    const std::string kOneMetreUp = R"("posOffset": [0, 1, 0], "bulletScale": [1, 1, 1])";

    /// Returns the directions of the player's bullets in whole degrees, clockwise from the z axis.
    std::vector<int> Headings() const {
        std::vector<int> headings;
        for (const auto* bullet : Bullets()) {
            const Vector3 direction = bullet->entity->transformComponent()->GetForward();
            headings.push_back((RoundToInt(std::atan2(direction.x, direction.z) * kRadiansToDegrees) + 360) % 360);
        }
        return headings;
    }

    /// Returns the first bullet's position in each step, for as long as the bullet exists.
    std::vector<Vector3> Path(int steps) {
        std::vector<Vector3> path;
        const EntityRef bullet = Bullets().at(0)->entity;
        for (; steps > 0 && bullet; --steps, Step()) path.push_back(PositionOf(*bullet));
        return path;
    }

    static float Max(const std::vector<Vector3>& path, float Vector3::*axis) {
        return std::ranges::max(path, {}, axis).*axis;
    }

    /// Returns how many times the path changes direction along this axis.
    static int Turns(const std::vector<Vector3>& path, float Vector3::*axis) {
        int turns = 0;
        float last = 0;
        for (size_t i = 1; i < path.size(); ++i) {
            const float change = path[i].*axis - path[i - 1].*axis;
            if (std::abs(change) < 0.001f) continue;
            turns += std::exchange(last, change) * change < 0;
        }
        return turns;
    }

    void Stop(int32_t action) { player->actionV2Component()->RemoveAction(action, EInterruptType_Force); }
};

TEST_F(BulletNodesTest, PatternsFireInExpectedDirectionsAndLeaveNothing) {
    SetLevels({"1|100|4|0"});
    Row().turnback_distance = 5;
    const std::vector<std::pair<std::string, std::vector<int>>> cases = {
        {Node("CreateNormalScatterNode"), {0, 90, 180, 270}},
        {Node("CreateAroundBulletNode", R"("initAngle": 10, "aroundDistance": 2)"), {10, 100, 190, 280}},
        {Node("CreateReboundBulletNode", R"("bulletAngle": 30, "airWallRadius": 8)"), {0, 30, 210, 180}},
        {Node("CreateTrackBulletNode", R"("bulletAngle": 30, "initBulletAngle": 5, "airWallRadius": 8)"),
         {5, 35, 215, 185}},
        {Node("CreateTurnBackBulletNode", R"("bulletAngle": [20], "initBulletAngle": [45])"), {45, 65, 245, 225}},
        {Node("CreateTurnBackBulletNode"), {}},
        {Node("CreateBounceBulletNode", R"("initAngle": 45, "elevationAngle": 40, "gravity": 9)"), {45, 135, 225, 315}},
        {Node("CreateSplitBulletNode", R"("splitAngle": [60])"), {330, 350, 10, 30}},
        {Node("CreateSplitBulletNode"), {}},
        {Node("CreateSpikeBulletNode", R"("outRadius": 3, "apexHight": 5)"), {0, 0, 0, 0}},
        {Node("CreateBarrageBulletNode", R"("offsetAngle": 90, "shootCnt": 3, "shootInterval": 1)"), {90}},
        {Node("CreateChargeMissibleNode",
              R"("searchRange": 9, "orderLoopCnt": 4, "startAngle": -60, "angleRange": 120)"),
         {300, 300, 300, 300}},
        {Node("Pve2LocalMissileShootNode", R"("eSrcPosType": "FSPT_MuzzleRoot", "eTargetSearchType": 1)"), {}}};
    std::vector<int32_t> actions;
    for (const auto& [node, headings] : cases)
        actions.push_back(DefineSkill(kDamageFilter + kCollisionFilter + kReboundFilter + node));
    EnterCave();
    for (size_t i = 0; i < cases.size(); ++i) {
        SCOPED_TRACE(cases[i].first);
        Start(*player, actions[i]);
        if (i == 9) EXPECT_THAT(Bullets(), SizeIs(4));
        else EXPECT_EQ(Headings(), cases[i].second);
        EXPECT_THAT(EffectsOf(*player).TargetFilters(), SizeIs(3));
        Step(3);
        Stop(actions[i]);
        EXPECT_EQ(BulletEntities(), 0);
        EXPECT_THAT(EffectsOf(*player).TargetFilters(), IsEmpty());

        GameEntity& other = NewActor(50 + static_cast<int32_t>(i), ActorKind::Bot);
        Start(other, actions[i]);
        other.Destroy();
        Step();
        EXPECT_EQ(BulletEntities(), 0);
    }
}

TEST_F(BulletNodesTest, PassiveSkillUsesIntervalAndCountOfItsLevel) {
    // Level 1 fires 1 bullet every 0.99 s (15 steps), level 2 fires 3 bullets every 0.39 s (6 steps).
    SetLevels({"0|0.99|1|0", "0|0.39|3|0"});
    Row().turnback_distance = 20;
    const int32_t skill =
        DefineSkill(Node("CreateTurnBackBulletNode", R"("bulletAngle": [10], "initBulletAngle": [0, 45])"));
    EnterCave();
    Start(*player, skill);
    Step(14);
    EXPECT_THAT(Headings(), ElementsAre(180));
    Step();
    EXPECT_THAT(Headings(), ElementsAre(225));
    SetSkillLevel(2);
    Step(5);
    EXPECT_THAT(Headings(), ElementsAre(225));
    Step();
    EXPECT_THAT(Headings(), ElementsAre(0, 190, 180));
    Step(6);
    EXPECT_THAT(Headings(), ElementsAre(45, 235, 225));
}

TEST_F(BulletNodesTest, ReboundingBulletStaysInCircleAndOutlastsCycle) {
    // A cycle lasts 1 s, the bullet 4 s (60 steps).
    SetLevels({"0|1|1|0"});
    Row().bullet_exist_time = 4;
    const int32_t skill =
        DefineSkill(kDamageFilter + kReboundFilter +
                    Node("CreateReboundBulletNode", kOneMetreUp + R"(, "initBulletAngle": 200, "airWallRadius": 8)"));
    EnterCave();
    AddWall(4);
    Start(*player, skill);
    const auto path = Path(100);
    EXPECT_NEAR(path.size(), 4 * 15, 1);
    EXPECT_NEAR(Max(path, &Vector3::z), 4, 0.01);
    EXPECT_GE(Turns(path, &Vector3::z), 3);
    float way = 0;
    for (size_t i = 1; i < path.size(); ++i) {
        EXPECT_LT(Distance(path[i], {0, 1, 0}), 8.05) << i;
        way += Distance(path[i], path[i - 1]);
    }
    EXPECT_GT(way, 50) << "the bullet should not get stuck";
}

TEST_F(BulletNodesTest, TrackingBulletFollowsEnemyUntilItHits) {
    Row().track_time = 10;
    const int32_t skill = DefineSkill(kDamageFilter + kReboundFilter +
                                      Node("CreateTrackBulletNode", kOneMetreUp + R"(, "airWallRadius": 9)"));
    EnterCave();
    AddElite(2, {5, 0, 3});
    AddElite(3, {-8, 0, 0});
    Start(*player, skill);
    EXPECT_THAT(Headings(), ElementsAre(59)) << "should fly towards enemy 2: atan(5 / 3)";
    EXPECT_THAT(TargetsHitDuring(8), ElementsAre(2));
    EXPECT_FALSE(Bullets().at(0)->entity->bulletTrackComponent()->target);
    EXPECT_GT(Bullets().at(0)->Position().Length(), 8);
}

TEST_F(BulletNodesTest, TurnBackBulletGrowsReturnsAndHurtsBothWays) {
    Row().turnback_distance = 5;
    Row().bullet_exist_time = 0.75f;
    Row().turnback_scale_start.Make() = {.x = 1, .y = 1, .z = 1};
    Row().turnback_scale_end.Make() = {.x = 3, .y = 3, .z = 3};
    const int32_t skill =
        DefineSkill(kDamageFilter + Node("CreateTurnBackBulletNode",
                                         R"("posOffset": [0, 1, 0], "bulletAngle": [0], "initBulletAngle": [180])"));
    EnterCave();
    // The enemy stands next to the bullet's path, where only a bullet that has grown can hit it.
    AddElite(2, {1.1f, 0, 2.5f});
    Start(*player, skill);
    const auto path = Path(30);
    EXPECT_NEAR(Max(path, &Vector3::z), 5, 0.01);
    EXPECT_NEAR(path.back().z, 0, 0.01);
    EXPECT_THAT(TargetsHitDuring(1), ElementsAre(2, 2));
    EffectsOf(*player).CreateBullet(kSkill, {Row(), 1, {0, 1, 0}, {0, 1, 9}}, {PVEBulletType::Penetrate});
    EXPECT_EQ(Bullets().at(0)->entity->transformComponent()->GetRoot()->LocalScale(), Vector3::One());
}

TEST_F(BulletNodesTest, OrbitFollowsPlayerAndHurtsOncePerRevolution) {
    Row().bullet_exist_time = 100;
    Row().bullet_speed = 11;
    const int32_t skill =
        DefineSkill(kDamageFilter + Node("CreateAroundBulletNode", kOneMetreUp + R"(, "aroundDistance": 3)"));
    EnterCave();
    Start(*player, skill);
    Step(10);
    player->transformComponent()->SetPosition({20, 0, 0});
    AddElite(2, {20, 0, -3});
    const auto path = Path(300);
    int passes = 0;
    for (size_t i = 2; i < path.size(); ++i) {
        EXPECT_NEAR(Distance(path[i], {20, 1, 0}), 3, 0.01);
        passes += path[i - 1].x < 20 && path[i].x >= 20;
    }
    EXPECT_GT(passes, 5);
    EXPECT_NEAR(TargetsHitDuring(1).size(), passes, 1);
}

TEST_F(BulletNodesTest, BouncingBulletExplodesAtEachLanding) {
    Row().bullet_speed = 6.5f;
    Row().bullet_radius = 0.6f;
    Row().bullet_exist_time = 3;
    Row().explosion_effect = kEffect;
    const int32_t skill = DefineSkill(
        kDamageFilter + Node("CreateBounceBulletNode", kOneMetreUp + R"(, "elevationAngle": 45, "gravity": 10)"));
    EnterCave();
    Start(*player, skill);
    const auto path = Path(100);
    EXPECT_NEAR(path.size(), 3 * 15, 1) << "should exist for 3 s, at 15 steps per second";
    EXPECT_GE(Turns(path, &Vector3::y), 5);
    EXPECT_GE(LiveEffects(), 4);
    EXPECT_THAT(EffectsOf(*player).TargetFilters(), SizeIs(1));

    // The bullet hits this wall while rising. If it were falling, it wouldn't bounce again.
    AddWall(5.5f);
    Start(*player, skill);
    const auto againstWall = Path(100);
    EXPECT_NEAR(Max(againstWall, &Vector3::z), 5.5, 0.01);
    EXPECT_LT(againstWall.back().z, 5);
}

TEST_F(BulletNodesTest, SpikeOnlyHurtsWhenItLands) {
    Row().bullet_radius = 1;
    const int32_t skill = DefineSkill(kDamageFilter + Node("CreateSpikeBulletNode", R"("apexHight": 4.5)"));
    EnterCave();
    AddElite(2, {1, 0, 0});
    Start(*player, skill);
    EXPECT_THAT(TargetsHitDuring(7), IsEmpty());
    const auto path = Path(30);
    EXPECT_LT(path.back().y, 1);
    EXPECT_THAT(TargetsHitDuring(1), ElementsAre(2));
}

TEST_F(BulletNodesTest, ChargedMissileWaitsThenSlidesAlongWall) {
    // Fires 1 missile every 100 s.
    SetLevels({"2|100|1|0"});
    Row().bullet_firestorage_gfx = kEffect;
    const int32_t skill =
        DefineSkill(kDamageFilter + Node("CreateChargeMissibleNode",
                                         kOneMetreUp + R"(, "searchRange": 9, "orderLoopCnt": 1, "startAngle": 20,
                      "delayTime": 3, "bUsePhysics": true, "alterPath": "Test/Spark")"));
    EnterCave();
    AddWall(4);
    for (int run = 0; run < 3; ++run) {
        Start(*player, skill);
        const GameEntity& missile = *Bullets().at(0)->entity;
        const Ref<SceneObject> model = &missile.renderTransformComponent()->GetRoot()->Object();
        EXPECT_EQ(missile.transformComponent()->GetRoot()->Find("main")->LocalScale().x, 2);
        EXPECT_FALSE(model->ActiveSelf());
        EXPECT_EQ(LiveEffects(), 2);
        if (run == 2) break;
        Stop(skill);
        EXPECT_TRUE(model->ActiveSelf());
        EXPECT_EQ(LiveEffects(), 0);
    }
    EXPECT_THAT(Path(40), Each(Vector3{0, 1, 0}));
    const auto path = Path(100);
    EXPECT_EQ(LiveEffects(), 0);
    EXPECT_NEAR(Max(path, &Vector3::z), 4, 0.3);
    EXPECT_GT(path.back().x, 15);
}

TEST_F(BulletNodesTest, SplitDependsOnGenerationAndManyVolleysLeaveNothing) {
    // A cycle of 0.99 s (15 steps) fires 1 bullet. It splits into 3 bullets, and each of these into 2.
    SetLevels({"0|0.99|1|0"});
    Row().bullet_exist_time = 0.3f;
    const int32_t skill = DefineSkill(kDamageFilter + Node("CreateSplitBulletNode", kOneMetreUp + R"(, "maxSplitCnt": 3,
                                      "newSplitCnt": [3, 2], "splitRatio": [0.5], "splitAngle": [10, 90])"));
    EnterCave();
    Start(*player, skill);
    Step(4);
    EXPECT_THAT(Headings(), ElementsAre(315, 0, 45));
    EXPECT_EQ(Bullets().at(0)->entity->renderTransformComponent()->GetRoot()->LocalScale().x, 0.5f);
    Step(5);
    EXPECT_EQ(BulletEntities(), 6);
    Step(6 + 15 * 9);
    EXPECT_EQ(BulletEntities(), 1);
    EXPECT_EQ(Bullets().at(0)->entity->renderTransformComponent()->GetRoot()->LocalScale().x, 1);
    Stop(skill);
    EXPECT_EQ(BulletEntities(), 0);
}

TEST_F(BulletNodesTest, BarragePassesThroughEnemiesUpToWall) {
    const int32_t skill =
        DefineSkill(kDamageFilter + Node("CreateBarrageBulletNode",
                                         kOneMetreUp + R"(, "shootCnt": 3, "shootInterval": 0.19, "isRaycast": true)"));
    EnterCave();
    // The bullets fly 1 m per step, and follow each other after 3 steps. Enemies 2 and 3 are 2 and 6 m away, enemy 4 is
    // behind the wall.
    AddWall(8);
    for (const int32_t index : {2, 3, 4}) AddElite(index, {0, 0, 4.0f * static_cast<float>(index) - 6});
    Start(*player, skill);
    EXPECT_THAT(TargetsHitDuring(20), ElementsAre(2, 2, 3, 2, 3, 3));
    EXPECT_EQ(BulletEntities(), 0);
}

TEST_F(BulletNodesTest, MissilesHitTheirTargetsInTurn) {
    // Fires 5 missiles every 100 s, at targets within 20 m.
    SetLevels({"20|100|5|0"});
    // The damage filter must also work if it is added before the collision filter.
    const int32_t skill =
        DefineSkill(kDamageFilter + kCollisionFilter + Node("Pve2LocalMissileShootNode", R"("eTargetSearchType": 1,
        "eSrcPosType": 3, "followSrcHeight": true, "forwardSearchAngle": 60, "attackStayTime": 0.5)"));
    EnterCave();
    AddElite(3, {-4, 0, 6});
    AddElite(2, {2, 0, 4});
    AddElite(4, {0, 0, -3});
    Start(*player, skill);
    EXPECT_THAT(TargetsHitDuring(60), ElementsAre(2, 3, 2, 3, 2));
    EXPECT_EQ(BulletEntities(), 0);
}

TEST_F(BulletNodesTest, SummonFiresForItsOwnerAndMonsterAimsAtPlayer) {
    // Fires 2 bullets every 100 s, at targets within 20 m.
    SetLevels({"20|100|2|0"});
    const int32_t summoned =
        DefineSkill(Node("RegistDamageFilterNode", R"("isSummonUse": true)") + "," +
                    Node("Pve2LocalMissileShootNode", R"("isSummon": true, "eTargetSearchType": 2)"));
    const int32_t barrage =
        DefineSkill(kDamageFilter + Node("CreateBarrageBulletNode", kOneMetreUp + R"(, "isTrack": true)"));
    EnterCave();
    GameEntity& pet = NewActor(7, ActorKind::Bot);
    pet.GetComponent<IdComponent>()->ownIndex = 1;
    Start(pet, summoned);
    EXPECT_THAT(Bullets(), SizeIs(2));
    EXPECT_THAT(EffectsOf(*player).TargetFilters(), SizeIs(1));
    EXPECT_THAT(EffectsOf(pet).TargetFilters(), IsEmpty());
    pet.Destroy();
    Step();
    EXPECT_EQ(BulletEntities(), 0);
    EXPECT_THAT(EffectsOf(*player).TargetFilters(), IsEmpty());

    GetSceneInfo()->m_kCampActorEntityMap[player->actorDataComponent()->Camp] = {player};
    GameEntity& elite = AddElite(2, {8, 0, 6});
    Start(elite, barrage);
    const auto& shots = need(EffectsOf(elite).Bullets(kSkill), "shots").GetBulletMap();
    ASSERT_THAT(shots, SizeIs(1));
    EXPECT_LT(Angle(shots.begin()->second.Velocity(), PositionOf(*player) - Vector3{8, 1, 6}), 1);
}

TEST_F(BulletNodesTest, BulletsStopListedBulletsOfOtherSide) {
    SetLevels({"20|100|1|0"});
    Row().damage_inner_radius = 0.5f;
    Row().withstand_ids.Make().values = {kBullet};
    const int32_t barrage =
        DefineSkill(kDamageFilter + Node("CreateBarrageBulletNode", kOneMetreUp + R"(, "isTrack": true)"));
    EnterCave();
    GameEntity& other = AddElite(2, {0, 0, 10});
    GetSceneInfo()->m_kCampActorEntityMap[player->actorDataComponent()->Camp] = {player};
    const auto stepsInTheAir = [&] {
        for (GameEntity* shooter : {player, &other}) Start(*shooter, barrage);
        int steps = 0;
        for (; BulletEntities() > 0 && steps < 300; ++steps) Step();
        for (GameEntity* shooter : {player, &other})
            shooter->actionV2Component()->RemoveAction(barrage, EInterruptType_Force);
        return steps;
    };
    const int untilTheyMeet = stepsInTheAir();
    other.AddComponent(IndexOf<TagRoleTypeComponent>);
    EXPECT_GT(stepsInTheAir(), 2 * untilTheyMeet) << "bullets of the same side should not stop each other";
}

TEST_F(BulletNodesTest, ParticleBulletsHurtWithAndWithoutJobSystem) {
    // Fires 3 bullets every 100 s, at targets within 20 m.
    SetLevels({"20|100|3|0"});
    content.Bundle("particles.vessand").Add("Test/Swarm", "template", R"({"name": "Swarm",
        "EffectCtrl": {"lifetime": 5, "systems": ["Bullets"]}, "children": [{"name": "Bullets", "position": [0, 1, 0],
        "PVE2ParticleBulletTrigger": {"maxSpeed": 6},
        "ParticleSystem": {"main": {"space": "world", "playOnAwake": false, "startLifetime": 4, "startSpeed": 5,
                                    "startSize": 0.5}, "trigger": {"enabled": true, "kill": true}}}]})");
    AddTable(EffectLevel{.infos = {{.tblId = 1, .effectName = "Test/Swarm", .typeId = 1}}});
    Row().model_path = "Test/Swarm";
    Row().bullet_radius = 1;
    const int32_t skill =
        DefineSkill(kDamageFilter + Node("Pve2LocalMissileShootNode",
                                         R"("eTargetSearchType": 4, "bulletMode": 1, "forwardSearchAngle": 90)"));
    const int32_t atEnemy =
        DefineSkill(kDamageFilter + Node("Pve2LocalMissileShootNode",
                                         R"("eTargetSearchType": 4, "bulletMode": 2, "forwardSearchAngle": 90)"));
    const int32_t atRegion = DefineSkill(kDamageFilter + Node("Pve2LocalMissileShootNode", R"("eTargetSearchType": 5,
        "startAngle": 50, "orderLoopCnt": 1, "searchRangeMin": 7.8, "searchRangeMax": 7.8, "scatterRange": 0.2)"));
    EnterCave();
    AddElite(2, {6, 0, 5});
    // No particle of the swarm touches an enemy in flight. The hits come from explosions at the targets, when the
    // effect ends.
    for (const int32_t swarm : {atEnemy, atRegion}) {
        Start(*player, swarm);
        EXPECT_THAT(TargetsHitDuring(90), ElementsAre(2, 2, 2)) << swarm;
        Stop(swarm);
    }
    for (const bool useJobSystem : {false, true}) {
        Start(*player, skill);
        for (auto* trigger : SceneObject::FindObjectsOfType<PVE2ParticleBulletTrigger>())
            trigger->useJobSystem = useJobSystem;
        EXPECT_THAT(TargetsHitDuring(5), IsEmpty());
        EXPECT_THAT(TargetsHitDuring(40), ElementsAre(2, 2, 2)) << useJobSystem;
        EXPECT_THAT(Bullets(), IsEmpty());
        Stop(skill);
    }
}

TEST_F(BulletNodesTest, OneVolleyOfBulletsOrGrenadesIsFiredPerStep) {
    // With `isBuffParam2`: 3 volleys of 2 bullets every 100 s.
    SetLevels({"100|3|2"});
    Row().bullet_type = EBulletType_RPG;
    const std::string second = R"("isBuffParam2": true, )";
    const int32_t sniper =
        DefineSkill(Node("PVE2NormalBulletShootNode", R"("eWeaponType": 5, "fireAngleRange": 60)"), second);
    const int32_t grenades =
        DefineSkill(Node("PVE2NormalBulletShootNode", R"("eWeaponType": 8, "distance": 5, "gravity": -9)"), second);
    EnterCave();
    player->transformComponent()->SetPosition({30, 1, 0});
    Start(*player, sniper);
    ASSERT_THAT(ActiveEntities<BulletComponent>(), SizeIs(2));
    EXPECT_EQ(ActiveEntities<BulletComponent>()[0]->bulletComponent()->nPVELocalBulletSkillId, kSkill);
    EXPECT_NEAR(PositionOf(*ActiveEntities<BulletComponent>()[0]).x, 30, 1);
    Start(*player, grenades);
    Step(4);
    EXPECT_THAT(ActiveEntities<BulletComponent>(), SizeIs(6));
    EXPECT_THAT(ActiveEntities<GrenadeComponent>(), SizeIs(6));
}

TEST_F(BulletNodesTest, MonsterInCrowdAlsoFiresOneVolleyPerStep) {
    // With `isBuffParam2`: one volley of 3 bullets every 100 s.
    SetLevels({"100|1|3"});
    Row().bullet_type = EBulletType_RPG;
    const int32_t sniper =
        DefineSkill(Node("PVE2NormalBulletShootNode", R"("eWeaponType": 5)"), R"("isBuffParam2": true, )");
    EnterCave();
    player->AddComponent(IndexOf<AIMassAgentComponent>);
    Start(*player, sniper);
    Step(2);
    EXPECT_THAT(ActiveEntities<BulletComponent>(), SizeIs(3));
    Stop(sniper);
    Step(9);
    EXPECT_THAT(ActiveEntities<BulletComponent>(), SizeIs(3));
}

TEST_F(BulletNodesTest, BriefOrInvalidSkillLeavesNothing) {
    // The interval of the only level is invalid.
    SetLevels({"1|x|3|0"});
    const int32_t brief = Define(R"({"class": "RegistDamageFilterNode", "durationTime": 1})");
    const int32_t lasting = Define(R"({"class": "RegistReboundFilterNode", "durationTime": 300})");
    const int32_t broken = DefineSkill(Node("CreateAroundBulletNode"));
    const int32_t aura = Define(Node("AddPve2LocalDamageAOENode", {}, false));
    EnterCave();
    for (const int32_t action : {brief, broken, aura}) Start(*player, action);
    SetSkillLevel(1);
    Step(2);
    EXPECT_THAT(EffectsOf(*player).TargetFilters(), IsEmpty());
    EXPECT_EQ(BulletEntities(), 0);
    EXPECT_THAT(TakeErrors(), AllOf(SizeIs(2), Each("Buff 550001 has the malformed level \"1|x|3|0\"")));
    // A lasting filter exists while its action runs, and is removed however the action ends.
    ExpectChanges(lasting, ActorKind::Bot, {{"filters", "1"}});
}

}  // namespace

}  // namespace Quillory
