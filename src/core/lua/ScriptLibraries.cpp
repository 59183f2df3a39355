#include <lua.hpp>

#include <cstdio>

#include "core/lua/ScriptFiles.h"
#include "core/lua/ScriptPatterns.h"
#include "core/lua/binding/NativeScope.h"
#include "core/lua/binding/ScriptModule.h"
#include "engine/base/Console.h"
#include "engine/base/Debug.h"

namespace Quillory {

namespace {

/// Removes every library function that is not listed here, so that scripts can't use it. Replaces `require`, because
/// the interpreter's own version would let scripts load "ffi" and other native modules.
constexpr char kRestrict[] = R"lua(
local print_line, load_script, resume, wrap, limit_depth, text_only, overdue = ...

local function keep(library, names)
    local listed = {}
    for name in names:gmatch("%S+") do listed[name] = true end
    for name in next, library do
        if not listed[name] then library[name] = nil end
    end
end
keep(bit, "tobit tohex bnot band bor bxor lshift rshift arshift rol ror bswap")
keep(coroutine, "create isyieldable running status yield")
keep(debug, "getinfo traceback")
keep(math, [[abs acos asin atan atan2 ceil cos cosh deg exp floor fmod frexp huge ldexp log log10 max min modf pi pow
             rad random randomseed sin sinh sqrt tan tanh]])
keep(os, "clock date difftime time")
keep(string, "byte char find format gmatch gsub len lower match rep reverse sub upper")
keep(table, "concat foreach foreachi getn insert maxn move remove sort")
keep(_G, [[_G _VERSION assert collectgarbage error getfenv getmetatable ipairs load next pairs pcall rawequal rawget
           rawlen rawset select setfenv setmetatable tonumber tostring type unpack xpcall
           bit coroutine debug math os string table]])

-- These call back into scripts, which uses the native stack. Limit how deeply such calls are nested.
string.gsub, string.format = limit_depth(string.gsub), limit_depth(string.format)
table.sort, os.time = limit_depth(table.sort), limit_depth(os.time)
coroutine.resume, coroutine.wrap = resume, wrap
load = text_only(load)
loadstring = load

local _G, select, tostring, type, concat, gsub = _G, select, tostring, type, table.concat, string.gsub
local getinfo, xpcall = debug.getinfo, xpcall

-- Never return the function itself: it may be one that scripts must not have.
local function options(what) return (gsub(what or "Slnu", "[^Slnu]", "")) end
function debug.getinfo(first, second, third)
    if type(first) == "thread" then return getinfo(first, second, options(third)) end
    return getinfo(first, options(second))
end

-- Skip the handler if the script ran for too long: the handler couldn't be interrupted.
function _G.xpcall(body, handler, ...)
    if type(handler) ~= "function" then error("bad argument #2 to 'xpcall' (function expected)", 2) end
    return xpcall(body, function(message)
        if overdue() then return message end
        return handler(message)
    end, ...)
end

function loadfile(name)
    local fine, script = pcall(load_script, name)
    if fine and script then return script end
    return nil, script or "no script " .. tostring(name)
end
function dofile(name) return assert(loadfile(name))() end

local loaded, loading = {_G = _G}, {}
package = {loaded = loaded, preload = {}}
for name in ("bit coroutine debug math os package string table"):gmatch("%S+") do loaded[name] = _G[name] end
package.loaders = {
    function(name) return package.preload[name] end,
    function(name) return load_script((gsub(name, "%.", "/"))) end,
}
function require(name)
    if loaded[name] then return loaded[name] end
    if loading[name] then error("loop or previous error loading module '" .. name .. "'", 2) end
    for _, find in ipairs(package.loaders) do
        local script = find(name)
        if type(script) == "function" then
            loading[name] = true
            local result = script(name)
            loading[name] = nil
            loaded[name] = result or loaded[name] or true
            return loaded[name]
        end
    end
    error("module '" .. tostring(name) .. "' not found", 2)
end
function module(name, ...)
    local own = loaded[name]
    if type(own) ~= "table" then
        own = _G
        for part in name:gmatch("[^.]+") do
            if rawget(own, part) == nil then rawset(own, part, {}) end
            own = own[part]
        end
        loaded[name] = own
    end
    own._M, own._NAME, own._PACKAGE = own, name, name:match("^(.*%.)") or ""
    setfenv(2, own)
    for i = 1, select("#", ...) do select(i, ...)(own) end
end
function package.seeall(own) setmetatable(own, {__index = _G}) end

function print(...)
    local texts = {}
    for i = 1, select("#", ...) do texts[i] = tostring((select(i, ...))) end
    print_line(concat(texts, "\t"))
end

return loaded
)lua";

// Scripts call the functions that have a `lua_State*` as their only parameter. These functions take their arguments
// from the interpreter's stack, push their results, and return the number of results.

/// Prints a line of text.
int PrintLine(lua_State* lua) {
    const auto nameForErrors = [] { return "print"; };
    return CallNative(lua, nameForErrors, [](ScriptStack stack, ScriptState& state) {
        std::string_view text;
        stack.String(1, text);
        Debug::LuaLog(text);
        // `LuaLog` has written the text to standard error, which may lead to the same terminal or file.
        const bool isAlreadyPrinted = Debug::Enabled() && Console::SharesStandardOutput();
        if (!state.Settings().printToStandardOutput || isAlreadyPrinted) return 0;
        const std::string line = Console::Plain(text) + "\n";
        std::fwrite(line.data(), 1, line.size(), stdout);
        std::fflush(stdout);
        return 0;
    });
}

/// Loads the script with the given name, and returns it as a function. Returns nothing if there is no such script.
int LoadScript(lua_State* lua) {
    const auto nameForErrors = [] { return "load"; };
    return CallNative(lua, nameForErrors, [](ScriptStack stack, ScriptState& state) {
        const std::string name = ScriptType<std::string>::Read(stack, 1);
        const auto text = ReadScript(name);
        if (!text) return 0;
        state.Load(*text, "@" + name).Reference()->Push(stack);
        return 1;
    });
}

/// Calls the library function in the first upvalue. Used for functions that call back into scripts.
int CallOriginal(lua_State* lua) {
    return CallWithDepthLimit(lua, [lua] { return lua_tocfunction(lua, lua_upvalueindex(1))(lua); });
}

/// Calls the original `load`, but makes it reject bytecode. Arguments: the text or a function that returns it in
/// pieces, a name, the mode (ignored), and the globals.
int LoadText(lua_State* lua) {
    luaL_checkany(lua, 1);
    lua_settop(lua, 4);
    lua_pushliteral(lua, "t");
    lua_replace(lua, 3);
    return CallOriginal(lua);
}

/// Takes a library function, and returns the function that replaces it for scripts: `kReplacement`, which can call the
/// original as its first upvalue.
template <lua_CFunction kReplacement>
int MakeReplacement(lua_State* lua) {
    lua_pushcclosure(lua, kReplacement, 1);
    return 1;
}

/// Returns whether the script has exceeded its time limit.
int ReportTimeout(lua_State* lua) {
    lua_pushboolean(lua, ScriptState::Of(lua).HasTimedOut());
    return 1;
}

/// Whether the coroutine can be resumed.
bool CanResume(lua_State* routine) {
    lua_Debug inside;
    if (lua_status(routine) == LUA_YIELD) return true;
    return lua_status(routine) == 0 && lua_getstack(routine, 0, &inside) == 0 && lua_gettop(routine) > 0;
}

/// Resumes a coroutine with the arguments on top of the stack, and replaces them with its results. If that fails,
/// returns false and pushes the error.
bool ResumeRoutine(lua_State* lua, lua_State* routine, int arguments) {
    if (!CanResume(routine) || !lua_checkstack(routine, arguments)) {
        lua_pop(lua, arguments);
        lua_pushliteral(lua, "cannot resume a coroutine that is running or has ended");
        return false;
    }
    lua_xmove(lua, routine, arguments);
    const int status = lua_resume(routine, arguments);
    const bool fine = status == 0 || status == LUA_YIELD;
    const int results = fine ? lua_gettop(routine) : 1;
    if (!lua_checkstack(lua, results + 1)) luaL_error(lua, "too many results of a coroutine");
    lua_xmove(routine, lua, results);
    return fine;
}

/// Replaces `coroutine.resume`. Arguments: the coroutine, followed by the values to pass to it. Returns true and the
/// coroutine's results, or false and the error.
int Resume(lua_State* lua) {
    luaL_checktype(lua, 1, LUA_TTHREAD);
    return CallWithDepthLimit(lua, [lua] {
        const int arguments = lua_gettop(lua) - 1;
        const bool fine = ResumeRoutine(lua, lua_tothread(lua, 1), arguments);
        // The stack now contains the coroutine, followed by its results or the error. Replace the coroutine with
        // `fine`, and return everything.
        lua_pushboolean(lua, fine);
        lua_replace(lua, 1);
        return lua_gettop(lua);
    });
}

/// The function that `coroutine.wrap` returns. Resumes the coroutine in the first upvalue, and returns its results.
int ResumeWrapped(lua_State* lua) {
    return CallWithDepthLimit(lua, [lua] {
        lua_State* routine = lua_tothread(lua, lua_upvalueindex(1));
        if (ResumeRoutine(lua, routine, lua_gettop(lua))) return lua_gettop(lua);
        if (lua_type(lua, -1) == LUA_TSTRING) luaL_traceback(lua, routine, lua_tostring(lua, -1), 0);
        return lua_error(lua);
    });
}

/// Replaces `coroutine.wrap`: creates a coroutine, and returns a function that resumes it.
int Wrap(lua_State* lua) {
    luaL_checktype(lua, 1, LUA_TFUNCTION);
    lua_State* routine = lua_newthread(lua);
    lua_pushvalue(lua, 1);
    lua_xmove(lua, routine, 1);
    lua_pushcclosure(lua, &ResumeWrapped, 1);
    return 1;
}

}  // namespace

void ScriptState::OpenLibraries() {
    // Don't open the libraries for files, modules and the JIT compiler, whose compiled loops can't be interrupted. Open
    // "ffi" now, so that scripts can be denied access to it. Otherwise, the first 64-bit literal would open it later.
    // `luaopen_base` also opens the coroutine library.
    for (const lua_CFunction open : {luaopen_base, luaopen_table, luaopen_string, luaopen_math, luaopen_os,
                                     luaopen_debug, luaopen_bit, luaopen_ffi}) {
        lua_pushcfunction(mMain, open);
        lua_call(mMain, 0, 0);
    }
    // Replace the functions that search for patterns, because the library's own can't be interrupted.
    OpenPatterns(mMain);

    // Run the script `kRestrict`, which removes unsafe functions from the libraries, and replaces others with the help
    // of these arguments. Those made by `MakeReplacement` take a library function and return its replacement.
    Load(kRestrict, "=libraries").Reference()->Push(Stack());  // Push the script as a function.
    const lua_CFunction helpers[] = {
        &PrintLine,                      // print_line
        &LoadScript,                     // load_script
        &Resume,                         // resume
        &Wrap,                           // wrap
        &MakeReplacement<CallOriginal>,  // limit_depth
        &MakeReplacement<LoadText>,      // text_only
        &ReportTimeout,                  // overdue
    };
    for (const lua_CFunction helper : helpers) lua_pushcfunction(mMain, helper);
    lua_call(mMain, std::size(helpers), 1);

    // The script returns the table of loaded modules.
    lua_setfield(mMain, LUA_REGISTRYINDEX, ScriptModule::kLoaded);
}

}  // namespace Quillory
