#include "actions/nodes/testing/VisualNodeTest.h"
#include "actions/tree/Blackboard.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/effects/EffectLevelManager.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/match/football/FootBallComponent.h"

namespace Quillory {

using namespace PbProtocol;
using ::testing::ElementsAre;

class ItemNodesTest : public VisualNodeTest {
protected:
    /// Starts the node `Pve2LocalActorSummonNode`, destroys the first pet, and returns the one that replaces it. Each
    /// pet of a test has the next index, beginning with `firstPet`.
    GameEntity& SummonAndReplacePet(int32_t action, int32_t firstPet) {
        Start(*player, action);
        need(Find(firstPet), "first pet").Destroy();
        Step();
        return need(Find(firstPet + 1), "second pet");
    }

    /// Expects a pet 2 m to the right of the player, with three times the usual size. It runs the action `kAppear`.
    void ExpectPetOfPlayer(const GameEntity& pet, int32_t action) {
        EXPECT_EQ(
            ContextOf(*player, action).curBehaviourTree->GetBlackboard()->Get<GameEntity>("PVE2SummonActorTransform"),
            &pet);
        EXPECT_THAT(PositionOf(pet), IsWithin(0.05, kStart + Vector3::Right() * 2));
        EXPECT_EQ(pet.transformComponent()->GetRoot()->LocalScale().y, 3);
        EXPECT_EQ(pet.ownIndex(), ActorIndex(*player));
        Step();
        EXPECT_EQ(Running(pet, kAppear), 1) << "`useActionId` should have been started";
    }

    const std::string petRecord =
        Format(R"("actorTblId": {0}, "posOffset": [2, 0, 0], "scale": [3, 3, 3], "useActionId": {1})", kDrone, kAppear);
    /// Entities that only exist on this client are numbered from here.
    static constexpr int32_t kFirstLocalIndex = 100'000;
};

TEST_F(ItemNodesTest, NodesRestoreActorAtTheirEnd) {
    AddTable(GameConfig{.infos = {{.tblId = 1, .name = "contcontinuous_kill_config", .valueStr = "3|5|8"}}});
    // The values that change while the node runs. All values must be restored at its end.
    ExpectChangesUntilEnd({
        {"CountinueKillNode", R"("specialPath1": "Test/Spark")", ActorKind::Remote, {{"effects", "1"}}},
        {"CreateDeathObjectNode",
         R"("path": "Test/Variant", "effectPath": "Test/Spark")",
         ActorKind::Remote,
         {{"effects", "1"}}},
        {"UsePropsNode", "", ActorKind::Local, {}},
        {"RangeGetNode", "", ActorKind::Local, {}},
    });
}

TEST_F(ItemNodesTest, HeldBallIsNeverMarked) {
    content.Bundle("ball.vessand").Add("Test/Line", "template", R"({"name": "Line", "LineRenderer": {}})");
    const int32_t marks = DefineNode(
        "FootBallEffectsNode", R"("SpecilPath": "Test/Spark", "SpecilPath2": "Test/Spark", "LinePath": "Test/Line")");
    StartBattle();
    // The second ball reuses the marks of the first one.
    for (const int32_t index : {2, 3}) {
        GameEntity& ball = NewActor(index, ActorKind::Remote);
        ball.AddComponent<FootBallComponent>()->curPlayerIndex = 1;
        Start(ball, marks);
        for (const Transform* mark : ActiveEffects()) {
            EXPECT_GT(Distance(mark->Position(), PositionOf(ball)), 1000) << "a mark should be hidden far away";
        }
        ball.Destroy();
    }
}

TEST_F(ItemNodesTest, ServerNodesSucceed) {
    std::string children;
    for (const char* node : {"AddCookieNode", "AddEnergyNode", "AddTreasureBoxNode", "AddCowboyBadgeNode", "PickUpNode",
                             "ContinuePickUpNode", "SummonNode", "CancelSummonNode", "CreateDeathShowWeaponNode",
                             "CreateDeathObjectNode", "AddCowboyHatNode", "AddSprintEnergyNode"})
        children += std::string(R"({"class": ")") + node + R"("}, )";
    const int32_t all =
        Define(R"({"class": "Sequence", "children": [)" + children + R"({"class": "KeepRunningNode"}]})");
    StartBattle();
    Start(*player, all);
    EXPECT_EQ(Running(*player, all), 1) << "the sequence should reach its last node";
}

TEST_F(ItemNodesTest, SprintEnergyOfOtherPlayersIsNotCounted) {
    const int32_t addEnergy = DefineNode("AddSprintEnergyNode", R"("num": 500)");
    StartBattle();
    const auto& events = Watch(Quillory_ECS_UI_SprintEnergyChange);
    GameEntity& other = NewActor(2, ActorKind::Remote);
    Start(*player, addEnergy);
    Start(other, addEnergy);
    EXPECT_EQ(player->actorDataComponent()->curSprintEnergy, 500);
    EXPECT_EQ(other.actorDataComponent()->curSprintEnergy, 0) << "another client should count this actor's energy";
    EXPECT_EQ(events.size(), 2u) << "one event per actor";
}

TEST_F(ItemNodesTest, PuttingOnHatInterruptsOtherActions) {
    const int32_t hat = DefineNode("AddCowboyHatNode");
    const int32_t interruptible =
        DefineNode("InterruptRegistNode", Format(R"("physicsHitType": {0})", EPhysicsHitType_ShieldBreak));
    StartBattle();
    Start(*player, interruptible);
    ASSERT_EQ(Running(*player, interruptible), 1);
    Start(*player, hat);
    EXPECT_EQ(Running(*player, interruptible), 0) << "whatever the action waits for";
}

TEST_F(ItemNodesTest, ItemsInRangeAreRequestedInEveryTick) {
    const int32_t magnet = DefineNode("RangeGetNode", Format(R"("itemID": {0}, "range": 4, "actionID": 77)", kBarrel));
    StartBattle();
    const auto& requests = Listen<C2BattleActionReq>(MSGID_C2BATTLE_ACTION_REQ);
    // Each actor's x coordinate is its index. The player is at x = 1, so barrel 5 is too far away.
    for (const int32_t index : {3, 4, 5}) Spawn(index, kBarrel, kNoCamp);
    Spawn(2, kHero, kEnemyCamp);
    // The node runs for two ticks, and requests the barrels 3 and 4 in each of them.
    Start(*player, magnet);
    Step();
    std::vector<int32_t> targets;
    for (const auto& request : requests) {
        EXPECT_EQ(request.actionTblId, 77);
        targets.push_back(request.actionData->target[0].index);
    }
    EXPECT_THAT(targets, ElementsAre(3, 4, 3, 4));
}

TEST_F(ItemNodesTest, KillStreakShowsEffectOfItsLevel) {
    // Level 2 starts above 5 kills. Level 3 has no threshold, so it is never reached, and an error is logged.
    AddTable(GameConfig{.infos = {{.tblId = 1, .name = "contcontinuous_kill_config", .valueStr = "3|5"}}});
    const int32_t streak = DefineNode("CountinueKillNode", R"("specialPath2": "Test/Spark")");
    StartBattle();
    for (const auto& [kills, shown] : {std::pair{5, 0u}, {6, 1u}, {0, 0u}, {1000, 1u}}) {
        GetSceneInfo()->AddActorBattleInfo({.index = 1, .continuousKillCount = kills});
        Start(*player, streak);
        EXPECT_EQ(LiveEffects(), shown) << kills;
    }
    EXPECT_THAT(TakeErrors(), ElementsAre("continue kill Config Error"));
}

TEST_F(ItemNodesTest, DeathObjectFacesAwayFromKiller) {
    const int32_t death = DefineNode("CreateDeathObjectNode", R"("path": "Test/Variant")");
    StartBattle();
    const Ref<SceneObject> marker = PooledObject(kVariantModel).Get();
    // The killer is the player, who stands at (1, 0, 1), so the victim is to the right.
    GameEntity& victim = AddRole(2, {9, 0, 1});
    Step(3);
    // Only the killer's position should matter, not the direction it faces.
    player->transformComponent()->SetForward(Vector3::Left());
    Start(victim, death, [](ActionRequestData& request) { request.srcIndex = 1; });
    EXPECT_THAT(marker->GetTransform().Forward(), IsWithin(0.01, Vector3::Right()));
    EXPECT_THAT(marker->GetTransform().Up(), IsWithin(0.01, Vector3::Up()));
}

TEST_F(ItemNodesTest, DeathObjectStandsOnGroundIfThereIsAny) {
    const int32_t death = DefineNode("CreateDeathObjectNode", R"("path": "Test/Variant", "offset": [0, 1, 0])");
    StartBattle();
    // The pool has only this object, so the node must use it.
    const Ref<SceneObject> marker = PooledObject(kVariantModel).Get();
    const auto positionAfterDeathAt = [&](int32_t index, const Vector3& position) {
        GameEntity& victim = AddRole(index, position);
        victim.transformComponent()->SetPosition(position);
        Step(3);
        Start(victim, death, [](ActionRequestData& request) { request.srcIndex = 1; });
        const Vector3 found = marker->GetTransform().Position();
        EXPECT_THAT(marker->GetTransform().Forward(), IsWithin(0.01, Vector3::Right()));
        EXPECT_THAT(marker->GetTransform().Up(), IsWithin(0.01, Vector3::Up()));
        victim.Destroy();
        return found;
    };
    // The floor is 300 m wide, at height 0. `offset` adds 1 m.
    EXPECT_THAT(positionAfterDeathAt(2, {9, 6, 1}), IsWithin(0.01, (Vector3{9, 0 + 1, 1})));
    EXPECT_THAT(positionAfterDeathAt(3, {190, 6, 1}), IsWithin(0.01, (Vector3{190, 6 + 1, 1})))
        << "beyond the floor, the object should be at the victim's own height";
}

TEST_F(ItemNodesTest, DestroyedPetIsReplacedUntilNodeEnds) {
    const int32_t action = DefineNode("Pve2LocalActorSummonNode", petRecord);
    StartBattle(NewSync, EGameModeType_PVE);
    const EntityRef pet = &SummonAndReplacePet(action, kFirstLocalIndex);
    ExpectPetOfPlayer(*pet, action);
    EXPECT_FALSE(battle->aIModule().FindEntity(pet->Index()));
    Stop(*player, action);
    EXPECT_FALSE(pet);
}

TEST_F(ItemNodesTest, PetWithBehaviourTreeIsControlledByAI) {
    // The drone's row in ActorInfos selects row 0 (`agentId`), whose `btroot` selects the tree "AI2_1".
    AddTable(AIInfos{.infos = {{.tblId = 0, .btroot = 1}}});
    content.Add("Data/Json/AI2_1", "tree", R"({"root": {"class": "StopWeaponFireV2"}})");
    const int32_t action = DefineNode("Pve2LocalActorSummonNode", petRecord + R"(, "enableBTree": true)");
    StartBattle(NewSync, EGameModeType_PVE);
    const EntityRef pet = &SummonAndReplacePet(action, kFirstLocalIndex);
    ExpectPetOfPlayer(*pet, action);
    EXPECT_TRUE(battle->aIModule().FindEntity(pet->Index()));
    Stop(*player, action);
    EXPECT_FALSE(pet);
}

}  // namespace Quillory
