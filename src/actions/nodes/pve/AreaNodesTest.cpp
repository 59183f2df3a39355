/*
 * Tests for action nodes that hurt, buff or heal the actors around an owner. Each test writes its
 * level tables and defines its actions as JSON, calls `EnterCave`, and only then places other
 * actors and starts actions. It advances the time itself and compares the reported hits, buffs,
 * health or visible objects with what the distances and intervals imply. The scene, the `player`
 * and the recorded hits come from the base fixture, so the tests share one clock within a scene.
 * Distances and times are often chosen just inside or outside a limit, so changing one number can
 * change the expected result.
 */
#include "actions/nodes/testing/SkillNodeTest.h"
#include "actions/runner/ActionV2Component.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/TimeManager.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/combat/buffs/BuffComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/pve/areas/PVE2SceneAreaComponent.h"
#include "battle/weapons/OperatorControllerNew.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/scenery/LightningPath.h"
#include "render/vectorgraph/VectorGraphDrawer.h"

namespace Quillory {

namespace {

using namespace PbProtocol;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;
using testing::UnorderedElementsAre;

class AreaNodesTest : public SkillNodeTest {
protected:
    // `DefineArea` repeats this number as text in its JSON, so both must change together.
    static constexpr int32_t kBuff = 750001;

    AreaNodesTest() {
        // `PVE2SkillDamageNode` takes this interval as one second, but `PVE2CurrentHPChangeNode`
        // takes the raw number as milliseconds. A test of the latter therefore sets its own
        // interval.
        buffRows.infos.Add({.tblId = kBuff, .buff_trigger_interval = 1});
        Buff().buff_params.Make().strlist = {"-30|1"};
        Buff().buff_duration.Make().values = {5};
    }

    // Gives access to the row that the constructor adds. Tests must change it before they start an
    // action, because the nodes read the row in `OnStart`.
    BuffInfosData& Buff() { return buffRows.infos[1]; }
    static PVE2SceneAreaComponent& Areas() { return *GetSceneComponent<PVE2SceneAreaComponent>(); }
    // Returns null if the actor doesn't carry the buff from that source, so tests use the result
    // as a condition too. The default source, index 1, is the player.
    static BuffData* BuffOn(const GameEntity& actor, int32_t from = 1) {
        return actor.buffComponent()->GetBuffData(kBuff, from);
    }

    /// Defines an action that creates an area with a radius of 2 m around the actor, and then runs for 100 s.
    int32_t DefineArea(const std::string& record) {
        // `record` is pasted behind a comma, so it must contain at least one field and no trailing
        // comma. Friends and enemies receive the same buff, so `BuffOn` works for both. The second
        // node keeps the action alive, but `AreaTriggerNode` replaces the action's duration with
        // that of the area. `Running` therefore shows when the area's time is over.
        return Define(R"({"class": "Sequence", "children": [{"class": "AreaTriggerNode", "attribute": {
            "enableLocalArea": true, "isUseSelfPos": true, "radius": 2, "buffID": 750001, "buffID_Enemy": 750001, )" +
                      record + R"(}}, {"class": "RegistReboundFilterNode", "durationTime": 100000}]})");
    }

    // The indices start at 2 because the player has index 1.
    static constexpr int32_t kFarAhead = 2, kTooFarAhead = 3, kToTheRight = 4, kBehind = 5;
    // The distances from the player are 9, 11, about 1.6 and 2 m. A circle of 3 m thus contains
    // only the last two enemies, whereas a narrow box of 10 m towards +z contains only the first.
    void AddElitesAroundPlayer() {
        player->transformComponent()->SetPosition({0, 0.1f, 0});
        AddElite(kFarAhead, {0, 0, 9});
        AddElite(kTooFarAhead, {0, 0, 11});
        AddElite(kToTheRight, {1.5f, 0, 0.5f});
        AddElite(kBehind, {0, 0, -2});
    }

    // Builds one level's entry for the aura, such as "2|0.99" for 2 m and 0.99 s.
    static std::string AuraLevel(float radius, float interval) { return Format("{0}|{1}", radius, interval); }

    /// Defines an action that strikes enemies within 10 m once a second.
    int32_t DefineChain(int count) {
        SetBulletLevels({{.searchRadius = 10, .interval = 1, .bullets = count}});
        content.Bundle("bolt.vessand")
            .Add("Test/Bolt", "template", R"({"name": "Bolt", "LightningPath": {}, "LineRenderer": {}})");
        return Define(Node("Pve2ChainedAttackNode", R"("gfxPath": "Test/Bolt")", WithoutBullet));
    }

    /// Returns the lengths of the visible healing beams. They begin at the player, who is at the origin. Hidden beams
    /// are far away.
    static std::vector<float> BeamLengths() {
        std::vector<float> lengths;
        for (const auto* beam : SceneObject::FindObjectsOfType<MeshRenderer>()) {
            // A beam's size along z is its length only because the healers stand on the z axis. A
            // healer placed to the side would need a different measurement.
            if (beam->GetTransform().Position().Length() < 1) lengths.push_back(beam->WorldBounds().Size().z);
        }
        return lengths;
    }

    // Ends with a comma, so another field must follow it in the record.
    const std::string kForEnemies = Format(R"("type": {0}, )", ERelationType_Enemy);
    GameEntity& AddAlly(int32_t index, const Vector3& position) {
        constexpr int32_t kPlayersCamp = 2;
        return AddFighter(index, ActorKind::Bot, position, kPlayersCamp);
    }

    /// Adds a monster with 100 health.
    GameEntity& AddMonster() {
        GameEntity& monster = AddElite(100'000, {0, 0, 5});
        monster.actorDataComponent()->actorType = EActorType_Monster;
        return monster;
    }
    static int32_t HealthOf(const GameEntity& actor) {
        return actor.actorDataComponent()->GetNowProperty(PROPERTY_DATA_TYPE_HP);
    }

    /// Starts an action as if it came from a buff that the player gave to `carrier`.
    void StartByBuff(GameEntity& carrier, int32_t action) {
        // `PVE2SkillDamageNode` looks up its target by `ownIndex` and reports `srcIndex` as the
        // source of the hit. `PVE2CurrentHPChangeNode` does nothing unless `srcIndex` is the local
        // player.
        Start(carrier, action, [&](ActionRequestData& request) {
            request.srcIndex = request.buffLevel = 1;
            request.ownIndex = ActorIndex(carrier);
            request.buffId = kBuff;
        });
    }

    void Stop(const GameEntity& actor, int32_t action) {
        actor.actionV2Component()->RemoveAction(action, EInterruptType_Force);
    }
};

TEST_F(AreaNodesTest, BlastDamageFallsOffButIsNeverNegative) {
    const auto blast = [&](const char* record) { return Define(Node("BlastDamageNode", record, WithoutBullet)); };
    const int32_t halved = blast(R"("innerRadius": 2, "outerRadius": 6, "ratio": 0.5)");
    const int32_t fallsToZero = blast(R"("innerRadius": 2, "outerRadius": 6, "ratio": 1)");
    // With equal radii, the width of the falloff is 6 - 6 = 0, so the usual formula would divide
    // by zero.
    const int32_t withEqualRadii = blast(R"("innerRadius": 6, "outerRadius": 6, "ratio": 0.25)");
    EnterCave();
    // The third enemy is still hit, because it has a radius of 0.5 m.
    int32_t index = 2;
    for (const float distance : {2.0f, 4.0f, 6.25f, 9.0f}) AddElite(index++, {0, 0.01f, distance});
    player->transformComponent()->SetPosition({0, 0.01f, 0});
    const auto damageRatios = [&](int32_t action) {
        Start(*player, action);
        auto hits = TakeHits();
        // Sorts by index, which rises with the distance, so that the ratios can be compared in a
        // fixed order.
        std::ranges::sort(hits, {}, &DamageData::desIndex);
        std::vector<float> ratios;
        for (const DamageData& hit : hits) ratios.push_back(hit.powerRatio);
        EXPECT_EQ(Running(*player, action), 0);
        return ratios;
    };

    // Between the radii, the damage falls from 1 to 1 - `ratio`, and continues to fall beyond.
    EXPECT_THAT(damageRatios(halved), ElementsAre(1, 0.75f, 1 - 0.5f * (6.25f - 2) / (6 - 2)));
    // At 6.25 m the formula gives 1 - 4.25 / 4 = -0.0625, which must become 0. With a `ratio` of
    // 0.5, it gives 0.46875.
    EXPECT_THAT(damageRatios(fallsToZero), ElementsAre(1, 0.5f, 0));
    EXPECT_THAT(damageRatios(withEqualRadii), ElementsAre(1, 1, 1 - 0.25f)) << "should fall to 1 - `ratio` at once";
}

TEST_F(AreaNodesTest, CircleHurtsEnemiesInRadiusAfterDelay) {
    const int32_t circle = Define(Node("CreateCircleAOEDmgByContextNode",
                                       R"("dmgRadius": 3, "delayTime": 500, "isSelfCenter": true)", WithoutBullet));
    EnterCave();
    AddElitesAroundPlayer();
    Start(*player, circle);
    EXPECT_THAT(TargetsHitIn(0.45f), IsEmpty()) << "should wait for 0.5 s";
    // The two waits add up to 1.05 s, so the delay of 500 ms ends during the second one.
    EXPECT_THAT(TargetsHitIn(0.6f), UnorderedElementsAre(kToTheRight, kBehind));
}

TEST_F(AreaNodesTest, LineHurtsEnemiesInItsBox) {
    // `lineParams` contains the width, height and length of the box.
    const int32_t ahead = Define(Node("CreateLineAOEDmgByContextNode", R"("lineParams": [2, 2, 10])", WithoutBullet));
    // The angle of 90 degrees turns the box towards +x. The enemy at x = 1.5 and z = 0.5 is then
    // inside, while those at z = 9, 11 and -2 are too far to the side.
    const int32_t aside = Define(Node("CreateLineAOEDmgByContextNode", R"("lineParams": [2, 2, 10],
        "offsetAngle": [0, 90], "isTriggerOnce": false, "interval": 0.99)",
                                      WithoutBullet));
    EnterCave();
    AddElitesAroundPlayer();
    Start(*player, ahead);
    EXPECT_THAT(TargetsHitIn(0.35f), ElementsAre(kFarAhead)) << "the box should be 10 m long";
    Start(*player, aside);
    // Hits are due after 0, 0.99 and 1.98 s, which makes three in 2.35 s.
    EXPECT_THAT(TargetsHitIn(2.35f), ElementsAre(kToTheRight, kToTheRight, kToTheRight)) << "should hit once a second";
}

TEST_F(AreaNodesTest, AuraGrowsWithSkillLevel) {
    SetLevels({AuraLevel(2, 0.99f), AuraLevel(4, 0.45f)});
    const int32_t aura = Define(Node("AddPve2LocalDamageAOENode", {}, WithoutBullet));
    EnterCave();
    AddElite(2, {0, 0, 2});
    AddElite(3, {0, 0, 4});
    Start(*player, aura);
    // Hits are due after 0 and 0.99 s.
    EXPECT_THAT(TargetsHitIn(1.35f), ElementsAre(2, 2)) << "only enemy 2 is within 2 m";
    // The level changes while the aura is running, so the node must adopt the new radius and
    // interval without a restart.
    SetSkillLevel(2);
    EXPECT_THAT(TargetsHitIn(0.65f), ElementsAre(2, 3, 2, 3)) << "should hit immediately, and again after 0.45 s";
    EXPECT_EQ(SceneObject::Find("AOEVectorGraphNode")->GetComponent<VectorGraphDrawer>()->radius, 4);
}

TEST_F(AreaNodesTest, AuraEndsWithItsAction) {
    SetLevels({AuraLevel(2, 0.99f)});
    const int32_t aura = Define(Node("AddPve2LocalDamageAOENode", R"("gfxPath": "Test/Spark")", WithoutBullet));
    EnterCave();
    AddElite(2, {0, 0, 2});
    Start(*player, aura);
    EXPECT_NE(SceneObject::Find("AOEVectorGraphNode"), nullptr);
    EXPECT_EQ(LiveEffects(), 1);
    // `TargetsHitDuring` counts steps, whereas `TargetsHitIn` takes seconds.
    EXPECT_THAT(TargetsHitDuring(1), ElementsAre(2));
    Stop(*player, aura);
    // The wait is longer than the interval of 0.99 s, so an aura that was still active would
    // strike again.
    EXPECT_THAT(TargetsHitIn(1.35f), IsEmpty());
    EXPECT_EQ(SceneObject::Find("AOEVectorGraphNode"), nullptr);
    EXPECT_EQ(LiveEffects(), 0);
}

TEST_F(AreaNodesTest, AuraWithoutParametersForItsLevelHurtsNobody) {
    SetLevels({AuraLevel(2, 0.99f), AuraLevel(4, 0.45f)});
    const int32_t aura = Define(Node("AddPve2LocalDamageAOENode", {}, WithoutBullet));
    EnterCave();
    AddElite(2, {0, 0, 2});
    // There are only two entries, and the aura must not fall back to the last one.
    // `PVESkillRepeatedUseActionNode` does so in a test below.
    SetSkillLevel(3);
    Start(*player, aura);
    EXPECT_THAT(TargetsHitIn(0.35f), IsEmpty());
}

TEST_F(AreaNodesTest, ChainHitsOneMoreThanItsCountInOrderOfDistance) {
    const int32_t chain = DefineChain(/*count=*/2);
    EnterCave();
    // Enemy 3 is out of range. Enemy 6 is the nearest one, but was added last, when there are already enough targets.
    for (const auto& [index, distance] : {std::pair{2, 5.0f}, {3, 20.0f}, {4, 3.0f}, {5, 4.0f}, {6, 1.0f}})
        AddElite(index, {0, 0, distance});
    Start(*player, chain);
    // Enemies 2, 4 and 5 fill the three places, at 5, 3 and 4 m. Sorted by distance, they are 4, 5
    // and 2.
    EXPECT_THAT(TargetsHitDuring(3), ElementsAre(4, 5, 2))
        << "should take the first three enemies in range, in the order of their distance";
    // The next strike follows after one second, that is, 15 steps after the first.
    EXPECT_THAT(TargetsHitDuring(kStepsPerSecond - 3), IsEmpty());
    EXPECT_THAT(TargetsHitDuring(1), SizeIs(3));
}

TEST_F(AreaNodesTest, ChainReusesItsLightning) {
    const int32_t chain = DefineChain(/*count=*/2);
    EnterCave();
    AddElite(2, {0, 0, 5});
    Start(*player, chain);
    Step(3);
    const auto* bolt = SceneObject::FindObjectOfType<LightningPath>();
    EXPECT_TRUE(bolt->IsShowing());
    Stop(*player, chain);
    // The pointer is used after the action has stopped, so stopping must hide the lightning and
    // not destroy it.
    EXPECT_FALSE(bolt->IsShowing());
    Start(*player, chain);
    EXPECT_THAT(SceneObject::FindObjectsOfType<LightningPath>(true), SizeIs(1));
}

TEST_F(AreaNodesTest, BuffHurtsOncePerInterval) {
    // The duration is slightly more than 3 s, so that a hit due after exactly 3 s still counts.
    const int32_t burn = Define(R"({"class": "PVE2SkillDamageNode", "durationTime": 3100})");
    EnterCave();
    GameEntity& elite = AddElite(2, {0, 0, 5});
    // The buff hurts immediately, and then at its interval until 3.1 s have passed. The interval is one second,
    // multiplied by a property of the player. If it is 0, there is only the first hit.
    for (const auto& [interval, hits] : {std::pair{1.0f, 4}, {0.92f, 4}, {0.73f, 5}, {0.5f, 7}, {0.0f, 1}}) {
        // The property is in ten-thousandths: 0.73 becomes 7300 and turns the interval of 1000 ms
        // into 730 ms. Hits are then due after 0, 0.73, 1.46, 2.19 and 2.92 s, which makes five.
        player->actorDataComponent()->UpdateNowProperty(PROPERTY_DATA_TYPE_PVE_MINUS_CD_TIME,
                                                        RoundToInt(interval * 10'000));
        StartByBuff(elite, burn);
        // Waiting for 4 s lets the action finish, so no hits spill over into the next case.
        EXPECT_THAT(TargetsHitIn(4), SizeIs(hits)) << interval;
    }
}

TEST_F(AreaNodesTest, BuffChangesHealthAtItsInterval) {
    // Takes 30 health immediately, and again after 500 and 1000 ms. The 1 stands for points instead of per cent.
    Buff().buff_params.Make().strlist = {"-30|1"};
    Buff().buff_trigger_interval = 500;
    const int32_t drain = Define(R"({"class": "PVE2CurrentHPChangeNode", "durationTime": 1200})");
    EnterCave();
    GameEntity& monster = AddMonster();
    ASSERT_EQ(HealthOf(monster), 100);
    StartByBuff(monster, drain);
    // The next change would be due after 1500 ms, but the action ends after 1200 ms.
    StepFor(2);
    EXPECT_EQ(HealthOf(monster), 100 - 3 * 30);
}

// `ReadChange` requires exactly two fields. "-30" has only one, so `hpChangeVal` stays empty and
// `ChangeHealth` returns without an effect.
TEST_F(AreaNodesTest, InvalidBuffDoesNotChangeHealth) {
    // The unit after the number is missing.
    Buff().buff_params.Make().strlist = {"-30"};
    const int32_t drain = Define(R"({"class": "PVE2CurrentHPChangeNode", "durationTime": 1200})");
    EnterCave();
    GameEntity& monster = AddMonster();
    StartByBuff(monster, drain);
    EXPECT_EQ(HealthOf(monster), 100);
}

TEST_F(AreaNodesTest, RepeatedActionUsesIntervalOfSkillLevel) {
    SetBulletLevels({{.interval = 2}, {.interval = 1}});
    // This action never ends, so the number of its runs is the number of times it was used.
    const int32_t used = Define(R"({"class": "RegistReboundFilterNode"})");
    const int32_t skill =
        Define(Node("PVESkillRepeatedUseActionNode", R"("actionId": )" + std::to_string(used), WithoutBullet));
    EnterCave();
    SetSkillLevel(7);
    Start(*player, skill);
    StepFor(2.15f);
    EXPECT_EQ(Running(*player, used), 3) << "level 7 should use the last interval: after 0, 1 and 2 s";
    SetSkillLevel(1);
    StepFor(2.15f);
    // The three earlier runs are still counted, so one more use makes four.
    EXPECT_EQ(Running(*player, used), 4) << "level 1 should only have used the action once more in 2 s";
}

TEST_F(AreaNodesTest, AutoAimUsesSkillLevelOnlyInMonsterMode) {
    // The first number of each level is `maxDistanceAttraction`.
    SetLevels({"7|2|0|0", "9|3|0|0"});
    const int32_t aim = Define(Node("PVE2AutoAimNode", {}, WithoutBullet));
    EnterCave();
    const auto distance = [] { return OperatorControllerNew::Instance().maxDistanceAttraction; };
    // The controller is a shared instance. The node must therefore restore this value when it
    // ends.
    const float usual = distance();
    SetGameModelId(EGameModeType_KillEvent);
    Start(*player, aim);
    EXPECT_EQ(distance(), usual);
    Stop(*player, aim);
    SetGameModelId(EGameModeType_PVE);
    Start(*player, aim);
    EXPECT_EQ(distance(), 7);
    SetSkillLevel(2);
    // There is no entry for level 3, and the distance must remain 9.
    SetSkillLevel(3);
    EXPECT_EQ(distance(), 9);
    Stop(*player, aim);
    EXPECT_EQ(distance(), usual);
}

TEST_F(AreaNodesTest, BeamComesFromNearestActiveHealer) {
    content.Bundle("beam.vessand")
        .Add("Test/Beam", "template", R"({"name": "Beam", "MeshRenderer": {"mesh": "Builtin/Quad"}})");
    const int32_t heal = Define(R"({"class": "HealLineNode", "attribute": {"prefabPath": "Test/Beam"}})");
    EnterCave();
    // Injure the player.
    player->actorDataComponent()->curHp = 1;
    player->actorDataComponent()->maxHp = 100;
    GameEntity &near = AddAlly(2, {0, 0, 2}), &far = AddAlly(3, {0, 0, -6});
    // The farther healer starts first, which shows that the distance decides and not the order of
    // starting.
    Start(far, heal);
    Start(near, heal);
    Step(2);
    EXPECT_THAT(BeamLengths(), ElementsAre(2)) << "the beam should come from the nearer healer";
    Stop(near, heal);
    Step();
    EXPECT_THAT(BeamLengths(), ElementsAre(6)) << "the other healer should take over";
    far.Destroy();
    // No step lies between `Destroy` and this check, so the beam must vanish as soon as its healer
    // is destroyed.
    EXPECT_THAT(BeamLengths(), IsEmpty());
}

TEST_F(AreaNodesTest, AreaWithoutTypeAffectsNobody) {
    const int32_t area = DefineArea(R"("time": 0.2)");
    EnterCave();
    // Both actors are within the radius of 2 m, so distance can't be the reason why they get no
    // buff.
    const GameEntity &ally = AddAlly(2, {1, 0, 0}), &enemy = AddElite(3, {0, 0, 2});
    Start(*player, area);
    StepFor(0.35f);
    EXPECT_FALSE(BuffOn(ally) || BuffOn(enemy));
}

TEST_F(AreaNodesTest, HostileAreaRenewsBuffOfEnemiesEverySecond) {
    const int32_t area = DefineArea(kForEnemies + R"("time": 3)");
    EnterCave();
    const GameEntity &ally = AddAlly(2, {1, 0, 0}), &near = AddElite(3, {0, 0, 2}), &far = AddElite(4, {0, 0, 9});
    Start(*player, area);
    ASSERT_TRUE(BuffOn(near));
    EXPECT_FALSE(BuffOn(ally) || BuffOn(far));
    const int64_t firstEnd = BuffOn(near)->endTime;
    EXPECT_EQ(firstEnd, TimeManager::GetServerTime() + 5000) << "the buff should last 5 s";
    // After 14 steps, less than a second has passed, so the buff must not be renewed yet. Two more
    // steps pass the limit.
    Step(kStepsPerSecond - 1);
    EXPECT_EQ(BuffOn(near)->endTime, firstEnd);
    Step(2);
    // The tolerance of 70 ms is just over one step, which lasts 1000 / 15 = 67 ms.
    EXPECT_NEAR(BuffOn(near)->endTime - firstEnd, 1000, 70);
}

TEST_F(AreaNodesTest, BoundAreaFollowsItsOwnerUntilItsTimeIsOver) {
    const int32_t area = DefineArea(kForEnemies + R"("time": 3, "bindActorPos": true)");
    EnterCave();
    const GameEntity& enemy = AddElite(4, {0, 0, 9});
    Start(*player, area);
    EXPECT_FALSE(BuffOn(enemy));
    // Moves the area's centre to 1 m from the enemy, which was 9 m away before.
    player->transformComponent()->SetPosition({0, 0, 8});
    Step();
    EXPECT_TRUE(BuffOn(enemy));
    EXPECT_EQ(Running(*player, area), 1);
    StepFor(3.1f);
    EXPECT_EQ(Areas().GetActiveAreaCount(), 0);
    EXPECT_EQ(Running(*player, area), 0);
}

TEST_F(AreaNodesTest, SingleUseAreaEndsWhenItHasAffectedSomebody) {
    const int32_t area = DefineArea(Format(R"("type": {0}, "time": 3, "once": true)", ERelationType_Friend));
    EnterCave();
    const GameEntity& ally = AddAlly(2, {1, 0, 0});
    Start(*player, area);
    EXPECT_TRUE(BuffOn(ally));
    EXPECT_FALSE(BuffOn(*player));
    // No time has passed, so the area must have ended the action within `Start`, long before its 3
    // s are over.
    EXPECT_EQ(Running(*player, area), 0);
}

TEST_F(AreaNodesTest, OldAreaDoesNotEndNewerRun) {
    const int32_t area = DefineArea(R"("time": 1)");
    EnterCave();
    // The first run is either stopped explicitly or still active when the second one starts.
    for (const bool stoppedFirst : {true, false}) {
        // Start the action a second time after half of the area's time. Each run creates an area.
        Start(*player, area);
        StepFor(0.5f);
        if (stoppedFirst) Stop(*player, area);
        Start(*player, area);

        // The first area would have ended by now.
        StepFor(0.65f);
        // The first area is 1.15 s old and over, while the second is 0.65 s old. After the next
        // wait, the second is 1.3 s old and must have ended its run.
        EXPECT_EQ(Areas().GetActiveAreaCount(), 1);
        EXPECT_EQ(Running(*player, area), 1) << stoppedFirst;
        StepFor(0.65f);
        EXPECT_EQ(Running(*player, area), 0);
    }
}

TEST_F(AreaNodesTest, PlayerAreaCancelsListedEnemyAreasThatItTouches) {
    const int32_t listed = DefineArea(R"("time": 9)"),
                  unlisted = DefineArea(R"("time": 9, "isActiveBindActorLive": true)");
    // A list of the actions whose areas are cancelled. The invalid ID "x" is ignored.
    const int32_t ward = DefineArea(R"("time": 9, "interruptAreaCreateActionIds": "x|)" + std::to_string(listed) + '"');
    EnterCave();
    // Areas have a radius of 2 m, so they touch if their centres are up to 4 m apart on each axis.
    GameEntity &boss = AddElite(2, {3.9f, 0, 3.9f}), &distant = AddElite(3, {4.1f, 0, 0});
    // The boss is about 5.5 m from the player, but only 3.9 m on each axis, so its area counts as
    // touching. The other enemy is 4.1 m away on one axis, which is too far.
    for (GameEntity* actor : {&boss, &distant, player}) Start(*actor, listed);
    Start(boss, unlisted);
    Start(*player, ward);
    EXPECT_EQ(Running(boss, listed), 0);
    // The survivors show the three conditions for cancelling: the boss's second action isn't
    // listed, the distant area doesn't touch the ward, and the player's own area isn't an enemy's.
    EXPECT_EQ(Running(boss, unlisted) + Running(distant, listed) + Running(*player, listed), 3);
    // With `isActiveBindActorLive`, the area ends with its owner. Those of the other two actors and the ward remain.
    boss.Destroy();
    Step();
    EXPECT_EQ(Areas().GetActiveAreaCount(), 3);
}

}  // namespace

}  // namespace Quillory
