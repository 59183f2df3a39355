#pragma once

#include "core/lua/ScriptState.h"

namespace Quillory {

/// Native code that a script called runs inside one of these.
class NativeScope {
public:
    explicit NativeScope(lua_State* lua)
        : mState(ScriptState::Of(lua)),
          mRunning(std::exchange(mState.mRunning, lua)),
          mInScript(mState.mWatch.SetInScript(false)) {}
    ~NativeScope() {
        mState.mWatch.SetInScript(mInScript);
        mState.mRunning = mRunning;
    }
    NativeScope(const NativeScope&) = delete;

    ScriptState& State() const { return mState; }

private:
    ScriptState& mState;
    lua_State* mRunning;
    bool mInScript;
};

/// What calls scripts back on the native stack runs inside one, or endless recursion would use that up.
class ScriptNesting {
public:
    explicit ScriptNesting(lua_State* lua) : mState(ScriptState::Of(lua)) { mState.Enter(); }
    ~ScriptNesting() { mState.Leave(); }
    ScriptNesting(const ScriptNesting&) = delete;

private:
    ScriptState& mState;
};

/// The handler of every call: adds where the script was to its message.
int AddTrace(lua_State* lua);

/// Pushes the message of a native error, with the script's line.
void PushError(lua_State* lua, const std::string& what, const char* message);
[[noreturn]] void RaiseError(lua_State* lua);

/// Runs native code for a script, whose errors it gets as its own. `describe` names what was called.
template <class Describe, class Body>
int CallNative(lua_State* lua, Describe&& describe, Body&& body) {
    try {
        const NativeScope scope(lua);
        return body(ScriptStack(lua), scope.State());
    } catch (const std::exception& error) {
        PushError(lua, describe(), error.what());
    }
    RaiseError(lua);
}

/// Runs a library function that calls scripts back.
template <class Body>
int CallNested(lua_State* lua, Body&& body) {
    try {
        const ScriptNesting nesting(lua);
        return body();
    } catch (const std::exception& error) {
        PushError(lua, "a library function", error.what());
    }
    RaiseError(lua);
}

}  // namespace Quillory
