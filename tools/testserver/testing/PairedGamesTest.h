#pragma once

#include <sys/socket.h>
#include <sys/wait.h>

#include "battle/BattleWorld.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/testing/TestJoystick.h"
#include "testserver/testing/SampleBattleTest.h"
#include "ui/framework/listeners/MyJoystick.h"

namespace Quillory {

/// Runs two games in separate processes, synchronised frame by frame. The first process also runs the server.
class PairedGamesTest : public SampleBattleTest {
protected:
    void PlayInBoth(const Delegate<void()>& play) {
        server.options.players = 2;
        int ends[2];
        ASSERT_EQ(socketpair(AF_UNIX, SOCK_SEQPACKET, 0, ends), 0);
        const pid_t second = fork();
        runsServer = second != 0;
        mSocket = ends[runsServer];
        close(ends[!runsServer]);
        if (!runsServer) Folders::SetPersistentData(Folders::PersistentData() + "/second");
        FrameLoop::Add(FrameStage::Devices, Bind<&PairedGamesTest::ExchangePositions>(this));
        play();
        EXPECT_THAT(TakeErrors(), ::testing::IsEmpty());
        close(std::exchange(mSocket, -1));
        if (!runsServer) {
            std::fflush(stdout);
            _exit(HasFailure());
        }
        int status = -1;
        waitpid(second, &status, 0);
        EXPECT_EQ(status, 0) << "the second game should succeed";
    }

    [[nodiscard]] bool EnterAndWaitForStick(const std::string& name = "mode1") {
        if (!EnterBattle(name)) return false;
        // Wait until the player can use the stick. Ignore the first half second: the stick is active for a moment,
        // until the main window opens and locks it.
        Play(0.5f);
        return PlayUntil([] {
            return SceneObject::Find("ThirdPersonController/Joystick")->GetComponent<MyJoystick>()->Activated();
        });
    }

    static Vector3 PositionOf(const GameEntity& actor) { return actor.transformComponent()->GetPosition(); }

    TestJoystick joystick{[this] { RunFrames(1); }};

    /// Position of the other player, as sent by the process that runs the other player's game.
    Vector3 otherPlayersPosition;

private:
    /// Sends this player's position to the other process, and waits for the other player's position. Doesn't wait if
    /// the other process has ended.
    void ExchangePositions() {
        const GameEntity* player = Quillory::LocalPlayer();
        const Vector3 own = player ? PositionOf(*player) : Vector3();
        send(mSocket, &own, sizeof own, MSG_NOSIGNAL);
        recv(mSocket, &otherPlayersPosition, sizeof otherPlayersPosition, 0);
    }

    int mSocket = -1;
};

}  // namespace Quillory
