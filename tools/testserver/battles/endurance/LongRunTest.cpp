#include <malloc.h>

#include <ctime>

#include "protocol/messages/Enums.h"
#include "testserver/battles/endurance/EnduranceTest.h"

#ifdef QUILLORY_SANITIZED
extern "C" size_t __sanitizer_get_current_allocated_bytes();
#endif

namespace Quillory {
namespace {

using LongRunTest = EnduranceTest;

double HeapBytes() {
#ifdef QUILLORY_SANITIZED
    return static_cast<double>(__sanitizer_get_current_allocated_bytes());
#else
    return static_cast<double>(mallinfo2().uordblks + mallinfo2().hblkhd);
#endif
}

TEST_F(LongRunTest, BattleContinuesAfterReconnectAndEndsWithServer) {
    server.options.bots = 1;
    for (const std::string& name : BattlesWithServer()) {
        SCOPED_TRACE(name);
        ASSERT_TRUE(Join(name));
        Play(1);
        TestServing::Player& player = Room().players[0];
        const int entries = player.messageCounts[PbProtocol::MSGID_C2BATTLE_ENTERROOM_REQ];
        server.CutConnection(player);
        ASSERT_TRUE(
            PlayUntil([&] { return player.messageCounts[PbProtocol::MSGID_C2BATTLE_ENTERROOM_REQ] > entries; }, 5));
        Play(0.5f);
        EXPECT_TRUE(Battle().localPlayer && Battle().isRuning());
        ASSERT_TRUE(LeaveBattle());
        EXPECT_THAT(TakeErrors(), ::testing::IsEmpty());
    }

    // The server disappears: nobody listens on port 1, to which the client tries to reconnect.
    ASSERT_TRUE(Join("mode1"));
    Eval("Battle.current.match.port = 1");
    server.CutConnection(Room().players[0]);
    EXPECT_TRUE(PlayUntil(&IsInLobby, 60)) << "the battle should end";
    TakeErrors();
}

TEST_F(LongRunTest, BattlesLeaveNoMemoryBehind) {
    const std::vector<std::string> battles = AllBattles();
    server.options.bots = 1;
    // In the first rounds, the game creates objects that it keeps. The memory must not grow any more after these. The
    // time is only printed, because it depends on what else the computer does.
    const int warmRounds = std::max(Scale() / 10, 1), rounds = warmRounds + Scale();
    double warmBytes = 0, warmSeconds = 0, bytes = 0, seconds = 0;
    for (int round = 1; round <= rounds; ++round) {
        const std::clock_t start = std::clock();
        for (const std::string& name : battles) {
            ASSERT_TRUE(Join(name)) << name;
            Play(0.3f);
            ASSERT_TRUE(LeaveBattle()) << name;
        }
        seconds = static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
        // Release what is no longer needed, and measure the memory.
        Play(3);
        TakeLog();
        TakeWarnings();
        Eval("collectgarbage()");
        bytes = HeapBytes();
        if (round == warmRounds) {
            warmBytes = bytes;
            warmSeconds = seconds;
        }
    }
    std::printf(
        "%zu battles: %.1f MB, %.3f times as much as after %zu; the last round took %.2f times as long as that one\n",
        rounds * battles.size(), bytes / 1e6, bytes / warmBytes, warmRounds * battles.size(), seconds / warmSeconds);
    EXPECT_LT(bytes, warmBytes * 1.05);
}

}  // namespace
}  // namespace Quillory
