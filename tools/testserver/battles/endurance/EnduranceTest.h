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

    // Both functions start the game, and return the names of battles in the lobby.
    std::vector<std::string> AllBattles() { return BattlesIf("true"); }
    std::vector<std::string> BattlesWithServer() { return BattlesIf("battle.needsServer"); }

    /// Starts a battle and plays until the local player exists. The opening sequence or a choice of weapons may follow.
    [[nodiscard]] bool Join(const std::string& name) {
        RequestBattle(name);
        return PlayUntil([] { return Battle().localPlayer && Stage() == "BattleStage"; }, 60);
    }

    static bool IsInLobby() { return Eval("return Battle.IsIdle()") == "true" && Stage() == "MainStage"; }

private:
    /// `condition` is Lua code, in which `battle` is an entry of the lobby's list.
    std::vector<std::string> BattlesIf(const std::string& condition) {
        StartGame();
        return SplitText(Eval("local names = {} for _, battle in ipairs(Battles.list) do if " + condition +
                              " then table.insert(names, battle.name) end end return table.concat(names, ' ')"),
                         " ");
    }
    static int Number(const char* variable, int missing) {
        const char* text = std::getenv(variable);
        return text ? std::atoi(text) : missing;
    }
};

}  // namespace Quillory
