/*
 * Runs one script of 5000 random pattern cases in two interpreters, the game's and a plain one,
 * and expects the same text from both. The plain interpreter is the reference, so no expected
 * results are written down here. The script logs arguments with results or failures, and the test
 * compares the two logs line by line.
 */
#include <lua.hpp>

#include "core/lua/ScriptTest.h"
#include "core/strings/StringFunctions.h"

namespace Quillory {

using ScriptPatternsTest = ScriptTest;

/// Calls the pattern functions with random texts and patterns. Returns one line for each call, with the arguments and
/// the results.
constexpr const char* kRandomCalls = R"lua(
    -- Returns a random number from 1 to `count`. The sequence is always the same.
    local seed = 1
    local function draw(count) seed = seed * 16807 % 2147483647 return seed % count + 1 end
    -- Joins up to `most` random pieces.
    local function join(pieces, most)
        local text = ""
        for _ = 2, draw(most + 1) do text = text .. pieces[draw(#pieces)] end
        return text
    end
    local letters = {"a", "a", "b", "B", "1", " ", "(", ")", "]", "-", "%", "\0", "\200", "\n"}
    local items = {"a", "b", ".", ".", "%a", "%D", "%s", "%p", "%W", "%x", "%z", "%c", "%g", "%u", "%l", "%(", "%",
                   "*", "+", "-", "?", "(", ")", "()", "(.)", "(%w+)", "^", "$", "[", "]", "[a-c]", "[^%s1]",
                   "[]-]", "%b()", "%f[%w]", "%1", "%2"}
    local replacements = {"", "<%0>", "%1", "%2%%", {a = 1, b = false}, function(a, b) return b end}
    local lines = {}
    -- Takes the arguments of a call as a text, and what `pcall` has returned.
    local function note(case, fine, ...)
        for i = 1, fine and select("#", ...) or 0 do case = case .. "|" .. tostring((select(i, ...))) end
        lines[#lines + 1] = case .. (fine and "" or " fails")
    end
    for _ = 1, 5000 do
        local text, pattern, start = join(letters, 8), join(items, 4), draw(9) - 4
        -- If the start is further behind the text, the result depends on the interpreter's version.
        start = math.min(start, #text + 1)
        local case = ("%q %q %d"):format(text, pattern, start):gsub("\n", "n")
        note(case, pcall(string.find, text, pattern, start, draw(9) == 1))
        note(case, pcall(string.match, text, pattern, start))
        note(case, pcall(string.gsub, text, pattern, replacements[draw(6)], start > 0 and start or nil))
        note(case, pcall(function() for a, b in text:gmatch(pattern) do note(case, true, a, b) end end))
    end
    return table.concat(lines, "\n"))lua";

/// Returns the result of a script in an interpreter without the game's functions.
static std::string RunInPlainInterpreter(const char* script) {
    lua_State* bare = luaL_newstate();
    // Only the standard libraries are opened, so `string` keeps the interpreter's own functions
    // here.
    luaL_openlibs(bare);
    EXPECT_EQ(luaL_dostring(bare, script), 0) << lua_tostring(bare, -1);
    // Copy before `lua_close`, which frees the string. The length is needed because matches can
    // contain zero bytes, where a C string would end.
    const std::string result(lua_tostring(bare, -1), lua_objlen(bare, -1));
    lua_close(bare);
    return result;
}

// The game replaces the interpreter's pattern functions.
TEST_F(ScriptPatternsTest, ReturnsSameResultsAsInterpreter) {
    // Both runs draw the same cases: the seed starts at 1, and its products stay below 2^46, which
    // doubles hold exactly. The first draw is 16807 % 9 + 1 = 5, so the first text has 4 pieces.
    const std::string ours = Eval(kRandomCalls), expected = RunInPlainInterpreter(kRandomCalls);
    const auto ourLines = SplitFields(ours, '\n'), expectedLines = SplitFields(expected, '\n');
    // Stop at the first difference, because the following lines may all differ.
    for (size_t i = 0; i < std::min(ourLines.size(), expectedLines.size()); ++i) {
        ASSERT_EQ(ourLines[i], expectedLines[i]);
    }
    // The loop ends with the shorter list, so this check is what notices missing or extra lines at
    // the end.
    EXPECT_EQ(ourLines.size(), expectedLines.size());
}

}  // namespace Quillory
