/*
 * Tests the script layer through `LuaManager`, from calls by name, modules and coroutines to the
 * limits that stop runaway scripts. Tests pass the text of "Script/Init" to `Start` or put other
 * scripts in `files`, then run frames or evaluate a snippet with `Eval`. `Eval` returns the
 * results as text separated by spaces, or the message if the snippet fails. Errors in frame
 * functions and coroutines are logged instead, and tests fetch them with `TakeErrors`.
 */
#include "core/lua/LuaFunctions.h"
#include "core/lua/ScriptTest.h"
#include "core/lua/binding/ScriptSettings.h"
#include "core/managers/SimpleMgrContainer.h"
#include "engine/files/Folders.h"
#include "engine/scene/FrameLoop.h"
#include "engine/time/Time.h"

namespace Quillory {

using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::IsEmpty;
using ::testing::SizeIs;

using LuaManagerTest = ScriptTest;

TEST_F(LuaManagerTest, CallsScriptsEveryFrameAndOnQuit) {
    // `Update` receives the scaled and the unscaled length of the frame, `LateUpdate` nothing.
    Start(
        "log = '' "
        "function Update(...) log = log .. string.format('U%.2f,%.2f ', ...) end "
        "function LateUpdate(...) log = log .. 'L' .. select('#', ...) .. ' ' end "
        "function OnApplicationQuit() quits = (quits or 0) + 1 end");
    Time::SetTimeScale(0.5f);
    // At half speed, a frame of 0.1 seconds has a scaled length of 0.05, which gives "U0.05,0.10".
    // `select('#', ...)` counts the arguments, so "L0" means that there were none.
    RunFrames(2, 0.1f);
    EXPECT_EQ(Eval("return log"), "U0.05,0.10 L0 U0.05,0.10 L0 ");
    FrameLoop::Quit();
    // The second quit must not count, because `NotifyQuit` empties its reference before the first
    // call.
    FrameLoop::Quit();
    EXPECT_EQ(Eval("return quits"), "1");
}

TEST_F(LuaManagerTest, IgnoresFrameFunctionsOfLaterScripts) {
    Start();
    files["TLua/Logic/LuaMain"] = "function Update() error('never called') end";
    // `Run` has already looked up "Update" at this point, so the new global function isn't the one
    // that frames call.
    lua->DoFile("Logic/LuaMain");
    RunFrames(1);
}

TEST_F(LuaManagerTest, ContinuesInNextFrameAfterError) {
    Start("calls = 0 function Update() calls = calls + 1 if calls == 1 then error('first') end end");
    // The error in the first frame is logged, and the function stays registered. The two other
    // frames therefore raise `calls` to 3.
    RunFrames(3);
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("Script/Init:1: first\nstack traceback:")));
    EXPECT_EQ(Eval("return calls"), "3");
}

// `Child` inherits from `Stage.Sub`. Reading a global variable that doesn't exist is an error.
constexpr const char* kStage =
    "Stage = {Sub = {Sum = function(a, b) return a + b, 'more' end}, Nothing = function() end} "
    "Child = setmetatable({}, {__index = Stage.Sub}) "
    "setmetatable(_G, {__index = function(_, name) error('no global ' .. name) end})";

TEST_F(LuaManagerTest, CallsFunctionByDottedName) {
    Start(kStage);
    const ScriptValues results = lua->CallLuaFunction("Stage.Sub.Sum", {1, 2.5});
    ASSERT_THAT(results, SizeIs(2));
    EXPECT_EQ(results[0].To<double>(), 3.5);
    EXPECT_EQ(results[1].To<std::string>(), "more");
    EXPECT_EQ(lua->InvokeLuaFunction<int>("Child.Sum", 1, 2), 3) << "should find inherited functions";
    EXPECT_THAT(TakeWarnings(), IsEmpty());
}

TEST_F(LuaManagerTest, ReturnsDefaultValueIfFunctionHasNoResult) {
    Start(kStage);
    EXPECT_THAT(lua->CallLuaFunction("Stage.Nothing"), IsEmpty());
    EXPECT_EQ(lua->InvokeLuaFunction<int>("Stage.Nothing"), 0);
    EXPECT_THAT(TakeWarnings(), IsEmpty());
}

TEST_F(LuaManagerTest, WarnsAboutMissingFunctions) {
    Start(kStage);
    // The names cover a missing member, a missing table, a member of a function, a table instead
    // of a function, and empty names. For "Other", the `__index` of the global table raises an
    // error, but the caller must still get just a warning and an empty result.
    for (const char* missing : {"Stage.Other", "Other.Sum", "Stage.Sub.Sum.x", "Stage", "", ".", "Other"}) {
        EXPECT_THAT(lua->CallLuaFunction(missing, {1}), IsEmpty()) << missing;
        EXPECT_THAT(TakeWarnings(), SizeIs(1)) << missing;
    }
}

TEST_F(LuaManagerTest, ThrowsForResultOfWrongType) {
    Start("function Text() return 'abc' end function Two() return true, 7 end");
    // "abc" is not a number, so asking for an `int` throws. As a `bool` it is true, like every Lua
    // value except nil and false.
    EXPECT_THROW(lua->InvokeLuaFunction<int>("Text"), Error);
    EXPECT_TRUE(lua->InvokeLuaFunction<bool>("Text")) << "should convert it like a condition";
    // The function returns two values for three tuple elements, so the last one gets its default,
    // an empty string.
    EXPECT_EQ((lua->InvokeLuaFunction<std::tuple<bool, int, std::string>>("Two")), std::tuple(true, 7, ""));
}

TEST_F(LuaManagerTest, CanTerminateWhileScriptRuns) {
    Start("function Quit(stop) stop() stop() return 'still here' end");
    const ScriptFunction quit = lua->GetLuaFunc("Quit");
    // The script ends its own state, twice, and must still run to its end and deliver its result.
    // Only afterwards is `quit` empty.
    EXPECT_EQ(quit.Call<std::string>(Delegate<void()>([this] { lua->Terminate(); })), "still here");
    EXPECT_FALSE(quit);
    // Passing `nullptr` does no harm, because the function no longer runs and so can't try to call
    // it.
    EXPECT_EQ(quit.Call<std::string>(nullptr), "");
    EXPECT_THAT(lua->CallLuaFunction("Quit"), IsEmpty());
    // Without a state, `DoFile` returns before it looks for the file. The frame and the quit then
    // call empty functions.
    lua->DoFile("Script/Init");
    RunFrames(1);
    FrameLoop::Quit();
}

TEST_F(LuaManagerTest, ReferencesToOldStateDoNotAffectNewOne) {
    Start("function F() return 1 end");
    const ScriptFunction old = lua->GetLuaFunc("F");
    // The number is still readable after its state is gone, unlike the function, which then
    // returns the default 0.
    const ScriptValue value = lua->CallLuaFunction("F")[0];
    lua->Terminate();
    Start("function F() return 2 end");
    EXPECT_EQ(old.Call<int>(), 0);
    EXPECT_EQ(value.To<int>(), 1);
    // Passes a function of the ended state as an argument to the new one. This must neither fail
    // nor change the result.
    EXPECT_EQ(lua->GetLuaFunc("F").Call<int>(old), 2);
}

TEST_F(LuaManagerTest, RequireRunsScriptOnceAndDofileEachTime) {
    // `loads` counts the runs.
    files["TLua/Logic/Shop"] = "loads = (loads or 0) + 1 return {price = 5}";
    // `require` keeps the result under the module's name, so the second call returns the same
    // table and `loads` stays 1. The dot in the name stands for the slash in the path.
    EXPECT_EQ(Eval("return require('Logic.Shop').price, require('Logic.Shop').price, loads"), "5 5 1");
    // `dofile` keeps nothing and runs the script again in the same state, so `loads` goes from 1
    // to 2.
    EXPECT_EQ(Eval("return dofile('Logic/Shop').price, loads"), "5 2");
}

TEST_F(LuaManagerTest, LoadingMissingOrInvalidScriptIsError) {
    files["TLua/Broken"] = "return ]";
    files["TLua/Loop"] = "require 'Loop'";
    EXPECT_THAT(Eval("return require('Missing')"), HasSubstr("module 'Missing' not found"));
    EXPECT_THAT(Eval("return require('Broken')"), HasSubstr("unexpected symbol near ']'"));
    // The script requires itself before its first run has finished, which would otherwise go on
    // without end.
    EXPECT_THAT(Eval("require 'Loop'"), HasSubstr("loop or previous error"));
    EXPECT_THROW(lua->DoFile("Missing"), Error);
    EXPECT_EQ(Eval("return loadfile('Missing')"), "nil no script Missing") << "should return the error";
}

TEST_F(LuaManagerTest, ModuleCreatesGlobalTable) {
    // `Count` becomes a member of the table `Logic.Mail`, not a global variable.
    files["TLua/Logic/Mail"] = "module(..., package.seeall) function Count() return tostring(3) end";
    // `require` passes the module name as `...`, so `module` creates `Logic.Mail`. Without
    // `package.seeall`, the function could not find the global `tostring`.
    EXPECT_EQ(Eval("return require('Logic.Mail').Count(), Logic.Mail.Count(), Count"), "3 3 nil");
}

TEST_F(LuaManagerTest, PrintsToLog) {
    // Discards what was logged before, so that the list below holds only the printed line.
    TakeLog();
    Eval("print('a', 1, nil, {} ~= nil)");
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("<Lua></color>a\t1\tnil\ttrue")));
}

TEST_F(LuaManagerTest, CoroutinesWaitForFramesTimeAndConditions) {
    // The coroutine adds a word to `trace` after each wait. At the end, it raises an error.
    Start(
        "trace = {} "
        "routine = StartCoroutine(function(name) "
        "  trace[#trace + 1] = name coroutine.yield() trace[#trace + 1] = 'frame' "
        "  WaitForSeconds(0.25) trace[#trace + 1] = 'time' "
        "  WaitUntil(function() return ready end) trace[#trace + 1] = 'test' "
        "  WaitForEndOfFrame() error('last') end, 'begin')");
    const auto trace = [this] { return Eval("return table.concat(trace, ' ')"); };
    // `StartCoroutine` runs the function at once up to its first wait, and passes "begin" on as
    // `name`.
    EXPECT_EQ(trace(), "begin");
    RunFrames(1, 0.1f);
    EXPECT_EQ(trace(), "begin frame");
    // `WaitForSeconds(0.25)` needs more than two frames of 0.1 seconds.
    RunFrames(2, 0.1f);
    EXPECT_EQ(trace(), "begin frame");
    // After the two frames above, 0.2 of the 0.25 seconds have passed. The next frame brings the
    // sum to 0.3, and the second one leaves a margin.
    RunFrames(2, 0.1f);
    EXPECT_EQ(trace(), "begin frame time");
    Eval("ready = true");
    RunFrames(2);
    EXPECT_EQ(trace(), "begin frame time test");
    // An error in a coroutine has no caller to go to, so it ends up in the log.
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("Script/Init:1: last\nstack traceback:")));
}

TEST_F(LuaManagerTest, StoppedCoroutineDoesNotContinue) {
    // If it continued, its error would let the test fail.
    EXPECT_EQ(
        Eval("routine = StartCoroutine(function() coroutine.yield() error('stopped') end) StopCoroutine(routine)"), "");
    RunFrames(2);
}

class HostileScriptTest : public ScriptTest {
protected:
    /// Starts the scripts, and lets each call run for only 0.1 seconds.
    void StartWithShortTimeLimit() {
        // Set before `Start`, because `LuaManager::Init` creates the state from these settings.
        Runtime::State<ScriptSettings>().maxCallSeconds = 0.1f;
        Start();
    }

    /// Checks a part of each script's result or error. Afterwards, scripts must still work.
    void ExpectParts(std::initializer_list<std::pair<const char*, const char*>> cases) {
        // `Eval` gives errors as text too, so one check serves both outcomes. An empty part
        // matches any text.
        for (const auto& [code, part] : cases) EXPECT_THAT(Eval(code), HasSubstr(part)) << code;
        EXPECT_EQ(Eval("return 'alive'"), "alive");
    }
};

// The recursion goes through plain calls, a `gsub` callback, nested coroutines, metamethods and
// `os.time`. Parentheses and operators such as `1 +` around a call matter: without them it could
// be a tail call, which reuses its stack frame and would loop instead of overflowing.
TEST_F(HostileScriptTest, EndlessRecursionIsError) {
    ExpectParts(
        {{"local function f() return 1 + f() end return f()", "stack overflow"},
         {"local function f() return (string.gsub('a', 'a', f)) end return f()", "stack overflow"},
         {"local function f() return coroutine.wrap(f)() end return f()", "stack overflow"},
         {"local t = setmetatable({}, {__index = function(t, k) return t[k] .. '' end}) return t.x", "stack overflow"},
         {"local t = setmetatable({}, {__tostring = function(t) return (('%s'):format(t)) end}) tostring(t)",
          "stack overflow"},
         {"os.time(setmetatable({}, {__index = function(t) return (os.time(t)) end}))", "stack overflow"}});
}

TEST_F(HostileScriptTest, EndlessRecursionThroughCallbackIsLogged) {
    // The overflow is logged inside a callback instead of reaching the script, so the result is
    // left open. Only one error may be logged, however many callbacks were nested.
    ExpectParts({{"local function f() return Util.GetNativeFuncBool(f)() end return f()", ""}});
    EXPECT_THAT(TakeErrors(), SizeIs(1));
}

TEST_F(HostileScriptTest, DeepRecursionThroughLibraryFunctionsIsError) {
    // The first script nests 5000 `sort` comparisons, then starts over in a new coroutine. The
    // second feeds `load` 90 open functions and, when asked for more text, starts another `load`
    // inside the first. Each level is harmless alone, so the limit must hold for their sum.
    ExpectParts({{"local function h(n) if n > 0 then table.sort({1, 2}, function() h(n - 1) return false end) "
                  "else coroutine.wrap(h)(5000) end end h(5000)",
                  "stack overflow"},
                 {"local function f() local first = ('function f() '):rep(90) return assert(load(function() "
                  "local text = first first = nil return text or f() end)) end f()",
                  "stack overflow"}});
}

TEST_F(HostileScriptTest, LimitsMemory) {
    // 16 << 20 is 16 MiB. The first script passes that after fewer than 200 texts of 100,000
    // characters. The second fills its table beforehand, so the memory runs out on the texts of a
    // native function rather than on a growing table. The third asks for 2^32 results at once.
    Runtime::State<ScriptSettings>().maxMemory = 16 << 20;
    ExpectParts({{"local t = {} while true do t[#t + 1] = ('x'):rep(1e5) .. #t end", "not enough memory"},
                 {"local t, text = {}, ('x'):rep(1e6) for i = 1, 99 do t[i] = i end "
                  "for i = 1, 99 do t[i] = Util.Encode(i .. text) end",
                  "not enough memory"},
                 {"return unpack({}, -2 ^ 31, 2 ^ 31 - 1)", "too many results"}});
}

TEST_F(HostileScriptTest, ReportsErrorsThatAreNotTexts) {
    ExpectParts({{"error({})", "an error without text: table"},
                 {"error(setmetatable({}, {__tostring = function() return 'own text' end}))", "own text"},
                 {"error()", "an error without text: nil"}});
}

TEST_F(HostileScriptTest, RejectsBytecode) {
    // Mode 'b' asks `load` for bytecode explicitly and is refused as well. Both functions return
    // nil and a message instead of raising an error.
    ExpectParts({{"return loadstring('\\27LJ\\2\\2')", "nil attempt to load chunk with wrong mode"},
                 {"return load('\\27LJ\\2\\2', 'x', 'b')", "nil attempt to load chunk with wrong mode"}});
}

// `module` would reuse a loaded table named "ffi" as the environment, so `C` must be nil there.
// The last case returns false because a `__metatable` field hides the real metatable, which
// scripts could otherwise change.
TEST_F(HostileScriptTest, HidesFunctionsThatCouldLeaveInterpreter) {
    // Scripts must not reach the module "ffi", which can call any native function. The interpreter itself would load it
    // for the first 64-bit literal (1LL). `debug.getinfo` must not return functions (`func`): one of them is the
    // interpreter's own `load`, which accepts bytecode.
    ExpectParts(
        {{"return io, ffi, jit, newproxy, string.dump, os.execute, debug.sethook, package.loadlib",
          "nil nil nil nil nil nil nil nil"},
         {"local _ = 1LL return require 'ffi'", "module 'ffi' not found"},
         {"local _ = 1LL module('ffi') return C", "nil"},
         {"return require 'string.buffer'", "module 'string.buffer' not found"},
         {"return Util.GetFullPath(1LL)", "no overload accepts"},
         {"local raw load(function() raw = debug.getinfo(2, 'f').func or debug.getinfo(2).func end) return raw", "nil"},
         {"return debug.getinfo(1, '>f').func, debug.getinfo(1, 'l').currentline", "nil 1"},
         {"return getmetatable(SceneObject.Create('a')), getmetatable(SceneObject)", "false false"}});
}

TEST_F(HostileScriptTest, CannotResumeRunningOrEndedCoroutine) {
    // In the first case the outer `resume` succeeds, hence "true", and the inner one returns false
    // and the message.
    ExpectParts(
        {{"local co co = coroutine.create(function() return coroutine.resume(co) end) return coroutine.resume(co)",
          "true false cannot resume a coroutine that is running or has ended"},
         {"local co = coroutine.create(function() end) coroutine.resume(co) return coroutine.resume(co, 4, 5)",
          "false cannot resume a coroutine that is running or has ended"}});
}

TEST_F(HostileScriptTest, LongChainsDoNotOverflowNativeStack) {
    // Native functions that keep each other alive. Releasing the last one releases them all. Collected objects are only
    // released when a script calls the game, here with `IsNull`.
    EXPECT_EQ(Eval("local last for i = 1, 30000 do last = CSInLuaFunction.New(Util.WrapLuaFunction(print, last)) end "
                   "collectgarbage() IsNull() last = nil collectgarbage() return IsNull()"),
              "true");

    // Scene objects, each the parent of the one before. The engine rejects a parent with an error once there are too
    // many levels. Then `parent` stays nil.
    constexpr const char* kMaxLevels = "500";
    // `levels` includes the rejected attempt. The bound of 600 ends the loop if no parent is ever
    // rejected.
    EXPECT_EQ(Eval(R"lua(
                  local last, levels = SceneObject.Create('a').transform, 0
                  repeat
                      local above = SceneObject.Create('a').transform
                      last:SetParent(above)
                      local isRejected = not last.parent
                      last, levels = above, levels + 1
                  until isRejected or levels > 600
                  return levels)lua"),
              kMaxLevels);
    EXPECT_EQ(TakeErrors().size(), 1u) << "should log that the last parent was rejected";
}

TEST_F(HostileScriptTest, StopsEndlessLoops) {
    StartWithShortTimeLimit();
    EXPECT_EQ(Eval("while true do end"), "Eval:1: the script ran for too long");
    // If `pcall` caught the error, the outer loop would simply start the next round, and the
    // script would run forever.
    EXPECT_EQ(Eval("while true do pcall(function() while true do IsNull() end end) end"),
              "Eval:1: the script ran for too long")
        << "`pcall` should not catch the error";
    EXPECT_EQ(Eval("return 'alive'"), "alive");
}

TEST_F(HostileScriptTest, StopsEndlessWorkInNativeFunctionsAndErrorHandlers) {
    StartWithShortTimeLimit();
    // A single library call does all the work in the last three cases, so checking the time only
    // between script instructions would not stop them. For '%b()', each of the 1e6 brackets is
    // followed by a scan to the end of the text, about 5e11 steps in total.
    const std::pair<const char*, const char*> cases[] = {
        {"in native functions", "local text = ('x'):rep(1e6) while true do Util.md5(text) end"},
        {"in an error handler", "local function f() while true do end end xpcall(f, f)"},
        {"in nested error handlers", "local function h() xpcall(error, h) xpcall(error, h) end while true do h() end"},
        {"with 2^50 ways to match", "('a'):rep(50):find(('a-'):rep(50) .. 'b')"},
        {"with 2^50 ways to replace", "('a'):rep(50):gsub(('a*'):rep(50) .. 'b', '')"},
        {"reading to the end of the text from each bracket", "('('):rep(1e6):match('%b()')"}};
    for (const auto& [where, code] : cases) {
        EXPECT_THAT(Eval(code), HasSubstr("the script ran for too long")) << where;
    }
    EXPECT_EQ(Eval("return 'alive'"), "alive");
}

// `Inner` runs on the coroutine's own stack, so a trace of the calling stack alone would not
// contain its name.
TEST_F(HostileScriptTest, ErrorInCoroutineHasStackTrace) {
    Start("function Inner() error('deep') end function Outer() coroutine.wrap(function() Inner() end)() end");
    try {
        lua->CallFunction("Outer");
        FAIL();
    } catch (const Error& error) {
        EXPECT_THAT(error.what(), HasSubstr("in function 'Inner'"));
    }
}

TEST(LuaFunctions, SearchFoldersForScripts) {
    // `SearchLuaPath` throws for paths outside the game's folders, so the folders below must lie
    // in "/d".
    Folders::SetApplicationData("/d");
    Util::AddLuaPath("/d/a");
    Util::AddLuaPath("/d/a/");  // The same folder: `AddLuaPath` has added the slash.
    Util::AddLuaPath("/d/b/");
    EXPECT_EQ(Util::SearchLuaPath("x"), "/d/b/x") << "should use the last folder if none contains the script";
    Util::RemoveLuaPath("/d/b");
    EXPECT_EQ(Util::SearchLuaPath("x"), "/d/b/x") << "should only remove a folder with its slash";
    Util::RemoveLuaPath("/d/b/");
    EXPECT_EQ(Util::SearchLuaPath("x"), "/d/a/x");
    Util::RemoveLuaPath("/d/a/");
    EXPECT_EQ(Util::SearchLuaPath("x"), "x");
    // The folder list lives in the `Runtime` state, and this test has no fixture that could clear
    // it.
    Runtime::Reset();
}

TEST_F(LuaManagerTest, UtilCallsRegisteredManager) {
    // No manager is registered yet, so the result is empty.
    EXPECT_THAT(Util::CallMethod("Window", "Show", {}), IsEmpty());
    InitManagers<LuaManager>();
    Eval("Window = {Show = function(a) return a * 2 end}");
    // "(Clone)" is removed from the name, so this calls `Window.Show` with 4 and gets 8.
    EXPECT_EQ(Util::CallMethod("Window(Clone)", "Show", {4})[0].To<int>(), 8);
    // Scripts receive the results as a list, so they need `[1]` to get the 10.
    EXPECT_EQ(Eval("return Util.CallMethod('Window', 'Show', {5})[1]"), "10");
    EXPECT_EQ(Eval("local got Util.WrapLuaFunction(function(pack) got = pack end, 7)() return got"), "7");
}

}  // namespace Quillory
