#include "battle/ActorHelpers.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/TimeManager.h"
#include "battle/actors/animation/MeshAnimatorComponent.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/crowd/CrowdHelpers.h"
#include "battle/crowd/ZivIdarIviduve.h"
#include "battle/movement/facing/ForwardComponent.h"
#include "testserver/testing/MonsterBattleTest.h"

namespace Quillory {

class WavesTest : public MonsterBattleTest {
protected:
    static bool IsAtPlayer(const GameEntity* monster) {
        return Distance(monster->renderTransformComponent()->GetPosition(), PositionOf(LocalPlayer())) < 2;
    }
};

TEST_F(WavesTest, WavesReachPlayerAndStopDuringPause) {
    constexpr int32_t kGruntHealth = 30;  // The first value of `enemyStatsDivide` in PveInfo.
    ASSERT_TRUE(EnterWaves());
    ASSERT_TRUE(PlayUntil([] { return std::ranges::any_of(Monsters(), IsAtPlayer); }, 15));
    const GameEntity& monster = *Monsters().front();
    EXPECT_TRUE(monster.actorDataComponent()->IsEnemy);
    EXPECT_EQ(monster.actorDataComponent()->curHp, kGruntHealth);
    EXPECT_TRUE(monster.meshAnimatorComponent()->IsPlaying("Run1"));

    TimeManager::PauseFightGame(true);
    const Vector3 held = PositionOf(*Monsters().back());
    Play(0.5f);
    EXPECT_EQ(PositionOf(*Monsters().back()), held);
    EXPECT_FALSE(monster.meshAnimatorComponent()->IsPlaying("Run1"));
}

TEST_F(WavesTest, MonstersRunInBattleAfterPausedOne) {
    ASSERT_TRUE(EnterWaves());
    const auto runs = [](const GameEntity* monster) { return monster->meshAnimatorComponent()->IsPlaying("Run1"); };
    ASSERT_TRUE(PlayUntil([&] { return std::ranges::any_of(Monsters(), runs); }, 15));
    TimeManager::PauseFightGame(true);
    Play(0.5f);
    ASSERT_TRUE(LeaveBattle());
    EXPECT_EQ(ZivIdarIviduve::Get().Graph().TriangleCount(), 0)
        << "should have released the graph on which the monsters find their paths";

    // This battle reuses models whose animations were paused.
    ASSERT_TRUE(EnterEmptyCave());
    const GameEntity& monster = SpawnMonster({0, 0, 9});
    ASSERT_TRUE(PlayUntil([&] { return IsAtPlayer(&monster); }, 10)) << "should find the way around the fountain";
    EXPECT_TRUE(monster.meshAnimatorComponent()->IsPlaying("Run1"));
}

TEST_F(WavesTest, MonsterThatReachedPlayerCanBeShot) {
    ASSERT_TRUE(EnterEmptyCave());
    PlacePlayer({0, 0, -10});
    constexpr int32_t kRifle = 3000101, kRocket = 3000201, kRailgun = 3000501, kBowler = 3000801;
    // The monster is so close that the rocket and the railgun must hit it even if the player looks to the side.
    constexpr float kAtMonster = 0, kToTheSide = 80;
    for (const auto& [skin, yaw] : {std::pair(kRifle, kAtMonster),
                                    {kRocket, kAtMonster},
                                    {kRailgun, kAtMonster},
                                    {kBowler, kAtMonster},
                                    {kRocket, kToTheSide},
                                    {kRailgun, kToTheSide}}) {
        SCOPED_TRACE(Format("{0} at {1} degrees", skin, yaw));
        Room().Receive(Room().players[0], PbProtocol::MSGID_C2BATTLE_CHANGE_WEAPON_REQ,
                       Encode(PbProtocol::C2BattleActorChangeWeaponReq{.weaponSkinId = skin}));
        Play(0.5f);
        LetPlayerFire(false);
        const EntityRef monster = &SpawnMonster({0, 0, -6});
        Room().Find(1)->SetHealth(1000);
        Play(4);
        const float apart = Distance(PositionOf(*monster), PositionOf(LocalPlayer()));
        EXPECT_GT(apart, 0.3f);
        EXPECT_LT(apart, 0.8f);
        LocalPlayer().forwardComponent()->TurnTo({0, yaw, 0});
        LetPlayerFire();
        EXPECT_TRUE(PlayUntil([&] { return HasState(*monster, State::Dead); }, 2));
    }
}

TEST_F(WavesTest, EveryPartOfCaveHasPathToPlayer) {
    ASSERT_TRUE(EnterEmptyCave());
    // The monsters find their paths on this graph of triangles.
    const CrowdGraph& graph = ZivIdarIviduve::Get().Graph();
    const CrowdLocation player = graph.Nearest(PositionOf(LocalPlayer()), /*radius=*/2);
    ASSERT_TRUE(player);
    for (int triangle = 1; triangle <= graph.TriangleCount(); ++triangle) {
        const CrowdLocation position = graph.LocationOf(triangle);
        std::vector<Vector3> corners;
        EXPECT_TRUE(graph.FindPath(std::array{position, player}, corners))
            << position.position.x << " " << position.position.y << " " << position.position.z;
    }
}

}  // namespace Quillory
