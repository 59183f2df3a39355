/*
 * Tests actions that reward or stage a fight against monsters: drops that turn into experience, an
 * effect that flies to the player, warnings about weapon levels, punches along a navigation mesh,
 * and the times at which bosses appear. Tests define their actions and tables first, and then
 * enter monster mode. Those that run an action start it on an actor, and advance the simulation in
 * steps where time matters. Results are read from the actors and the scene, from captured
 * messages, or from the collected log.
 */
#include "actions/nodes/testing/SkillNodeTest.h"
#include "assets/pools/AssetPoolManager.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/TimeManager.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/match/loading/LoadBatlleResouce.h"
#include "battle/match/rounds/RoundStartComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/pve/ActorBornEffectComponent.h"
#include "battle/pve/orbs/CollectableItemManager.h"
#include "battle/pve/orbs/PlayerCollectableItemComponent.h"
#include "engine/navigation/Navigation.h"
#include "engine/navigation/testing/Maze.h"
#include "net/NetManager.h"
#include "protocol/messages/TablesGToP.h"

namespace Quillory {

namespace {

using namespace PbProtocol;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

class RewardNodesTest : public SkillNodeTest {
protected:
    // The mode is written after `EnterCave`. Tests call this once their actions and tables are
    // defined, and before they add monsters.
    void EnterMonsterMode() {
        EnterCave();
        GetSceneInfo()->gameModeId = EGameModeType_PVE;
    }

    /// Defines an action that drops an item after 150 ms.
    int32_t DefineDrop() {
        content.Bundle("orbs.vessand")
            .Add("Test/Orb", "template", R"({"name": "Orb", "CollectableItemAuthoring": {}})");
        // Monsters drop this item if the tables don't contain others.
        constexpr int32_t kPlainOrb = 37;
        // Both rows use the ID 37, and the second leads to the `Test/Orb` template from the bundle
        // above. So the item's ID can be resolved to a model.
        AddTable(ItemInfos{.infos = {{.tblId = kPlainOrb, .item_id = kPlainOrb}}});
        AddTable(ActorInfos{.infos = {{.tblId = kPlainOrb, .renderModel_path = "Test/Orb"}}});
        // With `enableJobSystem`, jobs on other threads move the item.
        return Define(R"({"class": "AddPve2CollectableItemNode", "attribute": {"delayExecuteTime": 150,
            "enableJobSystem": true, "posOffset": [0, 0.25, 0], "motionTime": 0.6}})");
    }

    // The test that compares this amount drops the item of a single monster, so the claim must
    // contain exactly 4.
    static constexpr int32_t kExperience = 4;
    // Sets only the type, the experience and its drop probability; the actor's state isn't changed
    // here. With a probability of 100, the tests don't depend on chance.
    GameEntity& AddDeadMonster(EActorType type, const Vector3& position) {
        GameEntity& dead = AddElite(2, position);
        dead.actorDataComponent()->actorType = type;
        dead.actorDataComponent()->actorExp = kExperience;
        dead.actorDataComponent()->actorExpDropProbability = 100;
        return dead;
    }

    // The flight takes 0.5 s, but the action lasts for 1000 ms. So the arrival can be observed
    // before the effect is removed.
    int32_t DefineFlyingEffect() {
        return Define(R"({"class": "PVEExpEffectsNode", "durationTime": 1000, "attribute": {
            "SpecilPath": "Test/Spark", "midWayLerp": 0.5, "midWayHeight": 1, "targetHeight": 1, "motionTime": 0.5}})");
    }

    /// Returns the table row of a level with these bosses and the configs of their entrances.
    static PveInfoData LevelWithBosses(int32_t level, std::vector<int32_t> bosses, std::vector<std::string> configs) {
        // The boss and the config at the same index belong together. Their counts aren't compared
        // here, so a test can also build a row with too few configs.
        PveInfoData row{.tblId = level};
        row.boss_id_array.Make().values = std::move(bosses);
        row.boss_cutscene_config.Make().strlist = std::move(configs);
        return row;
    }

    // Fills a new list on each call, so a test can compare the items before and after a step. The
    // scene must already have its `PlayerCollectableItemComponent`.
    static PlayerCollectableItemComponent::Items Dropped(bool inMotion) {
        PlayerCollectableItemComponent::Items items;
        GetSceneComponent<PlayerCollectableItemComponent>()->GetActiveItemTransformList(inMotion, items);
        return items;
    }
};

// The first step is shorter than the delay, so the node still runs and nothing has been dropped.
// After three steps the delay has passed, and the node has ended by itself. The monster stands at
// height 0 and `posOffset` adds 0.25, so the item is expected at (11, 0.25, 9).
TEST_F(RewardNodesTest, DropLiesOnGroundAfterDelay) {
    const int32_t drop = DefineDrop();
    EnterMonsterMode();
    CollectableItemManager::CreateSingleton();
    GameEntity& monster = AddDeadMonster(EActorType_Monster, {11, 0, 9});
    Start(monster, drop);
    Step();
    EXPECT_EQ(Running(monster, drop), 1);
    EXPECT_THAT(Dropped(/*inMotion=*/false), IsEmpty()) << "should wait for 150 ms";
    Step(2);
    EXPECT_EQ(Running(monster, drop), 0);
    ASSERT_THAT(Dropped(/*inMotion=*/false), SizeIs(1));
    EXPECT_LT(Distance(Dropped(/*inMotion=*/false)[0]->GetTransform().Position(), {11, 0.25f, 9}), 0.02f);
}

TEST_F(RewardNodesTest, CollectedDropGivesItsExperience) {
    const int32_t drop = DefineDrop();
    const int32_t collect =
        Define(R"({"class": "Pve2BatchCollectExpNode", "durationTime": 1, "attribute": {"bJobSystem": true}})");
    EnterMonsterMode();
    CollectableItemManager::CreateSingleton();
    const auto& claims = Listen<C2BattlePveBatchAddExpReq>(MSGID_C2BATTLE_PVEBATCHADDEXP_REQ);
    Start(AddDeadMonster(EActorType_Monster, {11, 0, 9}), drop);
    // Lets the delay of 150 ms pass, so that the item already lies on the ground when collecting
    // starts.
    Step(3);
    Start(*player, collect);
    // Collecting the items takes 0.6 s (`motionTime`).
    StepFor(1.35f);
    ASSERT_THAT(claims, SizeIs(1));
    EXPECT_EQ(claims[0].dropExp, kExperience);
    EXPECT_THAT(Dropped(/*inMotion=*/true), IsEmpty());
}

// The item is dropped where the player stands, and no collecting action is started. Only the
// connection differs between the two halves: without it the item stays on the ground, and with it
// the claim is sent.
TEST_F(RewardNodesTest, DropIsCollectedAfterReconnect) {
    const int32_t drop = DefineDrop();
    EnterMonsterMode();
    CollectableItemManager::CreateSingleton();
    const auto& claims = Listen<C2BattlePveBatchAddExpReq>(MSGID_C2BATTLE_PVEBATCHADDEXP_REQ);
    // Without the server in this process, there is no connection.
    bool& isConnected = NetManager::Instance().TurnGameServer;
    isConnected = false;
    Start(AddDeadMonster(EActorType_Monster, PositionOf(*player)), drop);
    StepFor(1);
    // An `ASSERT_THAT` would leave the test on failure, before the flag is set to true again.
    EXPECT_THAT(Dropped(/*inMotion=*/false), SizeIs(1));
    isConnected = true;
    StepFor(1);
    EXPECT_THAT(claims, SizeIs(1));
}

// The boss has the same experience and probability as the monsters in the other tests, so only its
// type can prevent the drop. The three steps are needed: before the delay has passed, no item
// would be found in any case.
TEST_F(RewardNodesTest, BossDropsNothing) {
    const int32_t drop = DefineDrop();
    EnterMonsterMode();
    CollectableItemManager::CreateSingleton();
    GameEntity& boss = AddDeadMonster(EActorType_Boss, {5, 0, 9});
    Start(boss, drop);
    Step(3);
    EXPECT_EQ(Running(boss, drop), 0);
    EXPECT_THAT(Dropped(/*inMotion=*/false), IsEmpty());
}

// The action is parsed but never started, so the pool must come from preloading the path in the
// node's attributes.
TEST_F(RewardNodesTest, EffectIsPreloaded) {
    const int32_t fly = DefineFlyingEffect();
    EnterMonsterMode();
    LoadBatlleResouce::Instance().SetActorLoadMax(1);
    LoadBatlleResouce::Instance().ParseAction(fly, 1);
    EXPECT_TRUE(AssetPoolManager::Instance()->HasPool("Test/Spark"));
}

// `RoundStartComponent` gets no data here, in contrast to `EffectFliesToPlayer`. No step follows
// `Start`, so the node must already have ended within it, although the action is defined with 1000
// ms.
TEST_F(RewardNodesTest, EffectIsOnlyShownDuringRound) {
    const int32_t fly = DefineFlyingEffect();
    EnterMonsterMode();
    GameEntity& elite = AddElite(2, {6, 0, 6});
    Start(elite, fly);
    EXPECT_EQ(LiveEffects(), 0) << "no round has started";
    EXPECT_EQ(Running(elite, fly), 0) << "without an effect, the node should end immediately";
}

TEST_F(RewardNodesTest, EffectFliesToPlayer) {
    const int32_t fly = DefineFlyingEffect();
    EnterMonsterMode();
    GameEntity& elite = AddElite(2, {6, 0, 6});
    const int64_t now = TimeManager::GetServerTime();
    constexpr int64_t kMinute = 60'000;
    // The round lasts for 60,000 ms from now, which covers both runs.
    GetSceneComponent<RoundStartComponent>()->SetData(1, now, now + kMinute, 0);
    // The second run reuses the effect of the first.
    for (int run = 0; run < 2; ++run) {
        Start(elite, fly);
        ASSERT_EQ(LiveEffects(), 1);
        const Transform& spark = SceneObject::FindObjectOfType<EffectCtrl>()->GetTransform();
        // Measures to a point 1 m above the player, which matches `targetHeight`.
        const auto wayLeft = [&] { return Distance(spark.Position(), PositionOf(*player) + Vector3::Up()); };
        EXPECT_GT(wayLeft(), 5);
        // The flight takes 0.5 s, and the action lasts for one second.
        float nearest = wayLeft();
        // `Step()` is part of the loop's increment, so the distance is taken before each step:
        // first at the start, and last after nine steps. The minimum is kept, so the effect
        // needn't stay at the player until the loop ends.
        for (int step = 0; step < 10; ++step, Step()) nearest = std::min(nearest, wayLeft());
        EXPECT_LT(nearest, 0.5f) << "should reach the player";
        // Together with the loop, 18 steps have now passed, and the action's second is over. The
        // effect must be gone before the next run, which expects exactly one.
        Step(8);
        EXPECT_EQ(LiveEffects(), 0);
    }
}

TEST_F(RewardNodesTest, InvalidWeaponLevelIsLoggedWhileNodeRuns) {
    // The weapon for each level. There is no third level.
    SetLevels({"501|1", "502"});
    const int32_t watch = Define(Node("Pve2MainWeaponLevelUpNode", {}, WithoutBullet));
    EnterMonsterMode();
    Start(*player, watch);
    // Discards what was logged so far, so that the last check sees only the warnings about the
    // level changes below.
    TakeWarnings();
    SetSkillLevel(2);
    SetSkillLevel(3);
    player->actionV2Component()->RemoveAction(watch, EInterruptType_Force);
    SetSkillLevel(4);
    EXPECT_THAT(TakeWarnings(), ElementsAre("BuffLevel is invalid 3")) << "level 4 came after the end of the node";
}

// All punches hit the same monster, so each starts where the previous one ended: at 5, 5 and 8.
// The changes to `actorRow` apply from the next punch on, without adding the monster again.
TEST_F(RewardNodesTest, PunchWithoutRagdollPushesMonsterAlongNavMesh) {
    const int32_t punch = Define(R"({"class": "Pve2ActiveRagdollNode", "durationTime": 100})");
    EnterMonsterMode();
    NavMeshData floor;
    Maze::AddSquare(floor, {0, 0, 0}, 10);
    Navigation::Add(std::make_shared<NavMesh>(floor));
    GameEntity& elite = AddElite(2, {5, 0, 5});
    actorRow.punch_back_distance = 3;
    const auto punched = [&] {
        Start(elite, punch, [](ActionRequestData& request) {
            request.dataMask = ActionMask::Direction;
            request.actionData.direction = Vector3::Right();
        });
        Step(4);
        return PositionOf(elite).x;
    };
    EXPECT_NEAR(punched(), 5, 0.05f) << "such monsters can't be pushed by default";
    actorRow.can_be_punch_back = true;
    EXPECT_NEAR(punched(), 5 + 3, 0.05f);
    // The mesh ends at 10 m.
    actorRow.punch_back_distance = 4;
    // From 8, a push of 4 would end at 12. The monster must stay where it is: the push isn't
    // shortened to the 2 m that are left.
    EXPECT_NEAR(punched(), 8, 0.05f) << "the monster should not be pushed off the mesh";
}

// The three invalid configs come before the valid one. If they were skipped without keeping their
// places, the last boss would no longer have index 3. Their lengths are 5, 12 and 14, so the
// errors also show that each config is reported once, and in order.
TEST_F(RewardNodesTest, InvalidBossConfigDoesNotShiftOtherTimes) {
    // In each config, the third field is a colour, and the fourth a number.
    const std::string valid = "a|b|FF0000|2", tooShort = "a|b|c", badColour = "a|b|nohexx|1",
                      badNumber = "a|b|FF0000|big";
    AddTable(PveInfo{.infos = {LevelWithBosses(1, {11, 12, 13, 14}, {tooShort, badColour, badNumber, valid})}});
    EnterMonsterMode();
    auto& entrances = *SceneEntity()->AddComponent<ActorBornEffectComponent>();
    entrances.InitLevelCutsceneConfig(1);
    // Each error contains the length of the invalid config.
    EXPECT_THAT(TakeErrors(), ElementsAre(Format("BossCutSceneConfig error! {0}", tooShort.size()),
                                          Format("BossCutSceneConfig error! {0}", badColour.size()),
                                          Format("BossCutSceneConfig error! {0}", badNumber.size())));
    // Set the time at which each boss appears, by the boss's index in the level. It is read by the boss's ID.
    for (int32_t boss = 0; boss < 4; ++boss) entrances.SetBossBornLogicTime(boss, /*seconds=*/100 + boss);
    EXPECT_EQ(entrances.GetBossBornLogicTime(11), 100) << "the first boss should use the first time";
    EXPECT_EQ(entrances.GetBossBornLogicTime(14), 103) << "the fourth boss should use the fourth time";
}

// Boss 11 is in both levels, so a time of 100 kept from the first would be noticed after the
// second is loaded. Level 2 has two bosses but one config, and the error contains both counts.
TEST_F(RewardNodesTest, LevelWithMissingBossConfigClearsOldTimes) {
    const std::string valid = "a|b|FF0000|2";
    AddTable(PveInfo{.infos = {LevelWithBosses(1, {11}, {valid}), LevelWithBosses(2, {11, 12}, {valid})}});
    EnterMonsterMode();
    auto& entrances = *SceneEntity()->AddComponent<ActorBornEffectComponent>();
    entrances.InitLevelCutsceneConfig(1);
    entrances.SetBossBornLogicTime(0, /*seconds=*/100);
    ASSERT_EQ(entrances.GetBossBornLogicTime(11), 100);
    entrances.InitLevelCutsceneConfig(2);
    // The exclamation mark in this message is a full-width character, and must stay so for the
    // texts to match.
    EXPECT_THAT(TakeErrors(), ElementsAre("PveInfo BossCutSceneConfig error! 2 ！= 1"));
    EXPECT_EQ(entrances.GetBossBornLogicTime(11), 0);
}

}  // namespace

}  // namespace Quillory
