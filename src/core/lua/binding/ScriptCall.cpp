#include "core/lua/binding/ScriptCall.h"

#include <lua.hpp>

#include <cassert>

#include "core/lua/binding/NativeScope.h"
#include "engine/base/Thread.h"

namespace Quillory {

namespace {

constexpr char kTraceBegin[] = "stack traceback:";

/// Returns the error message on top of the stack. After a stack overflow, the message has no stack trace, so the file
/// and line of the called function are added.
std::string ErrorText(lua_State* lua, int slot) {
    const char* text = lua_tostring(lua, -1);
    std::string message = text ? text : std::string("an error without text: ") + luaL_typename(lua, -1);
    if (message.find(kTraceBegin) != message.npos) return message;
    lua_Debug called;
    lua_rawgeti(lua, LUA_REGISTRYINDEX, slot);
    if (!lua_isfunction(lua, -1)) return message;
    lua_getinfo(lua, ">S", &called);
    return message + "\n\tin a call of " + called.short_src + ":" + std::to_string(called.linedefined);
}

}  // namespace

ScriptCall::ScriptCall(const ScriptReference* function) : mStack(nullptr) {
    ScriptState* state = function ? function->State() : nullptr;
    if (!state) return;
    assert(OnMainThread());
    state->Enter();
    mState = state;
    mStack = state->Stack();
    mSlot = function->Slot();
    lua_State* lua = mStack.Lua();
    // The outermost call uses the error handler at the bottom of the main stack. Nested calls push another one.
    const bool inside = state->mDepth > 1;
    if (inside) lua_rawgeti(lua, LUA_REGISTRYINDEX, ScriptState::kTrace);
    lua_rawgeti(lua, LUA_REGISTRYINDEX, mSlot);
    mFunction = lua_gettop(lua);
    if (inside) mHandler = mFunction - 1;
}

ScriptCall::~ScriptCall() {
    if (!mState) return;
    lua_settop(mStack.Lua(), mState->mDepth > 1 ? mHandler - 1 : mFunction - 1);
    mState->Leave();
}

void ScriptCall::Run(int arguments, int results) {
    lua_State* lua = mStack.Lua();
    const bool inScript = mState->mWatchdog.SetInScript(true);
    const int status = lua_pcall(lua, arguments, results, mHandler);
    mState->mWatchdog.SetInScript(inScript);
    if (status) throw Error(ErrorText(lua, mSlot));
}

int AddTrace(lua_State* lua) {
    lua_settop(lua, 1);
    if (!lua_isstring(lua, 1)) {
        if (!luaL_callmeta(lua, 1, "__tostring")) {
            lua_pushfstring(lua, "an error without text: %s", luaL_typename(lua, 1));
        }
        lua_replace(lua, 1);
    }
    const char* message = lua_tostring(lua, 1);
    if (message && !std::strstr(message, kTraceBegin)) luaL_traceback(lua, lua, message, 1);
    return 1;
}

void PushError(lua_State* lua, const std::string& what, const char* message) {
    luaL_where(lua, 1);
    lua_pushfstring(lua, "%s: %s", what.c_str(), message);
    lua_concat(lua, 2);
}

void RaiseError(lua_State* lua) {
    lua_error(lua);
    std::abort();  // Never reached: `lua_error` doesn't return, but isn't declared [[noreturn]].
}

}  // namespace Quillory
