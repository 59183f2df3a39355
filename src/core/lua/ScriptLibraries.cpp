#include <lua.hpp>

#include <cstdio>

#include "core/lua/NativeScope.h"
#include "core/lua/ScriptFiles.h"
#include "engine/base/Console.h"
#include "engine/base/Debug.h"

namespace Quillory {

namespace {

/// Takes from the libraries what reaches outside of the interpreter or could break it, such as loading bytecode.
constexpr char kRestrict[] = R"lua(
local print_line, load_script, gsub, resume, wrap = ...
local load, loadstring, select, tostring, concat = load, loadstring, select, tostring, table.concat

os = {time = os.time, date = os.date, clock = os.clock, difftime = os.difftime}
debug = {traceback = debug.traceback, getinfo = debug.getinfo}
package.loaded.os, package.loaded.debug = os, debug
package.path, package.cpath, package.loadlib, package.searchpath = nil
newproxy, string.dump = nil
string.gsub, coroutine.resume, coroutine.wrap = gsub, resume, wrap

_G.load = function(chunk, name, _, ...) return load(chunk, name, "t", ...) end
_G.loadstring = function(text, name) return loadstring(text, name, "t") end
function loadfile(name)
    local fine, script = pcall(load_script, name)
    if fine and script then return script end
    return nil, script or "no script " .. tostring(name)
end
function dofile(name) return assert(loadfile(name))() end
package.loaders = {package.loaders[1], function(name)
    return load_script((gsub(name, "%.", "/"))) or "\n\tno script '" .. name .. "'"
end}

function print(...)
    local texts = {}
    for i = 1, select("#", ...) do texts[i] = tostring((select(i, ...))) end
    print_line(concat(texts, "\t"))
end
)lua";

int PrintLine(lua_State* lua) {
    return CallNative(
        lua, [] { return "print"; },
        [](ScriptStack stack, ScriptState& state) {
            std::string_view text;
            stack.Text(1, text);
            Debug::LuaLog(text);
            const bool shownThere = Debug::Enabled() && Console::SharesStandardOutput();
            if (!state.Settings().printToStandardOutput || shownThere) return 0;
            std::fwrite(text.data(), 1, text.size(), stdout);
            std::fputc('\n', stdout);
            std::fflush(stdout);
            return 0;
        });
}

int LoadScript(lua_State* lua) {
    return CallNative(
        lua, [] { return "load"; },
        [](ScriptStack stack, ScriptState& state) {
            const std::string name = ScriptType<std::string>::Read(stack, 1);
            const auto text = ReadScript(name);
            if (text) state.Load(*text, "@" + name).Reference()->Push(stack);
            return text ? 1 : 0;
        });
}

int Substitute(lua_State* lua) {
    return CallNested(lua, [lua] {
        lua_CFunction substitute = lua_tocfunction(lua, lua_upvalueindex(1));
        return substitute(lua);
    });
}

/// Whether a coroutine waits to be resumed.
bool Waits(lua_State* routine) {
    lua_Debug inside;
    if (lua_status(routine) == LUA_YIELD) return true;
    return lua_status(routine) == 0 && lua_getstack(routine, 0, &inside) == 0 && lua_gettop(routine) > 0;
}

/// Hands the arguments on top of the stack over; replaces them with the results, or false and the error.
bool ResumeRoutine(lua_State* lua, lua_State* routine, int arguments) {
    if (!Waits(routine) || !lua_checkstack(routine, arguments)) {
        lua_pushliteral(lua, "cannot resume a coroutine that runs or has ended");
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

int Resume(lua_State* lua) {
    luaL_checktype(lua, 1, LUA_TTHREAD);
    return CallNested(lua, [lua] {
        const bool fine = ResumeRoutine(lua, lua_tothread(lua, 1), lua_gettop(lua) - 1);
        lua_pushboolean(lua, fine);
        lua_replace(lua, 1);
        return fine ? lua_gettop(lua) : 2;
    });
}

int ResumeWrapped(lua_State* lua) {
    return CallNested(lua, [lua] {
        lua_State* routine = lua_tothread(lua, lua_upvalueindex(1));
        if (ResumeRoutine(lua, routine, lua_gettop(lua))) return lua_gettop(lua);
        if (lua_type(lua, -1) == LUA_TSTRING) luaL_traceback(lua, routine, lua_tostring(lua, -1), 0);
        return lua_error(lua);
    });
}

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
    // Not among them: files, native memory, and the compiler, whose loops could not be interrupted.
    const luaL_Reg libraries[] = {{"", luaopen_base},
                                  {LUA_LOADLIBNAME, luaopen_package},
                                  {LUA_TABLIBNAME, luaopen_table},
                                  {LUA_STRLIBNAME, luaopen_string},
                                  {LUA_MATHLIBNAME, luaopen_math},
                                  {LUA_OSLIBNAME, luaopen_os},
                                  {LUA_DBLIBNAME, luaopen_debug},
                                  {LUA_BITLIBNAME, luaopen_bit}};
    for (const luaL_Reg& library : libraries) {
        lua_pushcfunction(mMain, library.func);
        lua_pushstring(mMain, library.name);
        lua_call(mMain, 1, 0);
    }
    const ScriptFunction restrict = Load(kRestrict, "=libraries");
    restrict.Reference()->Push(Stack());
    lua_pushcfunction(mMain, &PrintLine);
    lua_pushcfunction(mMain, &LoadScript);
    lua_getglobal(mMain, LUA_STRLIBNAME);
    lua_getfield(mMain, -1, "gsub");
    lua_remove(mMain, -2);
    lua_pushcclosure(mMain, &Substitute, 1);
    lua_pushcfunction(mMain, &Resume);
    lua_pushcfunction(mMain, &Wrap);
    lua_call(mMain, 5, 0);
}

}  // namespace Quillory
