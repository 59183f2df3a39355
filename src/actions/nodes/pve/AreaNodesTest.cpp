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
    static constexpr int32_t kBuff = 750001;

    AreaNodesTest() {
        buffRows.infos.Add({.tblId = kBuff, .buff_trigger_interval = 1});
        Buff().buff_params.Make().strlist = {"-30|1"};
        Buff().buff_duration.Make().values = {5};
    }

    BuffInfosData& Buff() { return buffRows.infos[1]; }
    static PVE2SceneAreaComponent& Areas() { return *GetSceneComponent<PVE2SceneAreaComponent>(); }
    static BuffData* BuffOn(const GameEntity& actor, int32_t from = 1) {
        return actor.buffComponent()->GetBuffData(kBuff, from);
    }

    /// Defines an action that creates an area with a radius of 2 m around the actor, and then runs for 100 s.
    int32_t DefineArea(const std::string& record) {
        return Define(R"({"class": "Sequence", "children": [{"class": "AreaTriggerNode", "attribute": {
            "enableLocalArea": true, "isUseSelfPos": true, "radius": 2, "buffID": 750001, "buffID_Enemy": 750001, )" +
                      record + R"(}}, {"class": "RegistReboundFilterNode", "durationTime": 100000}]})");
    }

    /// Starts an action as if it came from a buff that the player gave to `carrier`.
    void StartByBuff(GameEntity& carrier, int32_t action) {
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
    const auto blast = [&](const char* record) { return Define(Node("BlastDamageNode", record, false)); };
    // Damage ratios of the enemies at 2, 4 and 6.25 m. The third is still hit, because it has a radius of 0.5 m. Its
    // first ratio is 1 - 0.5 * (6.25 - 2) / (6 - 2).
    const std::vector<std::pair<int32_t, std::vector<float>>> cases = {
        {blast(R"("innerRadius": 2, "outerRadius": 6, "ratio": 0.5)"), {1, 0.75f, 0.46875f}},
        {blast(R"("innerRadius": 2, "outerRadius": 6, "ratio": 1)"), {1, 0.5f, 0}},
        {blast(R"("innerRadius": 6, "outerRadius": 6, "ratio": 0.25)"), {1, 1, 0.75f}}};
    EnterCave();
    for (const auto& [index, z] : {std::pair{2, 2.0f}, {3, 4.0f}, {4, 6.25f}, {5, 9.0f}})
        AddElite(index, {0, 0.01f, z});
    player->transformComponent()->SetPosition({0, 0.01f, 0});
    for (const auto& [action, ratios] : cases) {
        Start(*player, action);
        auto hits = TakeHits();
        std::ranges::sort(hits, {}, &DamageData::desIndex);
        std::vector<float> found;
        for (const DamageData& hit : hits) found.push_back(hit.powerRatio);
        EXPECT_EQ(found, ratios);
        EXPECT_EQ(Running(*player, action), 0);
    }
}

TEST_F(AreaNodesTest, CircleWaitsAndLineHitsItsBox) {
    const int32_t circle = Define(
        Node("CreateCircleAOEDmgByContextNode", R"("dmgRadius": 3, "delayTime": 500, "isSelfCenter": true)", false));
    const int32_t ahead = Define(Node("CreateLineAOEDmgByContextNode", R"("lineParams": [2, 2, 10])", false));
    const int32_t aside = Define(Node("CreateLineAOEDmgByContextNode", R"("lineParams": [2, 2, 10],
        "offsetAngle": [0, 90], "isTriggerOnce": false, "interval": 0.99)",
                                      false));
    EnterCave();
    player->transformComponent()->SetPosition({0, 0.1f, 0});
    AddElite(2, {0, 0, 9});
    AddElite(3, {0, 0, 11});
    AddElite(4, {1.5f, 0, 0.5f});
    AddElite(5, {0, 0, -2});
    Start(*player, circle);
    EXPECT_THAT(TargetsHitDuring(7), IsEmpty());
    EXPECT_THAT(TargetsHitDuring(9), UnorderedElementsAre(4, 5));
    Start(*player, ahead);
    EXPECT_THAT(TargetsHitDuring(5), ElementsAre(2));
    Start(*player, aside);
    EXPECT_THAT(TargetsHitDuring(35), ElementsAre(4, 4, 4));
}

TEST_F(AreaNodesTest, AuraGrowsWithLevelAndEndsWithAction) {
    // Radius in metres and interval in seconds for each level. There is no level 3.
    SetLevels({"2|0.99", "4|0.45"});
    const int32_t aura = Define(Node("AddPve2LocalDamageAOENode", R"("gfxPath": "Test/Spark")", false));
    EnterCave();
    AddElite(2, {0, 0, 2});
    AddElite(3, {0, 0, 4});
    Start(*player, aura);
    EXPECT_THAT(TargetsHitDuring(20), ElementsAre(2, 2));
    SetSkillLevel(2);
    EXPECT_THAT(TargetsHitDuring(10), ElementsAre(2, 3, 2, 3));
    EXPECT_EQ(SceneObject::Find("AOEVectorGraphNode")->GetComponent<VectorGraphDrawer>()->radius, 4);
    EXPECT_EQ(LiveEffects(), 1);
    Stop(*player, aura);
    EXPECT_THAT(TargetsHitDuring(20), IsEmpty());
    EXPECT_EQ(SceneObject::Find("AOEVectorGraphNode"), nullptr);
    EXPECT_EQ(LiveEffects(), 0);

    SetSkillLevel(3);
    Start(*player, aura);
    EXPECT_THAT(TargetsHitDuring(5), IsEmpty());
}

TEST_F(AreaNodesTest, ChainHitsOneMoreThanItsCountNearestFirst) {
    // Search radius 10 m, interval 1 s (15 steps), count 2.
    SetLevels({"10|1|2|0"});
    content.Bundle("bolt.vessand")
        .Add("Test/Bolt", "template", R"({"name": "Bolt", "LightningPath": {}, "LineRenderer": {}})");
    const int32_t chain = Define(Node("Pve2ChainedAttackNode", R"("gfxPath": "Test/Bolt")", false));
    EnterCave();
    for (const auto& [index, z] : {std::pair{2, 5.0f}, {3, 20.0f}, {4, 3.0f}, {5, 4.0f}, {6, 1.0f}})
        AddElite(index, {0, 0, z});
    Start(*player, chain);
    EXPECT_THAT(TargetsHitDuring(3), ElementsAre(4, 5, 2));
    const auto* bolt = SceneObject::FindObjectOfType<LightningPath>();
    EXPECT_TRUE(bolt->IsShowing());
    EXPECT_THAT(TargetsHitDuring(12), IsEmpty());
    EXPECT_THAT(TargetsHitDuring(1), SizeIs(3));
    Stop(*player, chain);
    EXPECT_FALSE(bolt->IsShowing());
    Start(*player, chain);
    EXPECT_THAT(SceneObject::FindObjectsOfType<LightningPath>(true), SizeIs(1));
}

TEST_F(AreaNodesTest, BuffHurtsOncePerInterval) {
    const int32_t burn = Define(R"({"class": "PVE2SkillDamageNode", "durationTime": 3100})");
    EnterCave();
    GameEntity& elite = AddElite(2, {0, 0, 5});
    // The buff hurts every second for 3.1 s. The property scales this interval: 5,000 halves it, 0 leaves a single hit.
    for (const auto& [coolDown, hits] : {std::pair{10'000, 4}, {9'200, 4}, {7'300, 5}, {5'000, 7}, {0, 1}}) {
        player->actorDataComponent()->UpdateNowProperty(PROPERTY_DATA_TYPE_PVE_MINUS_CD_TIME, coolDown);
        StartByBuff(elite, burn);
        EXPECT_THAT(TargetsHitDuring(60), SizeIs(hits)) << coolDown;
    }
}

TEST_F(AreaNodesTest, BuffChangesHealthUnlessItsRowIsInvalid) {
    // The buff "-30|1" takes 30 health immediately, and again every 500 ms.
    Buff().buff_trigger_interval = 500;
    // The second buff is invalid, because the unit after the number is missing.
    buffRows.infos.Add({.tblId = kBuff + 1});
    buffRows.infos[2].buff_params.Make().strlist = {"-30"};
    const int32_t drain = Define(R"({"class": "PVE2CurrentHPChangeNode", "durationTime": 1200})");
    EnterCave();
    GameEntity& monster = AddElite(100'000, {0, 0, 5});
    monster.actorDataComponent()->actorType = EActorType_Monster;
    StartByBuff(monster, drain);
    Step(30);
    Start(monster, drain, [](ActionRequestData& request) {
        request.srcIndex = 1;
        request.ownIndex = 100'000;
        request.buffId = kBuff + 1;
    });
    EXPECT_EQ(monster.actorDataComponent()->GetNowProperty(PROPERTY_DATA_TYPE_HP), 100 - 3 * 30);
}

TEST_F(AreaNodesTest, RepeatedActionUsesIntervalOfSkillLevel) {
    // Starts the action every 2 s at level 1, and every second from level 2.
    SetLevels({"0|2|0|0", "0|1|0|0"});
    const int32_t used = Define(R"({"class": "RegistReboundFilterNode"})");
    const int32_t skill =
        Define(Node("PVESkillRepeatedUseActionNode", R"("actionId": )" + std::to_string(used), false));
    EnterCave();
    SetSkillLevel(7);
    Start(*player, skill);
    Step(32);
    EXPECT_EQ(Running(*player, used), 3);
    SetSkillLevel(1);
    Step(32);
    EXPECT_EQ(Running(*player, used), 4);
}

TEST_F(AreaNodesTest, AutoAimUsesSkillLevelOnlyInMonsterMode) {
    // The first number of each level is the distance.
    SetLevels({"7|2|0|0", "9|3|0|0"});
    const int32_t aim = Define(Node("PVE2AutoAimNode", {}, false));
    EnterCave();
    const auto distance = [] { return OperatorControllerNew::Instance().maxDistanceAttraction; };
    const float usual = distance();
    SetGameModelId(EGameModeType_KillEvent);
    Start(*player, aim);
    EXPECT_EQ(distance(), usual);
    Stop(*player, aim);
    SetGameModelId(EGameModeType_PVE);
    Start(*player, aim);
    EXPECT_EQ(distance(), 7);
    SetSkillLevel(2);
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
    player->actorDataComponent()->curHp = 1;
    player->actorDataComponent()->maxHp = 100;
    GameEntity &near = AddFighter(2, ActorKind::Bot, {0, 0, 2}, 2), &far = AddFighter(3, ActorKind::Bot, {0, 0, -6}, 2);
    const auto beamLengths = [] {
        std::vector<float> lengths;
        for (const auto* beam : SceneObject::FindObjectsOfType<MeshRenderer>()) {
            if (beam->GetTransform().Position().Length() < 1) lengths.push_back(beam->WorldBounds().Size().z);
        }
        return lengths;
    };
    Start(far, heal);
    Start(near, heal);
    Step(2);
    EXPECT_THAT(beamLengths(), ElementsAre(2));
    Stop(near, heal);
    Step();
    EXPECT_THAT(beamLengths(), ElementsAre(6));
    far.Destroy();
    EXPECT_THAT(beamLengths(), IsEmpty());
}

TEST_F(AreaNodesTest, AreasBuffTheirTargetsFollowOwnerAndEndAction) {
    const int32_t hostile = DefineArea(R"("type": 2, "time": 3, "bindActorPos": true)");
    const int32_t friendly = DefineArea(R"("type": 3, "time": 3, "once": true)");
    const int32_t idle = DefineArea(R"("time": 0.2)");
    EnterCave();
    const GameEntity &ally = AddFighter(2, ActorKind::Bot, {1, 0, 0}, 2), &near = AddElite(3, {0, 0, 2}),
                     &far = AddElite(4, {0, 0, 9});
    Start(*player, idle);
    Step(5);
    EXPECT_FALSE(BuffOn(ally) || BuffOn(near));

    Start(*player, hostile);
    ASSERT_TRUE(BuffOn(near));
    EXPECT_FALSE(BuffOn(ally) || BuffOn(far));
    const int64_t first = BuffOn(near)->endTime;
    EXPECT_EQ(first, TimeManager::GetServerTime() + 5000);
    Step(14);
    EXPECT_EQ(BuffOn(near)->endTime, first);
    Step(2);
    EXPECT_NEAR(BuffOn(near)->endTime - first, 1000, 70);

    Start(*player, friendly);
    EXPECT_TRUE(BuffOn(ally));
    EXPECT_FALSE(BuffOn(*player));
    EXPECT_EQ(Running(*player, friendly), 0);

    player->transformComponent()->SetPosition({0, 0, 8});
    Step();
    EXPECT_TRUE(BuffOn(far));
    EXPECT_EQ(Running(*player, hostile), 1);
    Step(30);
    EXPECT_EQ(Areas().GetActiveAreaCount(), 0);
    EXPECT_EQ(Running(*player, hostile), 0);
}

TEST_F(AreaNodesTest, OldAreaDoesNotEndNewerRun) {
    // The area lasts 1 s, which is 15 steps.
    const int32_t area = DefineArea(R"("time": 1)");
    EnterCave();
    for (const bool stoppedFirst : {true, false}) {
        Start(*player, area);
        Step(8);
        if (stoppedFirst) Stop(*player, area);
        Start(*player, area);
        Step(10);
        EXPECT_EQ(Areas().GetActiveAreaCount(), 1);
        EXPECT_EQ(Running(*player, area), 1) << stoppedFirst;
        Step(10);
        EXPECT_EQ(Running(*player, area), 0);
    }
}

TEST_F(AreaNodesTest, PlayerAreaCancelsListedEnemyAreasThatItTouches) {
    const int32_t listed = DefineArea(R"("time": 9)"),
                  unlisted = DefineArea(R"("time": 9, "isActiveBindActorLive": true)");
    const int32_t ward = DefineArea(R"("time": 9, "interruptAreaCreateActionIds": "x|)" + std::to_string(listed) + '"');
    EnterCave();
    GameEntity &boss = AddElite(2, {3.9f, 0, 3.9f}), &distant = AddElite(3, {4.1f, 0, 0});
    for (GameEntity* actor : {&boss, &distant, player}) Start(*actor, listed);
    Start(boss, unlisted);
    Start(*player, ward);
    EXPECT_EQ(Running(boss, listed), 0);
    EXPECT_EQ(Running(boss, unlisted) + Running(distant, listed) + Running(*player, listed), 3);
    boss.Destroy();
    Step();
    EXPECT_EQ(Areas().GetActiveAreaCount(), 3);
}

}  // namespace

}  // namespace Quillory
