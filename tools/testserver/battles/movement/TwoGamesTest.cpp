#include <sys/socket.h>
#include <sys/wait.h>

#include "battle/BattleWorld.h"
#include "battle/GameCoreUtil.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/testing/Steering.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "testserver/testing/SampleBattleTest.h"
#include "ui/framework/listeners/MyJoystick.h"

namespace Quillory {

/// Two processes with a game each, frame by frame side by side. The first also runs the server.
class TwoGamesTest : public SampleBattleTest {
protected:
    void PlayInBoth() {
        server.options.players = 2;
        int ends[2];
        ASSERT_EQ(socketpair(AF_UNIX, SOCK_SEQPACKET, 0, ends), 0);
        const pid_t second = fork();
        serves = second != 0;
        mLine = ends[serves];
        close(ends[!serves]);
        if (!serves) Folders::SetPersistentData(Format("{0}quillory-test-{1}/second", ::testing::TempDir(), getppid()));
        FrameLoop::Add(FrameStage::Devices, Bind<&TwoGamesTest::TellPlaces>(this));
        WalkJumpAndWatch();
        EXPECT_THAT(TakeErrors(), ::testing::IsEmpty());
        close(std::exchange(mLine, -1));
        if (!serves) {
            std::fflush(stdout);
            _exit(HasFailure());
        }
        int status = -1;
        waitpid(second, &status, 0);
        EXPECT_EQ(status, 0) << "the second game";
    }

    [[nodiscard]] bool EnterUntilTheStickIsFree() {
        if (!EnterBattle()) return false;
        // The main window comes and locks it first.
        Play(0.5f);
        return PlayUntil([] {
            return SceneObject::Find("ThirdPersonController/Joystick")->GetComponent<MyJoystick>()->Activated();
        });
    }

    static Vector3 PlaceOf(const GameEntity& actor) { return actor.transformComponent()->GetPosition(); }

    Steering hands{[this] { RunFrames(1); }};

private:
    /// Waits for the other game's frame, unless that has ended.
    void TellPlaces() {
        const GameEntity* player = GameCoreUtil::LocalPlayer();
        const Vector3 own = player ? PlaceOf(*player) : Vector3();
        send(mLine, &own, sizeof own, MSG_NOSIGNAL);
        recv(mLine, &mHisPlace, sizeof mHisPlace, 0);
    }

    void WalkJumpAndWatch() {
        ASSERT_TRUE(EnterUntilTheStickIsFree());
        const GameEntity& other = EntityOf(LocalPlayer().Index() == 1 ? 2 : 1);
        const Vector3 start = PlaceOf(other);
        Play(0.2f);
        // Sideways: once in reach they would shoot each other.
        hands.Push({1, 0});
        float highest = 0;
        int framesOnTheWay = 0;
        for (int frame = 0; frame < 150; ++frame) {
            if (frame == 10) Steering::Jump(LocalPlayer(), 6);
            if (frame == 60) hands.LetGo();
            const Vector3 before = PlaceOf(other);
            RunFrames(1);
            highest = std::max(highest, PlaceOf(other).y);
            framesOnTheWay += Distance(before, PlaceOf(other)) > 0.01f;
        }
        EXPECT_GT(framesOnTheWay, 25);
        EXPECT_GT(highest, 1);
        EXPECT_GT(Distance(start, mHisPlace), 8);
        EXPECT_LT(Distance(PlaceOf(other), mHisPlace), 0.1f);
    }

    int mLine = -1;
    Vector3 mHisPlace;
};

TEST_F(TwoGamesTest, EachSeesTheOtherInTheOldMode) {
    PlayInBoth();
}

TEST_F(TwoGamesTest, EachSeesTheOtherInTheNewModeThroughLoss) {
    server.options.newSyncMode = server.options.kcp = true;
    server.options.loss = 0.1;
    PlayInBoth();
}

using WalkingTest = TwoGamesTest;

TEST_F(WalkingTest, BackwardsIsSlowerByTheWeapon) {
    ASSERT_TRUE(EnterUntilTheStickIsFree());
    const auto speedOf = [&](Vector2 stick) {
        hands.Push(stick);
        Play(0.2f);
        const Vector3 from = PlaceOf(LocalPlayer());
        Play(0.8f);
        return Distance(from, PlaceOf(LocalPlayer())) / 0.8f;
    };
    const float forwards = speedOf({0, 1}), backwards = speedOf({0, -1});
    const auto percent = need(LocalPlayer().initialWeaponComponent()->GetWeaponInfosData(), "weapon").back_speedratio;
    EXPECT_LT(percent, 100);
    EXPECT_NEAR(100 * backwards / forwards, percent, 1);
}

TEST_F(WalkingTest, ThePadsOfTheArenaThrowOntoTheTerraces) {
    for (const float side : {1.0f, -1.0f}) {
        server.options.newSyncMode = side > 0;
        ASSERT_TRUE(EnterBattle());
        LocalPlayer().transformComponent()->SetPosition(Vector3{23.8f, 0, 12.5f} * side);
        Play(2.5f);
        EXPECT_LT(Distance(PlaceOf(LocalPlayer()), {3.5f * side, 1.5f, 18.5f * side}), 1.2f) << side;
        ASSERT_TRUE(LeaveBattle());
    }
}

}  // namespace Quillory
