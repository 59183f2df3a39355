#include "core/lua/binding/ScriptCall.h"

#include <lua.hpp>

#include <cassert>

#include "core/lua/binding/NativeScope.h"
#include "engine/base/Thread.h"

namespace Quillory {

namespace {

constexpr char kTraceBegin[] = "stack traceback:";

/// Returns the error message on top of the stack. After a stack overflow, the message has no stack trace, so the file
/// and line of the called function are added. `functionSlot` is the function's index in the Lua registry.
std::string ErrorText(lua_State* lua, int functionSlot) {
    const char* text = lua_tostring(lua, -1);
    std::string message = text ? text : std::string("an error without text: ") + luaL_typename(lua, -1);
    if (message.find(kTraceBegin) != message.npos) return message;

    lua_rawgeti(lua, LUA_REGISTRYINDEX, functionSlot);
    if (!lua_isfunction(lua, -1)) return message;
    lua_Debug called;
    lua_getinfo(lua, ">S", &called);  // ">" pops the function, "S" asks where it is defined.
    return message + "\n\tin a call of " + called.short_src + ":" + std::to_string(called.linedefined);
}

}  // namespace

// Pushes the function, so that the caller can push the arguments after it.
ScriptCall::ScriptCall(const ScriptReference* function) : mStack(nullptr) {
    ScriptState* state = function ? function->State() : nullptr;
    if (!state) return;
    assert(OnMainThread());
    state->Enter();  // The destructor calls `Leave`.
    mState = state;
    mStack = state->Stack();
    mSlot = function->Slot();  // Index in the Lua registry.
    lua_State* lua = mStack.Lua();

    // `Run` needs the stack position of an error handler. There is always one at the bottom of the main stack, but a
    // nested call can't see it: while a native function is running, position 1 is its first argument. So push another
    // handler.
    mHandler = 1;
    if (IsNested()) {
        lua_rawgeti(lua, LUA_REGISTRYINDEX, ScriptState::kTrace);
        mHandler = lua_gettop(lua);
    }
    lua_rawgeti(lua, LUA_REGISTRYINDEX, mSlot);
    mFunction = lua_gettop(lua);
}

bool ScriptCall::IsNested() const {
    return mState->mDepth > 1;
}

ScriptCall::~ScriptCall() {
    if (!mState) return;
    // Remove everything that this call has pushed.
    const int firstPushed = IsNested() ? mHandler : mFunction;
    lua_settop(mStack.Lua(), firstPushed - 1);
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
    // Scripts can raise any value as an error. Convert it to a string first.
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
