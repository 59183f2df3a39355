#pragma once

#include "core/lua/binding/ScriptState.h"

namespace Quillory {

/// Guard object for calls from scripts to native code. Counts nested calls, and tells the `ScriptWatchdog` that native
/// code is running.
class NativeScope {
public:
    NativeScope(ScriptState& state, lua_State* lua)
        : mState(state), mRunning(std::exchange(state.mRunning, lua)), mInScript(state.mWatchdog.SetInScript(false)) {
        ++state.mDepth;
        if (state.mNativeCalls++ == 0 && !state.mReleased.empty()) state.DropReleased();
    }
    ~NativeScope() {
        --mState.mNativeCalls;
        --mState.mDepth;
        mState.mWatchdog.SetInScript(mInScript);
        mState.mRunning = mRunning;
    }
    NativeScope(const NativeScope&) = delete;

    /// Throws `Error` if the scripts use more memory than allowed.
    void CheckMemory() const {
        if (mState.mBytes > mState.mSettings.maxMemory) mState.ThrowOutOfMemory();
    }

private:
    ScriptState& mState;
    lua_State* mRunning;
    bool mInScript;
};

/// Guard object for calls from native code to scripts. Limits how deeply they are nested, because endless recursion
/// would overflow the native stack.
class ScriptNesting {
public:
    explicit ScriptNesting(ScriptState& state) : mState(state) { state.Enter(); }
    ~ScriptNesting() { mState.Leave(); }
    ScriptNesting(const ScriptNesting&) = delete;

private:
    ScriptState& mState;
};

/// Error handler of all script calls. Adds a stack trace to the message.
int AddTrace(lua_State* lua);

/// Pushes the message of a native error, with the line of the script that caused it.
void PushError(lua_State* lua, const std::string& what, const char* message);
[[noreturn]] void RaiseError(lua_State* lua);

/// Runs native code for a script, and converts exceptions to script errors. `describe` returns the name of the called
/// function for the error message.
template <class Describe, class Body>
int CallNative(lua_State* lua, Describe&& describe, Body&& body) {
    ScriptState& state = ScriptState::Of(lua);
    try {
        const NativeScope scope(state, lua);
        scope.CheckMemory();
        return body(ScriptStack(lua), state);
    } catch (const std::exception& error) {
        PushError(lua, describe(), error.what());
    }
    RaiseError(lua);
}

/// Runs a library function that calls back into scripts.
template <class Body>
int CallNested(lua_State* lua, Body&& body) {
    try {
        const ScriptNesting nesting(ScriptState::Of(lua));
        return body();
    } catch (const std::exception& error) {
        PushError(lua, "a library function", error.what());
    }
    RaiseError(lua);
}

}  // namespace Quillory
