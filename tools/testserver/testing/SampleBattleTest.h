#pragma once

#include "battle/FightGame.h"
#include "engine/testing/GameTest.h"
#include "testserver/TestServer.h"

namespace Quillory {

/// Base of tests of whole battles: the packed sample game, headless and on the fake clock, against a test server in the
/// same process, which takes a step with each frame.
class SampleBattleTest : public GameTest {
protected:
    /// Without bots, unless the test wants them.
    SampleBattleTest();
    void TearDown() override;

    /// From the first frame to the lobby.
    void StartGame();
    /// Asks for a battle of `Battles.list`, and starts the game for it when that does not run yet.
    void AskForBattle(const std::string& name = "mode1");
    /// The same, and on until the fight runs.
    [[nodiscard]] bool EnterBattle(const std::string& name = "mode1");
    /// As the Leave button does, and on until the lobby is back.
    [[nodiscard]] bool LeaveBattle();

    /// Runs frames until the test is true; false after so many seconds of the game.
    [[nodiscard]] bool PlayUntil(const Delegate<bool()>& test, float seconds = 30);
    void Play(float seconds);

    /// Runs script code, and gives what it returns as a text.
    static std::string Eval(const std::string& code);
    static std::string Stage();
    static FightGame& Battle();
    /// These throw where there is no such thing.
    static GameEntity& LocalPlayer();
    static GameEntity& EntityOf(int32_t index);
    TestServing::Room& Room() { return need(server.LastRoom(), "room"); }

    /// Set its `options` ahead of a battle. The local player is actor 1, of camp 1.
    TestServing::TestServer server;
    /// Off in a forked game, which plays against the server of its parent.
    bool serves = true;

private:
    void StepServer();

    bool mStarted = false;
};

}  // namespace Quillory
