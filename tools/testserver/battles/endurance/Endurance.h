#pragma once

#include <cstdlib>

#include "core/strings/TextParts.h"
#include "testserver/testing/SampleBattleTest.h"

namespace Quillory {

/// Base of tests that go through every battle of the sample. They are short unless `tools/endure` has set ENDURANCE.
class EnduranceTest : public SampleBattleTest {
protected:
    /// How many times longer than in the test run.
    static int Scale() { return Number("ENDURANCE", 1); }
    /// The first of the random sequences.
    static int FirstSeed() { return Number("ENDURANCE_SEED", 0); }

    /// The names in the lobby; starts the game.
    std::vector<std::string> Battles(bool onlyServed) {
        StartGame();
        return SplitText(Eval(Format("local names = {{}} for _, battle in ipairs(Battles.list) do "
                                     "if battle.needsServer or not {0} then table.insert(names, battle.name) end end "
                                     "return table.concat(names, ' ')",
                                     onlyServed ? "true" : "false")),
                         " ");
    }

    /// Its player is there; an opening or a choice may still be ahead.
    [[nodiscard]] bool Join(const std::string& name) {
        AskForBattle(name);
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
