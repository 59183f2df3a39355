#include "battle/GameCoreUtil.h"
#include "battle/combat/actor/ActorDataComponent.h"
#include "battle/match/SceneInfoComponent.h"
#include "testserver/testing/SampleBattleTest.h"

namespace Quillory {

using MatchTest = SampleBattleTest;

TEST_F(MatchTest, Smoke) {
    AskForBattle();
    ASSERT_TRUE(PlayUntil([&] { return server.LastRoom() && Room().players[0].entered; }));
    Play(1);
    ASSERT_TRUE(LeaveBattle());
    EXPECT_TRUE(Room().players[0].left);
}

}  // namespace Quillory
