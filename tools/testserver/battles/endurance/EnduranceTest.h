#pragma once

#include <cstdlib>

#include "core/strings/StringFunctions.h"
#include "testserver/testing/SampleBattleTest.h"

namespace Quillory {

/// Base class for tests that play every battle of the sample game. The tests are short, unless `tools/endure` sets
/// ENDURANCE.
class EnduranceTest : public SampleBattleTest {
protected:
    /// Returns how many times longer than usual the test should run.
    static int Scale() { return Number("ENDURANCE", 1); }
    /// Returns the seed of the first random sequence.
    static int FirstSeed() { return Number("ENDURANCE_SEED", 0); }

    /// Starts the game and returns the names of the battles in the lobby: all, or only those that need a server.
    std::vector<std::string> Battles(bool onlyServed) {
        StartGame();
        return SplitText(Eval(Format("local names = {{}} for _, battle in ipairs(Battles.list) do "
                                     "if battle.needsServer or not {0} then table.insert(names, battle.name) end end "
                                     "return table.concat(names, ' ')",
                                     onlyServed ? "true" : "false")),
                         " ");
    }

    /// Starts a battle and plays until the local player exists. The opening sequence or a choice of weapons may follow.
    [[nodiscard]] bool Join(const std::string& name) {
        RequestBattle(name);
        return PlayUntil([] { return Battle().localPlayer && Stage() == "BattleStage"; }, 60);
    }

    static bool IsInLobby() { return Eval("return Battle.IsIdle()") == "true" && Stage() == "MainStage"; }

private:
    static int Number(const char* variable, int missing) {
        const char* text = std::getenv(variable);
        return text ? std::atoi(text) : missing;
    }
};

}  // namespace Quillory
