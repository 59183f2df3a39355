#include "actions/nodes/testing/NodeTest.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/pve/PVE2MonsterDataComponent.h"
#include "ecs/world/WorldModule.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

using namespace PbProtocol;

class PveNodesTest : public NodeTest {
protected:
    GameEntity& BeginMonsterMode() {
        Begin();
        SetGameModelId(EGameModeType_PVE);
        GetSceneInfo()->gameModeId = EGameModeType_PVE;
        return AddActor(1);
    }

    static constexpr int32_t kOwner = 2;
    GameEntity& AddFollower() {
        GameEntity& follower = AddActor(3, ActorKind::Remote, {-4, 0, 0});
        follower.AddComponent(IndexOf<RenderTransformComponent>);
        follower.GetComponent<IdComponent>()->ownIndex = kOwner;
        return follower;
    }
    /// The follower stays 2 m to the right of its owner.
    const std::string kFollow = R"({"class": "Pve2SmoothFollowActorNode", "attribute": {"offset": [2, 0, 0]}})";
};

/// With `eCommandType` 1, the node hurts all monsters.
const std::string kHurtAllMonsters =
    R"({"class": "Pve2BatchCommandNode", "attribute": {"eCommandType": 1, "BuffId": 7}})";

TEST_F(PveNodesTest, BatchCommandHurtsTenMonstersPerStepAndRestAtEnd) {
    const int32_t command = Define(kHurtAllMonsters);
    GameEntity& player = BeginMonsterMode();
    constexpr int32_t kMonsters = 35, kFirst = 10;
    for (int32_t i = 0; i < kMonsters; ++i)
        AddActor(kFirst + i, ActorKind::Remote).AddComponent(IndexOf<TagMonsterTypeComponent>);
    const auto& sent = Listen<C2BDamageInfoReq>(MSGID_C2BATTLE_DAMAGEINFO_REQ);
    Start(player, command);
    Step();

    // The node has run for two steps, and has hurt the 20 monsters that were added last. Before it hurts the others,
    // one of them is destroyed, and one is dying.
    FindEntity(kFirst)->Destroy();
    FindEntity(kFirst + 1)->stateComponent()->SetNewState(EActorStatus_Destroy);
    player.actionV2Component()->RemoveAction(command, EInterruptType_Force);
    Step(3);
    // Hits are sent in the step after them. So the second message contains the hits of the second step, and those of
    // the end.
    ASSERT_EQ(sent.size(), 2u);
    EXPECT_EQ(sent[0].damageList.size(), 10u);
    EXPECT_EQ(sent[1].damageList.size(), kMonsters - 10u - 2) << "all others, except the destroyed and the dying one";
}

TEST_F(PveNodesTest, BatchCommandPausesWavesUntilItEnds) {
    const int32_t command = Define(kHurtAllMonsters);
    GameEntity& player = BeginMonsterMode();
    AddActor(2, ActorKind::Remote).AddComponent(IndexOf<TagMonsterTypeComponent>);
    Start(player, command);
    // `PauseMonsterSpawn` returns false if the waves are already paused.
    auto& waves = *GetSceneComponent<PVE2MonsterDataComponent>();
    EXPECT_FALSE(waves.PauseMonsterSpawn());
    player.actionV2Component()->RemoveAction(command, EInterruptType_Force);
    EXPECT_TRUE(waves.PauseMonsterSpawn());
}

TEST_F(PveNodesTest, FollowerStaysNextToOwner) {
    const int32_t follow = Define(kFollow);
    BeginMonsterMode();
    GameEntity& owner = AddActor(kOwner, ActorKind::Remote, {5, 0, 5});
    GameEntity& follower = AddFollower();
    Start(follower, follow);
    Step(60);
    const Vector3 beside = PositionOf(owner) + owner.transformComponent()->GetRight() * 2;
    EXPECT_LT(Distance(PositionOf(follower), beside), 0.01f);
    owner.transformComponent()->SetPosition(PositionOf(owner) + Vector3::Forward() * 0.5f);
    Step(10);
    EXPECT_LT(Distance(PositionOf(follower), beside), 0.01f)
        << "the follower should not move for such a short distance";
}

TEST_F(PveNodesTest, FollowerStopsWhenOwnerIsDestroyed) {
    const int32_t follow = Define(kFollow);
    BeginMonsterMode();
    GameEntity& owner = AddActor(kOwner, ActorKind::Remote, {5, 0, 5});
    GameEntity& follower = AddFollower();
    Start(follower, follow);
    Step(10);
    EXPECT_EQ(Running(follower, follow), 1);
    owner.Destroy();
    Step();
    EXPECT_EQ(Running(follower, follow), 0);
}

}  // namespace Quillory
