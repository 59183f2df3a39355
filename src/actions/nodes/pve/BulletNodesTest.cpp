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
    // Nodes that a skill needs so that its bullets hurt enemies, end when they touch one, or rebound.
    const std::string kDamageFilter = Node("RegistDamageFilterNode") + ",";
    const std::string kCollisionFilter = Node("RegistCollisionFilterNode", {}, WithoutBullet) + ",";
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

    static float Length(const std::vector<Vector3>& path) {
        float length = 0;
        for (size_t i = 1; i < path.size(); ++i) length += Distance(path[i], path[i - 1]);
        return length;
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

    /// Defines a skill whose bullets hurt enemies, end when they touch one, and rebound.
    int32_t DefineSkillWithFilters(const std::string& node) {
        return DefineSkill(kDamageFilter + kCollisionFilter + kReboundFilter + node);
    }
    /// Ends a skill that the player has just started, which is defined by `DefineSkillWithFilters`. Then does the same
    /// by destroying another actor that uses it.
    void ExpectEndRemovesBulletsAndFilters(int32_t skill) {
        EXPECT_THAT(EffectsOf(*player).TargetFilters(), SizeIs(3));
        Step(3);
        Stop(skill);
        EXPECT_EQ(BulletEntities(), 0);
        EXPECT_THAT(EffectsOf(*player).TargetFilters(), IsEmpty());

        GameEntity& other = NewActor(skill, ActorKind::Bot);
        Start(other, skill);
        other.Destroy();
        Step();
        EXPECT_EQ(BulletEntities(), 0);
    }

    /// Defines a skill that fires one bullet per second. It splits into 3 bullets after 0.3 s, and each of these into 2
    /// bullets 0.3 s later.
    int32_t DefineSplittingBullet() {
        SetBulletLevels({{.interval = 0.99f}});
        Row().bullet_exist_time = 0.3f;
        // The first angle is for the bullets that are fired, here only one, and the second for those of the first
        // split.
        return DefineSkill(kDamageFilter +
                           Node("CreateSplitBulletNode", kOneMetreUp + R"(, "maxSplitCnt": 3, "newSplitCnt": [3, 2],
                                "splitRatio": [0.5], "splitAngle": [10, 90])"));
    }
    float SizeOfFirstBullet() const {
        return Bullets().at(0)->entity->renderTransformComponent()->GetRoot()->LocalScale().x;
    }

    int32_t DefineBouncingBullet() {
        Row().bullet_speed = 6.5f;
        Row().bullet_radius = 0.6f;
        Row().bullet_exist_time = 3;
        Row().explosion_effect = kEffect;
        return DefineSkill(kDamageFilter +
                           Node("CreateBounceBulletNode", kOneMetreUp + R"(, "elevationAngle": 45, "gravity": 10)"));
    }

    /// Defines a skill that fires a bullet along the z axis. It grows to three times its size, turns back after 5 m,
    /// and hurts enemies.
    int32_t DefineGrowingTurnBackBullet() {
        Row().turnback_distance = 5;
        Row().bullet_exist_time = 0.75f;
        Row().turnback_scale_start.Make() = {.x = 1, .y = 1, .z = 1};
        Row().turnback_scale_end.Make() = {.x = 3, .y = 3, .z = 3};
        return DefineSkill(kDamageFilter +
                           Node("CreateTurnBackBulletNode",
                                R"("posOffset": [0, 1, 0], "bulletAngle": [0], "initBulletAngle": [180])"));
    }

    /// Defines a skill whose missile charges for 3 s, and then flies at an angle of 20 degrees.
    int32_t DefineChargedMissile() {
        // These missiles use the search radius as their size.
        SetBulletLevels({{.searchRadius = 2, .interval = kOnlyOnce}});
        // The same effect shows the charge and, as `alterPath`, marks the target.
        Row().bullet_firestorage_gfx = kEffect;
        return DefineSkill(kDamageFilter +
                           Node("CreateChargeMissibleNode", kOneMetreUp +
                                                                R"(, "searchRange": 9, "orderLoopCnt": 1,
            "startAngle": 20, "delayTime": 3, "bUsePhysics": true, "alterPath": "Test/Spark")"));
    }

    /// Adds the template "Test/Swarm", whose particles are the bullets of the skill. Each skill fires 3 of them.
    void UseParticlesAsBullets() {
        SetBulletLevels({{.searchRadius = 20, .interval = kOnlyOnce, .bullets = 3}});
        content.Bundle("particles.vessand").Add("Test/Swarm", "template", R"({"name": "Swarm",
            "EffectCtrl": {"lifetime": 5, "systems": ["Bullets"]}, "children": [{"name": "Bullets", "position": [0, 1, 0],
            "PVE2ParticleBulletTrigger": {"maxSpeed": 6},
            "ParticleSystem": {"main": {"space": "world", "playOnAwake": false, "startLifetime": 4, "startSpeed": 5,
                                        "startSize": 0.5}, "trigger": {"enabled": true, "kill": true}}}]})");
        AddTable(EffectLevel{.infos = {{.tblId = 1, .effectName = "Test/Swarm", .typeId = 1}}});
        Row().model_path = "Test/Swarm";
        Row().bullet_radius = 1;
    }
    int32_t DefineMissile(const std::string& record) {
        return DefineSkill(kDamageFilter + Node("Pve2LocalMissileShootNode", record));
    }
    const std::string kAtNearestEnemy =
        R"("eTargetSearchType": "STT_PickSingleRandomEnemy", "forwardSearchAngle": 90, )";

    /// Defines a skill that fires 3 volleys of 2 bullets.
    int32_t DefineVolleys(EWeaponType type, const std::string& record) {
        SetVolleyLevels({{.interval = kOnlyOnce, .volleys = 3, .bulletsPerVolley = 2}});
        Row().bullet_type = EBulletType_RPG;
        return DefineSkill(Node("PVE2NormalBulletShootNode", Format(R"("eWeaponType": {0}, )", type) + record),
                           R"("isBuffParam2": true, )");
    }

    void Stop(int32_t action) { player->actionV2Component()->RemoveAction(action, EInterruptType_Force); }
};

TEST_F(BulletNodesTest, PatternsFireInExpectedDirections) {
    SetBulletLevels({{.searchRadius = 1, .interval = kOnlyOnce, .bullets = 4}});
    Row().turnback_distance = 5;
    // The nodes, and the directions in which they fire.
    const std::vector<std::pair<std::string, std::vector<int>>> cases = {
        {Node("CreateNormalScatterNode"), {0, 90, 180, 270}},
        {Node("CreateAroundBulletNode", R"("initAngle": 10, "aroundDistance": 2)"), {10, 100, 190, 280}},
        {Node("CreateReboundBulletNode", R"("bulletAngle": 30, "airWallRadius": 8)"), {0, 30, 210, 180}},
        {Node("CreateTrackBulletNode", R"("bulletAngle": 30, "initBulletAngle": 5, "airWallRadius": 8)"),
         {5, 35, 215, 185}},
        {Node("CreateTurnBackBulletNode", R"("bulletAngle": [20], "initBulletAngle": [45])"), {45, 65, 245, 225}},
        {Node("CreateBounceBulletNode", R"("initAngle": 45, "elevationAngle": 40, "gravity": 9)"), {45, 135, 225, 315}},
        {Node("CreateSplitBulletNode", R"("splitAngle": [60])"), {330, 350, 10, 30}},
        {Node("CreateBarrageBulletNode", R"("offsetAngle": 90, "shootCnt": 3, "shootInterval": 1)"), {90}},
        {Node("CreateChargeMissibleNode",
              R"("searchRange": 9, "orderLoopCnt": 4, "startAngle": -60, "angleRange": 120)"),
         {300, 300, 300, 300}}};
    std::vector<int32_t> skills;
    for (const auto& [node, headings] : cases) skills.push_back(DefineSkillWithFilters(node));
    EnterCave();
    for (size_t i = 0; i < cases.size(); ++i) {
        SCOPED_TRACE(cases[i].first);
        Start(*player, skills[i]);
        EXPECT_EQ(Headings(), cases[i].second);
        ExpectEndRemovesBulletsAndFilters(skills[i]);
    }
}

TEST_F(BulletNodesTest, SpikesFlyUpwards) {
    SetBulletLevels({{.searchRadius = 1, .interval = kOnlyOnce, .bullets = 4}});
    const int32_t skill = DefineSkillWithFilters(Node("CreateSpikeBulletNode", R"("outRadius": 3, "apexHight": 5)"));
    EnterCave();
    Start(*player, skill);
    EXPECT_THAT(Bullets(), SizeIs(4));
    for (const auto* bullet : Bullets()) EXPECT_NEAR(bullet->Direction().y, 1, 0.01f);
    ExpectEndRemovesBulletsAndFilters(skill);
}

TEST_F(BulletNodesTest, PatternsWithoutAnglesOrTargetsFireNothing) {
    SetBulletLevels({{.searchRadius = 1, .interval = kOnlyOnce, .bullets = 4}});
    // The first two nodes have no angles. The third one aims at a random enemy (`eTargetSearchType` 1), but there is
    // none. The filters of these skills must still be removed at their end.
    const int32_t skills[] = {
        DefineSkillWithFilters(Node("CreateTurnBackBulletNode")), DefineSkillWithFilters(Node("CreateSplitBulletNode")),
        DefineSkillWithFilters(
            Node("Pve2LocalMissileShootNode", R"("eSrcPosType": "FSPT_MuzzleRoot", "eTargetSearchType": 1)"))};
    EnterCave();
    for (const int32_t skill : skills) {
        Start(*player, skill);
        EXPECT_THAT(Bullets(), IsEmpty()) << skill;
        ExpectEndRemovesBulletsAndFilters(skill);
    }
}

TEST_F(BulletNodesTest, PassiveSkillUsesIntervalAndCountOfItsLevel) {
    // Level 1 fires every 15 steps, level 2 every 6 steps.
    SetBulletLevels({{.interval = 0.99f, .bullets = 1}, {.interval = 0.39f, .bullets = 3}});
    Row().turnback_distance = 20;
    // The first angle of each volley is 0 and 45 degrees in turn. Half of the bullets, rounded up, fly backwards. These
    // are fired last, and in reverse order.
    const int32_t skill =
        DefineSkill(Node("CreateTurnBackBulletNode", R"("bulletAngle": [10], "initBulletAngle": [0, 45])"));
    EnterCave();
    Start(*player, skill);
    Step(14);
    EXPECT_THAT(Headings(), ElementsAre(0 + 180)) << "the first volley should still fly";
    Step();
    EXPECT_THAT(Headings(), ElementsAre(45 + 180)) << "the second volley should replace the first";
    SetSkillLevel(2);
    Step(5);
    EXPECT_THAT(Headings(), ElementsAre(45 + 180));
    Step();
    EXPECT_THAT(Headings(), ElementsAre(0, 0 + 10 + 180, 0 + 180)) << "should already use the shorter interval";
    Step(6);
    EXPECT_THAT(Headings(), ElementsAre(45, 45 + 10 + 180, 45 + 180));
}

TEST_F(BulletNodesTest, ReboundingBulletStaysInCircleAndOutlastsCycle) {
    constexpr float kCycle = 1, kLifetime = 4, kRadius = 8, kWall = 4;
    SetBulletLevels({{.interval = kCycle}});
    Row().bullet_exist_time = kLifetime;
    const int32_t skill =
        DefineSkill(kDamageFilter + kReboundFilter +
                    Node("CreateReboundBulletNode",
                         kOneMetreUp + Format(R"(, "initBulletAngle": 200, "airWallRadius": {0})", kRadius)));
    EnterCave();
    AddWall(kWall);
    Start(*player, skill);
    const auto path = Path(100);
    EXPECT_NEAR(path.size(), kLifetime * kStepsPerSecond, 1) << "the next cycle should not remove the bullet";
    EXPECT_NEAR(Max(path, &Vector3::z), kWall, 0.01) << "should fly up to the wall";
    EXPECT_GE(Turns(path, &Vector3::z), 3) << "should rebound several times";
    const Vector3 centre{0, 1, 0};
    for (const Vector3& position : path) EXPECT_LT(Distance(position, centre), kRadius + 0.05);
    // The positions are only known once per step, so the measured path cuts off the corners.
    EXPECT_GT(Length(path), Row().bullet_speed * kLifetime - 10) << "the bullet should not get stuck";
}

TEST_F(BulletNodesTest, TrackingBulletFollowsEnemyUntilItHits) {
    Row().track_time = 10;
    const int32_t skill = DefineSkill(kDamageFilter + kReboundFilter +
                                      Node("CreateTrackBulletNode", kOneMetreUp + R"(, "airWallRadius": 9)"));
    EnterCave();
    const GameEntity& nearest = AddElite(2, {5, 0, 3});
    AddElite(3, {-8, 0, 0});
    Start(*player, skill);
    const float towardsNearest = std::atan2(PositionOf(nearest).x, PositionOf(nearest).z) * kRadiansToDegrees;
    EXPECT_THAT(Headings(), ElementsAre(RoundToInt(towardsNearest)));
    EXPECT_THAT(TargetsHitDuring(8), ElementsAre(2));
    EXPECT_FALSE(Bullets().at(0)->entity->bulletTrackComponent()->target) << "should stop tracking after the hit";
    EXPECT_GT(Bullets().at(0)->Position().Length(), 8) << "should fly on after the hit";
}

TEST_F(BulletNodesTest, TrackingBulletDoesNotJumpAfterHit) {
    const int32_t skill = DefineSkill(kDamageFilter + kReboundFilter +
                                      Node("CreateTrackBulletNode", kOneMetreUp + R"(, "airWallRadius": 9)"));
    EnterCave();
    // The bullet flies exactly away from the player. After the hit, it therefore continues to a random point.
    AddElite(2, {0, 0, 4});
    Start(*player, skill);
    const auto path = Path(25);
    const float metresPerStep = Row().bullet_speed / kStepsPerSecond;
    for (size_t i = 1; i < path.size(); ++i)
        EXPECT_LT(Distance(path[i - 1], path[i]), metresPerStep + 0.01f) << "step " << i;
}

TEST_F(BulletNodesTest, TurnBackBulletReturnsToPlayer) {
    const int32_t skill = DefineGrowingTurnBackBullet();
    EnterCave();
    Start(*player, skill);
    const auto path = Path(30);
    EXPECT_NEAR(Max(path, &Vector3::z), 5, 0.01) << "should fly out to `turnback_distance`";
    EXPECT_NEAR(path.back().z, 0, 0.01);
}

TEST_F(BulletNodesTest, GrownTurnBackBulletHurtsEnemyInBothDirections) {
    const int32_t skill = DefineGrowingTurnBackBullet();
    EnterCave();
    // The enemy stands next to the bullet's path, where only a bullet that has grown can hit it.
    AddElite(2, {1.1f, 0, 2.5f});
    Start(*player, skill);
    EXPECT_THAT(TargetsHitDuring(30), ElementsAre(2, 2));

    // The next bullet reuses the model, which must have its normal size again.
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
    const Vector3 centre{20, 1, 0};
    // The enemy stands on the bullet's circle.
    AddElite(2, {20, 0, -3});
    const auto path = Path(300);
    int revolutions = 0;
    for (size_t i = 2; i < path.size(); ++i) {
        EXPECT_NEAR(Distance(path[i], centre), 3, 0.01);
        // The bullet crosses this line in this direction once per revolution.
        const bool crossesFromLeftToRight = path[i - 1].x < centre.x && path[i].x >= centre.x;
        if (crossesFromLeftToRight) ++revolutions;
    }
    EXPECT_GT(revolutions, 5);
    EXPECT_NEAR(TargetsHitDuring(1).size(), revolutions, 1);
}

TEST_F(BulletNodesTest, BouncingBulletExplodesAtEachLanding) {
    const int32_t skill = DefineBouncingBullet();
    EnterCave();
    Start(*player, skill);
    const auto path = Path(100);
    EXPECT_NEAR(path.size(), Row().bullet_exist_time * kStepsPerSecond, 1);
    EXPECT_GE(Turns(path, &Vector3::y), 5) << "should rise and fall several times";
    EXPECT_GE(LiveEffects(), 4) << "each landing should cause an explosion";
    EXPECT_THAT(EffectsOf(*player).TargetFilters(), SizeIs(1)) << "explosions should leave no filters behind";
}

TEST_F(BulletNodesTest, RisingBulletBouncesBackFromWall) {
    const int32_t skill = DefineBouncingBullet();
    EnterCave();
    // If the bullet were falling when it hits the wall, it wouldn't bounce again.
    constexpr float kWall = 5.5f;
    AddWall(kWall);
    Start(*player, skill);
    const auto path = Path(100);
    EXPECT_NEAR(Max(path, &Vector3::z), kWall, 0.01);
    EXPECT_LT(path.back().z, 5);
}

TEST_F(BulletNodesTest, SpikeOnlyHurtsWhenItLands) {
    Row().bullet_radius = 1;
    const int32_t skill = DefineSkill(kDamageFilter + Node("CreateSpikeBulletNode", R"("apexHight": 4.5)"));
    EnterCave();
    AddElite(2, {1, 0, 0});
    Start(*player, skill);
    EXPECT_THAT(TargetsHitIn(0.45f), IsEmpty()) << "the spike should still be in the air";
    const auto restOfPath = Path(30);
    EXPECT_LT(restOfPath.back().y, 1) << "the spike should end on the ground";
    EXPECT_THAT(TargetsHitDuring(1), ElementsAre(2));
}

TEST_F(BulletNodesTest, MissileIsHiddenWhileItCharges) {
    const int32_t skill = DefineChargedMissile();
    EnterCave();
    // The second missile reuses the model of the first.
    for (int run = 0; run < 2; ++run) {
        Start(*player, skill);
        const GameEntity& missile = *Bullets().at(0)->entity;
        const Ref<SceneObject> model = &missile.renderTransformComponent()->GetRoot()->Object();
        EXPECT_EQ(missile.transformComponent()->GetRoot()->Find("main")->LocalScale().x, 2);
        EXPECT_FALSE(model->ActiveSelf());
        EXPECT_EQ(LiveEffects(), 2);
        Stop(skill);
        EXPECT_TRUE(model->ActiveSelf()) << "should be visible again when it returns to its pool";
        EXPECT_EQ(LiveEffects(), 0);
    }
}

TEST_F(BulletNodesTest, ChargedMissileWaitsThenSlidesAlongWall) {
    const int32_t skill = DefineChargedMissile();
    EnterCave();
    constexpr float kWall = 4;
    AddWall(kWall);
    Start(*player, skill);
    EXPECT_THAT(Path(40), Each(Vector3{0, 1, 0})) << "should charge for 3 s";
    const auto path = Path(100);
    EXPECT_EQ(LiveEffects(), 0);
    EXPECT_NEAR(Max(path, &Vector3::z), kWall, 0.3);
    EXPECT_GT(path.back().x, 15) << "should slide along the wall";
}

TEST_F(BulletNodesTest, NumberOfSplitBulletsDependsOnGeneration) {
    const int32_t skill = DefineSplittingBullet();
    EnterCave();
    Start(*player, skill);
    Step(4);
    EXPECT_THAT(Headings(), ElementsAre(315, 0, 45)) << "should spread over 90 degrees";
    EXPECT_EQ(SizeOfFirstBullet(), 0.5f);
    Step(5);
    EXPECT_EQ(BulletEntities(), 3 * 2);
}

TEST_F(BulletNodesTest, SplitBulletsAreGoneAtEndOfTheirCycle) {
    const int32_t skill = DefineSplittingBullet();
    EnterCave();
    Start(*player, skill);
    // Run ten cycles of 15 steps. The next one has just begun.
    Step(10 * 15);
    EXPECT_EQ(BulletEntities(), 1);
    EXPECT_EQ(SizeOfFirstBullet(), 1);
    Stop(skill);
    EXPECT_EQ(BulletEntities(), 0);
}

TEST_F(BulletNodesTest, BarragePassesThroughEnemiesUpToWall) {
    const int32_t skill =
        DefineSkill(kDamageFilter + Node("CreateBarrageBulletNode",
                                         kOneMetreUp + R"(, "shootCnt": 3, "shootInterval": 0.19, "isRaycast": true)"));
    EnterCave();
    AddElite(2, {0, 0, 2});
    AddElite(3, {0, 0, 6});
    AddWall(8);
    AddElite(4, {0, 0, 10});
    Start(*player, skill);
    // The three bullets start at intervals of 3 steps, and fly 1 m per step. So the second one hits enemy 2 before the
    // first one, which is 3 m ahead, hits enemy 3.
    EXPECT_THAT(TargetsHitDuring(20), ElementsAre(2, 2, 3, 2, 3, 3));
    EXPECT_EQ(BulletEntities(), 0);
}

TEST_F(BulletNodesTest, MissilesHitTheirTargetsInTurn) {
    SetBulletLevels({{.searchRadius = 20, .interval = kOnlyOnce, .bullets = 5}});
    // The damage filter must also work if it is added before the collision filter.
    const int32_t skill =
        DefineSkill(kDamageFilter + kCollisionFilter +
                    Node("Pve2LocalMissileShootNode",
                         R"("eTargetSearchType": "STT_PickRandomEnemyPos", "eSrcPosType": "FSPT_MuzzleRoot",
        "followSrcHeight": true, "forwardSearchAngle": 60, "attackStayTime": 0.5)"));
    EnterCave();
    AddElite(3, {-4, 0, 6});
    AddElite(2, {2, 0, 4});
    // This enemy is behind the player.
    AddElite(4, {0, 0, -3});
    Start(*player, skill);
    EXPECT_THAT(TargetsHitIn(4), ElementsAre(2, 3, 2, 3, 2)) << "should begin with the nearest enemy";
    EXPECT_EQ(BulletEntities(), 0);
}

TEST_F(BulletNodesTest, BulletsAndFiltersOfPetBelongToItsOwner) {
    SetBulletLevels({{.searchRadius = 20, .interval = kOnlyOnce, .bullets = 2}});
    const int32_t skill =
        DefineSkill(Node("RegistDamageFilterNode", R"("isSummonUse": true)") + "," +
                    Node("Pve2LocalMissileShootNode", R"("isSummon": true, "eTargetSearchType": "STT_RandomCircle")"));
    EnterCave();
    GameEntity& pet = NewActor(7, ActorKind::Bot);
    pet.GetComponent<IdComponent>()->ownIndex = ActorIndex(*player);
    Start(pet, skill);
    EXPECT_THAT(Bullets(), SizeIs(2));
    EXPECT_THAT(EffectsOf(*player).TargetFilters(), SizeIs(1));
    EXPECT_THAT(EffectsOf(pet).TargetFilters(), IsEmpty());
    pet.Destroy();
    Step();
    EXPECT_EQ(BulletEntities(), 0);
    EXPECT_THAT(EffectsOf(*player).TargetFilters(), IsEmpty());
}

TEST_F(BulletNodesTest, MonsterAimsAtNearestPlayer) {
    SetBulletLevels({{.searchRadius = 20, .interval = kOnlyOnce, .bullets = 2}});
    const int32_t barrage =
        DefineSkill(kDamageFilter + Node("CreateBarrageBulletNode", kOneMetreUp + R"(, "isTrack": true)"));
    EnterCave();
    GetSceneInfo()->m_kCampActorEntityMap[player->actorDataComponent()->Camp] = {player};
    GameEntity& elite = AddElite(2, {8, 0, 6});
    Start(elite, barrage);
    const auto& shots = need(EffectsOf(elite).Bullets(kSkill), "shots").GetBulletMap();
    ASSERT_THAT(shots, SizeIs(1));
    const Vector3 start = PositionOf(elite) + Vector3::Up();
    EXPECT_LT(Angle(shots.begin()->second.Direction(), PositionOf(*player) - start), 1);
}

TEST_F(BulletNodesTest, BulletsStopListedBulletsOfOtherSide) {
    SetBulletLevels({{.searchRadius = 20, .interval = kOnlyOnce}});
    Row().damage_inner_radius = 0.5f;
    // The bullets of this skill can be stopped by those of the other side.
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
    // This component puts the monster on the side of the players.
    other.AddComponent(IndexOf<TagRoleTypeComponent>);
    EXPECT_GT(stepsInTheAir(), 2 * untilTheyMeet) << "bullets of the same side should not stop each other";
}

TEST_F(BulletNodesTest, HomingParticlesHurtWithAndWithoutJobSystem) {
    UseParticlesAsBullets();
    const int32_t homing = DefineMissile(kAtNearestEnemy + R"("bulletMode": "HomingParticleBullet")");
    EnterCave();
    AddElite(2, {6, 0, 5});
    for (const bool useJobSystem : {false, true}) {
        Start(*player, homing);
        for (auto* trigger : SceneObject::FindObjectsOfType<PVE2ParticleBulletTrigger>())
            trigger->useJobSystem = useJobSystem;
        EXPECT_THAT(TargetsHitIn(0.35f), IsEmpty()) << "the particles should still fly";
        EXPECT_THAT(TargetsHitIn(2.65f), ElementsAre(2, 2, 2)) << useJobSystem;
        EXPECT_THAT(Bullets(), IsEmpty());
        Stop(homing);
    }
}

TEST_F(BulletNodesTest, SwarmExplodesAtItsTargets) {
    UseParticlesAsBullets();
    const int32_t atEnemy = DefineMissile(kAtNearestEnemy + R"("bulletMode": "SwarmParticleBullet")");
    // The enemy is in this direction, at this distance.
    const int32_t atRegion = DefineMissile(R"("eTargetSearchType": "STT_PickTargetPosInAroundRegion",
        "startAngle": 50, "orderLoopCnt": 1, "searchRangeMin": 7.8, "searchRangeMax": 7.8, "scatterRange": 0.2)");
    EnterCave();
    AddElite(2, {6, 0, 5});
    // No particle touches the enemy in flight. The hits come from explosions at the targets, when the effect ends.
    for (const int32_t swarm : {atEnemy, atRegion}) {
        Start(*player, swarm);
        EXPECT_THAT(TargetsHitIn(6), ElementsAre(2, 2, 2)) << swarm;
        Stop(swarm);
    }
}

TEST_F(BulletNodesTest, OneVolleyOfBulletsIsFiredPerStep) {
    const int32_t shoot = DefineVolleys(EWeaponType_SniperRifle, R"("fireAngleRange": 60)");
    EnterCave();
    player->transformComponent()->SetPosition({30, 1, 0});
    Start(*player, shoot);
    ASSERT_THAT(ActiveEntities<BulletComponent>(), SizeIs(2)) << "only the first volley should be fired";
    EXPECT_EQ(ActiveEntities<BulletComponent>()[0]->bulletComponent()->nPVELocalBulletSkillId, kSkill);
    EXPECT_NEAR(PositionOf(*ActiveEntities<BulletComponent>()[0]).x, 30, 1) << "should start at the player";
    Step(5);
    EXPECT_THAT(ActiveEntities<BulletComponent>(), SizeIs(3 * 2));
}

TEST_F(BulletNodesTest, VolleysCanConsistOfGrenades) {
    const int32_t shoot = DefineVolleys(EWeaponType_Grenade, R"("distance": 5, "gravity": -9)");
    EnterCave();
    Start(*player, shoot);
    Step(4);
    EXPECT_THAT(ActiveEntities<GrenadeComponent>(), SizeIs(3 * 2));
}

TEST_F(BulletNodesTest, MonsterInCrowdAlsoFiresOneVolleyPerStep) {
    SetVolleyLevels({{.interval = kOnlyOnce, .volleys = 1, .bulletsPerVolley = 3}});
    Row().bullet_type = EBulletType_RPG;
    const int32_t shoot =
        DefineSkill(Node("PVE2NormalBulletShootNode", Format(R"("eWeaponType": {0})", EWeaponType_SniperRifle)),
                    R"("isBuffParam2": true, )");
    EnterCave();
    // The actions of actors with this component are only ticked twice a second.
    player->AddComponent(IndexOf<AIMassAgentComponent>);
    Start(*player, shoot);
    Step(2);
    EXPECT_THAT(ActiveEntities<BulletComponent>(), SizeIs(3));
    Stop(shoot);
    StepFor(0.6f);
    EXPECT_THAT(ActiveEntities<BulletComponent>(), SizeIs(3)) << "no volley should follow after the end of the action";
}

TEST_F(BulletNodesTest, SkillWithInvalidLevelFiresNothing) {
    // The interval of the only level is invalid.
    SetLevels({"1|x|3|0"});
    const int32_t bullets = DefineSkill(Node("CreateAroundBulletNode"));
    const int32_t aura = Define(Node("AddPve2LocalDamageAOENode", {}, WithoutBullet));
    EnterCave();
    Start(*player, bullets);
    Start(*player, aura);
    SetSkillLevel(1);
    Step(2);
    EXPECT_EQ(BulletEntities(), 0);
    EXPECT_THAT(EffectsOf(*player).TargetFilters(), IsEmpty());
    EXPECT_THAT(TakeErrors(), AllOf(SizeIs(2), Each("Buff 550001 has the malformed level \"1|x|3|0\"")));
}

TEST_F(BulletNodesTest, FilterExistsWhileItsActionRuns) {
    const int32_t brief = Define(R"({"class": "RegistDamageFilterNode", "durationTime": 1})");
    const int32_t lasting = Define(R"({"class": "RegistReboundFilterNode", "durationTime": 300})");
    EnterCave();
    Start(*player, brief);
    Step(2);
    EXPECT_THAT(EffectsOf(*player).TargetFilters(), IsEmpty());
    ExpectChangesUntilEnd(lasting, ActorKind::Bot, {{"filters", "1"}});
}

}  // namespace

}  // namespace Quillory
