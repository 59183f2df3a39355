#include "core/lua/LuaFunctions.h"
#include "core/lua/ScriptSettings.h"
#include "core/lua/ScriptTest.h"
#include "core/managers/SimpleMgrContainer.h"
#include "engine/scene/FrameLoop.h"
#include "engine/time/Time.h"

namespace Quillory {

using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::IsEmpty;
using ::testing::SizeIs;

using LuaManagerTest = ScriptTest;

TEST_F(LuaManagerTest, CallsTheScriptsEveryFrameAndAtTheEnd) {
    Start("log = '' "
          "function Update(...) log = log .. string.format('U%.2f,%.2f ', ...) end "
          "function LateUpdate(...) log = log .. 'L' .. select('#', ...) .. ' ' end "
          "function OnApplicationQuit() quits = (quits or 0) + 1 end");
    Time::SetTimeScale(0.5f);
    RunFrames(2, 0.1f);
    EXPECT_EQ(Eval("return log"), "U0.05,0.10 L0 U0.05,0.10 L0 ");
    FrameLoop::Quit();
    FrameLoop::Quit();
    EXPECT_EQ(Eval("return quits"), "1");
}

TEST_F(LuaManagerTest, LooksTheFrameFunctionsUpBeforeTheEntryScript) {
    Start();
    files["TLua/Logic/LuaMain"] = "function Update() error('never called') end";
    lua->DoFile("Logic/LuaMain");
    RunFrames(1);
}

TEST_F(LuaManagerTest, ErrorEndsOneFramesCallOnly) {
    Start("calls = 0 function Update() calls = calls + 1 if calls == 1 then error('first') end end");
    RunFrames(3);
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("Script/Init:1: first\nstack traceback:")));
    EXPECT_EQ(Eval("return calls"), "3");
}

TEST_F(LuaManagerTest, CallsByDottedName) {
    Start("Stage = {Sub = {Sum = function(a, b) return a + b, 'more' end}, Nothing = function() end} "
          "Child = setmetatable({}, {__index = Stage.Sub}) "
          "setmetatable(_G, {__index = function(_, name) error('no global ' .. name) end})");
    const ScriptValues results = lua->CallLuaFunction("Stage.Sub.Sum", {1, 2.5});
    ASSERT_THAT(results, SizeIs(2));
    EXPECT_EQ(results[0].To<double>(), 3.5);
    EXPECT_EQ(results[1].To<std::string>(), "more");
    EXPECT_EQ(lua->InvokeLuaFunction<int>("Child.Sum", 1, 2), 3) << "inherited";
    EXPECT_THAT(lua->CallLuaFunction("Stage.Nothing"), IsEmpty());
    EXPECT_EQ(lua->InvokeLuaFunction<int>("Stage.Nothing"), 0);

    EXPECT_THAT(TakeWarnings(), IsEmpty());
    for (const char* missing : {"Stage.Other", "Other.Sum", "Stage.Sub.Sum.x", "Stage", "", ".", "Other"}) {
        EXPECT_THAT(lua->CallLuaFunction(missing, {1}), IsEmpty()) << missing;
    }
    EXPECT_THAT(TakeWarnings(), SizeIs(7));
}

TEST_F(LuaManagerTest, ResultOfAnotherKindIsAnError) {
    Start("function Text() return 'abc' end function Two() return true, 7 end");
    EXPECT_THROW(lua->InvokeLuaFunction<int>("Text"), Error);
    EXPECT_TRUE(lua->InvokeLuaFunction<bool>("Text")) << "as in a condition";
    EXPECT_EQ((lua->InvokeLuaFunction<std::tuple<bool, int, std::string>>("Two")), std::tuple(true, 7, ""));
}

TEST_F(LuaManagerTest, EndsWhileAScriptRuns) {
    Start("function Quit(stop) stop() stop() return 'still here' end");
    const ScriptFunction quit = lua->GetLuaFunc("Quit");
    EXPECT_EQ(quit.Call<std::string>(Delegate<void()>([this] { lua->Terminate(); })), "still here");
    EXPECT_FALSE(quit);
    EXPECT_EQ(quit.Call<std::string>(nullptr), "");
    EXPECT_THAT(lua->CallLuaFunction("Quit"), IsEmpty());
    lua->DoFile("Script/Init");
    RunFrames(1);
    FrameLoop::Quit();
}

TEST_F(LuaManagerTest, HandlesOfAnOldStateDoNotReachTheNext) {
    Start("function F() return 1 end");
    const ScriptFunction old = lua->GetLuaFunc("F");
    const ScriptValue value = lua->CallLuaFunction("F")[0];
    lua->Terminate();
    Start("function F() return 2 end");
    EXPECT_EQ(old.Call<int>(), 0);
    EXPECT_EQ(value.To<int>(), 1);
    EXPECT_EQ(lua->GetLuaFunc("F").Call<int>(old), 2);
}

TEST_F(LuaManagerTest, ScriptsLoadOtherScripts) {
    files["TLua/Logic/Shop"] = "loads = (loads or 0) + 1 return {price = 5}";
    files["TLua/Broken"] = "return ]";
    EXPECT_EQ(Eval("return require('Logic.Shop').price, require('Logic.Shop').price, loads"), "5 5 1");
    EXPECT_EQ(Eval("return dofile('Logic/Shop').price, loads"), "5 2");
    EXPECT_THAT(Eval("return require('Missing')"), HasSubstr("module 'Missing' not found"));
    EXPECT_THAT(Eval("return require('Broken')"), HasSubstr("unexpected symbol near ']'"));
    EXPECT_EQ(Eval("return loadfile('Missing')"), "nil no script Missing");
    EXPECT_THROW(lua->DoFile("Missing"), Error);
}

TEST_F(LuaManagerTest, PrintsToTheLog) {
    TakeLog();
    Eval("print('a', 1, nil, {} ~= nil)");
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("<Lua></color>a\t1\tnil\ttrue")));
}

TEST_F(LuaManagerTest, RoutinesWaitForFramesTimeAndTests) {
    Start("trace = {} "
          "routine = StartCoroutine(function(name) "
          "  trace[#trace + 1] = name coroutine.yield() trace[#trace + 1] = 'frame' "
          "  WaitForSeconds(0.25) trace[#trace + 1] = 'time' "
          "  WaitUntil(function() return ready end) trace[#trace + 1] = 'test' "
          "  WaitForEndOfFrame() error('last') end, 'begin')");
    const auto trace = [this] { return Eval("return table.concat(trace, ' ')"); };
    EXPECT_EQ(trace(), "begin");
    RunFrames(1, 0.1f);
    EXPECT_EQ(trace(), "begin frame");
    RunFrames(2, 0.1f);
    EXPECT_EQ(trace(), "begin frame");
    RunFrames(2, 0.1f);
    EXPECT_EQ(trace(), "begin frame time");
    Eval("ready = true");
    RunFrames(2);
    EXPECT_EQ(trace(), "begin frame time test");
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("Script/Init:1: last\nstack traceback:")));

    Eval("routine = StartCoroutine(function() coroutine.yield() error('stopped') end) StopCoroutine(routine)");
    RunFrames(2);
}

class HostileScriptTest : public ScriptTest {};

TEST_F(HostileScriptTest, ErrorsNameTheCause) {
    Runtime::State<ScriptSettings>().largestMemory = 16 << 20;
    Start();
    const std::pair<const char*, const char*> cases[] = {
        {"local function f() return 1 + f() end return f()", "stack overflow"},
        {"local function f() return (string.gsub('a', 'a', f)) end return f()", "stack overflow"},
        {"local function f() return coroutine.wrap(f)() end return f()", "stack overflow"},
        {"local function f() return Util.GetNativeFuncBool(f)() end return f()", ""},
        {"local t = setmetatable({}, {__index = function(t, k) return t[k] .. '' end}) return t.x", "stack overflow"},
        {"local t = {} while true do t[#t + 1] = ('x'):rep(1e5) .. #t end", "not enough memory"},
        {"error({})", "an error without text: table"},
        {"error(setmetatable({}, {__tostring = function() return 'own text' end}))", "own text"},
        {"error()", "an error without text: nil"},
        {"return loadstring('\\27LJ\\2\\2')", "nil attempt to load chunk with wrong mode"},
        {"return io, ffi, jit, newproxy, string.dump, os.execute, debug.sethook, package.loadlib",
         "nil nil nil nil nil nil nil nil"},
        {"return pcall(require, 'ffi')", "false "},
        {"return getmetatable(SceneObject.Create('a')), getmetatable(SceneObject)", "false false"},
        {"local co co = coroutine.create(function() return coroutine.resume(co) end) return coroutine.resume(co)",
         "true false cannot resume a coroutine that runs or has ended"},
        {"return 'alive'", "alive"}};
    for (const auto& [code, message] : cases) EXPECT_THAT(Eval(code), HasSubstr(message)) << code;
    EXPECT_THAT(TakeErrors(), SizeIs(1)) << "of the callback that called itself";
}

TEST_F(HostileScriptTest, EndlessLoopIsEnded) {
    Runtime::State<ScriptSettings>().longestCall = 0.1f;
    Start();
    EXPECT_EQ(Eval("while true do end"), "Eval:1: the script ran for too long");
    EXPECT_EQ(Eval("while true do pcall(function() while true do IsNull() end end) end"),
              "Eval:1: the script ran for too long");
    EXPECT_EQ(Eval("return 'alive'"), "alive");
}

TEST_F(HostileScriptTest, ErrorInACoroutineKeepsItsTrace) {
    Start("function Inner() error('deep') end function Outer() coroutine.wrap(function() Inner() end)() end");
    try {
        lua->CallFunction("Outer");
        FAIL();
    } catch (const Error& error) {
        EXPECT_THAT(error.what(), HasSubstr("in function 'Inner'"));
    }
}

TEST(LuaFunctions, KeepAListOfFolders) {
    Util::AddLuaPath("/a");
    Util::AddLuaPath("/a/");
    Util::AddLuaPath("/b/");
    EXPECT_EQ(Util::SearchLuaPath("x"), "/b/x");
    Util::RemoveLuaPath("/b");
    EXPECT_EQ(Util::SearchLuaPath("x"), "/b/x");
    Util::RemoveLuaPath("/b/");
    EXPECT_EQ(Util::SearchLuaPath("x"), "/a/x");
    Util::RemoveLuaPath("/a/");
    EXPECT_EQ(Util::SearchLuaPath("x"), "x");
    Runtime::Reset();
}

TEST_F(LuaManagerTest, IsFoundByTheFunctionsOfScripts) {
    EXPECT_THAT(Util::CallMethod("Window", "Show", {}), IsEmpty());
    InitManagers<LuaManager>();
    Eval("Window = {Show = function(a) return a * 2 end}");
    EXPECT_EQ(Util::CallMethod("Window(Clone)", "Show", {4})[0].To<int>(), 8);
    EXPECT_EQ(Eval("return Util.CallMethod('Window', 'Show', {5})[1]"), "10");
    EXPECT_EQ(Eval("local got Util.WrapLuaFunction(function(pack) got = pack end, 7)() return got"), "7");
}

}  // namespace Quillory
