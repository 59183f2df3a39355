#include "actions/runner/ActionV2Component.h"
#include "battle/ActorHelpers.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/movement/RigibodyComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/input/InputComponent.h"
#include "battle/movement/testing/TestJoystick.h"
#include "core/events/Subscriptions.h"
#include "ecs/world/WorldModule.h"
#include "engine/render/Camera.h"
#include "testserver/testing/SampleBattleTest.h"

namespace Quillory {
namespace {

class OfflineBattlesTest : public SampleBattleTest {
protected:
    /// Rows of ActorInfos.
    static constexpr int32_t kFish = 2001, kFriendlyFisher = 1003, kRivalFisher = 1004;
    /// Index of an item that doesn't exist. The server inside the game still counts it.
    static constexpr int32_t kAnyFish = 999;

    static std::vector<GameEntity*> All(int32_t row) {
        std::vector<GameEntity*> found;
        for (GameEntity& entity : Battle().world().GetEntities()) {
            const ActorDataComponent* data = entity.actorDataComponent();
            if (data && data->actorTblId == row && !HasState(entity, State::Dead)) found.push_back(&entity);
        }
        return found;
    }

    /// Sends an actor's request to pick up an item, as its client would.
    static void Pick(int32_t picker, int32_t item) {
        Eval(
            Format("local target = {{{{index = {1}}}}} Network.Send(1, 65553, 'C2BattleActionReq', "
                   "{{actionTblId = 10, actorIndex = {0}, isAction = true, actionData = {{target = target}}}})",
                   picker, item));
    }

    static float LevelDistance(const Vector3& position) {
        return ProjectOnPlane(PositionOf(LocalPlayer()) - position, Vector3::Up()).Length();
    }

    void WalkTo(const Vector3& position) {
        for (int tries = 0; tries < 200 && LevelDistance(position) > 0.5f; ++tries) {
            const Vector3 direction = LocalPlayer().transformComponent()->GetRoot()->InverseTransformPoint(position);
            joystick.Push(Vector2{direction.x, direction.z}.Normalized());
        }
        joystick.Release();
    }

    TestJoystick joystick{[this] { RunFrames(1); }};
};

TEST_F(OfflineBattlesTest, MatchAgainstBotsCanBeWonAndLost) {
    // The first team to carry ten fish wins. Actor 2 is the player, actor 5 a rival bot.
    constexpr int32_t kPlayer = 2, kRival = 5;
    for (const auto& [picker, outcome] : {std::pair(kPlayer, "victory"), {kRival, "defeat"}}) {
        ASSERT_TRUE(EnterBattle("fishing"));
        Eval("result = nil Battle.onResult = function(told) result = told end");
        for (int fish = 0; fish < 10; ++fish) Pick(picker, kAnyFish);
        ASSERT_TRUE(PlayUntil([] { return Eval("return Battle.current.over") == "true"; }, 1));
        // The other team continues until the result is shown, but must not score any more points.
        Play(0.2f);
        for (int fish = 0; fish < 12; ++fish) Pick(picker == kPlayer ? kRival : kPlayer, kAnyFish);
        ASSERT_TRUE(PlayUntil([] { return Eval("return result") != ""; }, 3));
        EXPECT_EQ(Eval("return result.outcome, unpack(result.scores)"),
                  Format("{0} {1}", outcome, picker == kPlayer ? "10 0" : "0 10"));
        ASSERT_TRUE(LeaveBattle());
    }
}

TEST_F(OfflineBattlesTest, StickHeldSinceLoadingMovesPlayer) {
    for (const char* withoutOpening : {"range", "mode11"}) {
        RequestBattle(withoutOpening);
        joystick.Push({1, 0});
        ASSERT_TRUE(EnterBattle(withoutOpening));
        EXPECT_TRUE(PlayUntil([] { return LocalPlayer().inputComponent()->tmpDir == Vector2(1, 0); }, 1))
            << withoutOpening;
        joystick.Release();
        ASSERT_TRUE(LeaveBattle());
    }
}

TEST_F(OfflineBattlesTest, BotsNeverRest) {
    ASSERT_TRUE(EnterBattle("fishing"));
    int hits = 0;
    Subscriptions damage;
    damage.Listen(Quillory_ECS_UI_DamageInfo, {this, [&](const Event&) { ++hits; }});
    // Every three seconds, each bot must have moved.
    std::map<uint64_t, Vector3> places;
    Play(4);
    for (int look = 0; look < 6; ++look) {
        Play(3);
        for (const int32_t row : {kFriendlyFisher, kRivalFisher}) {
            for (const GameEntity* bot : All(row)) {
                const Vector3 last = std::exchange(places[bot->Index()], PositionOf(*bot));
                EXPECT_GT(Distance(PositionOf(*bot), last), 0.2f) << bot->Index();
            }
        }
    }
    EXPECT_GT(places.size(), 4u) << "there should be at least five bots";
    EXPECT_GT(hits, 0) << "the bots should also fight";
}

TEST_F(OfflineBattlesTest, DeadBotDropsItsFishAndIsReplaced) {
    StartGame();
    Eval("Offline.playerId = Util.StringToFixed64String('8589934594')");
    ASSERT_TRUE(EnterBattle("fishing"));
    EXPECT_EQ(std::pair(LocalPlayer().Index(), LocalPlayer().Id()), (std::pair<uint64_t, int64_t>(2, 8589934594)));

    // A rival bot has two fish. Hit it until it dies.
    constexpr int32_t kRival = 5;
    Pick(kRival, kAnyFish);
    Pick(kRival, kAnyFish);
    const size_t lying = All(kFish).size();
    Eval(
        "for i = 1, 50 do Network.Send(1, 65566, 'C2BDamageInfoReq', {damageList = {{srcIndex = 2, desIndex = 5}}}) "
        "end");
    RunFrames(4);
    ASSERT_EQ(All(kFish).size(), lying + 2);
    EXPECT_EQ(All(kRivalFisher).size(), 2u);

    // The player can take the dropped fish, and another bot appears.
    const EntityRef dropped = All(kFish).back();
    const int32_t score = LocalPlayer().actorDataComponent()->score;
    LocalPlayer().rigibodyComponent()->SetPosition(PositionOf(*dropped));
    EXPECT_TRUE(PlayUntil([&] { return !dropped && LocalPlayer().actorDataComponent()->score > score; }, 2));
    EXPECT_TRUE(PlayUntil([] { return All(kRivalFisher).size() == 3; }, 6));
}

TEST_F(OfflineBattlesTest, LimitedSkillSummonsEveryTimeAndForItsDuration) {
    // This skill puts up a wall, which disappears after three seconds (`skillDurationTime` in Data/Action_Config).
    constexpr int32_t kWallSkill = 12, kWall = 100;
    ASSERT_TRUE(EnterBattle("range"));
    // Put up three walls, half a second apart.
    for (const float x : {-4.f, 0.f, 4.f}) {
        Eval(Format("Offline.Summon({0}, {{{1}, 0, 2}})", kWallSkill, x));
        Play(0.5f);
        const auto isThere = [x](const GameEntity* wall) { return Distance(PositionOf(*wall), {x, 0, 2}) < 0.1f; };
        EXPECT_EQ(std::ranges::count_if(All(kWall), isThere), 1) << x;
    }
    // After 1.5 seconds, the player (actor 2) uses the skill. Without a position, the wall appears in front of them.
    Eval(Format("Network.Send(1, 65553, 'C2BattleActionReq', {{actionTblId = {0}, actorIndex = 2}})", kWallSkill));
    Play(1.3f);
    ASSERT_EQ(All(kWall).size(), 4u) << "after 2.8 seconds";
    EXPECT_NEAR(PositionOf(*All(kWall).back()).z, PositionOf(LocalPlayer()).z + 3, 0.05f);

    // The walls disappear in the order in which they were put up.
    Play(0.4f);
    EXPECT_EQ(All(kWall).size(), 3u) << "after 3.2 seconds";
    Play(1.6f);
    EXPECT_EQ(All(kWall).size(), 0u) << "after 4.8 seconds";
}

TEST_F(OfflineBattlesTest, PadsOfRangeStartActionsWithoutLastingEffects) {
    ASSERT_TRUE(EnterBattle("range"));
    const auto state = [] {
        const GameEntity& player = LocalPlayer();
        return std::tuple(player.actorDataComponent()->GetNowProperty(PbProtocol::PROPERTY_DATA_TYPE_SPEED),
                          player.transformComponent()->GetRoot()->LocalScale().x, Camera::Main()->fieldOfView,
                          player.actionV2Component()->GetActionBTDict().size(), player.stateComponent()->GetState(),
                          std::round(PositionOf(player).y));
    };
    Play(2);
    const auto before = state();
    for (const Transform* pad : SceneObject::Find("Pads")->GetTransform().Children()) {
        SCOPED_TRACE(pad->Object().Name());
        // The pads are arranged in two rows. Walk between the rows, so that the player doesn't touch other pads.
        WalkTo({PositionOf(LocalPlayer()).x, 0, -8});
        WalkTo({pad->Position().x, 0, -8});
        WalkTo(pad->Position());
        EXPECT_TRUE(PlayUntil([&] { return state() != before; }, 0.5f));
        WalkTo({pad->Position().x, 0, -8});
        EXPECT_TRUE(PlayUntil([&] { return state() == before; }, 15));
    }
}

}  // namespace
}  // namespace Quillory
