#pragma once

#include "core/lua/binding/ScriptState.h"

namespace Quillory {

/// Guard object for calls from scripts to native code. Counts nested calls, and tells the `ScriptWatchdog` that native
/// code is running.
class NativeScope {
public:
    NativeScope(ScriptState& state, lua_State* lua)
        : mState(state), mRunning(state.mRunning), mInScript(state.mWatchdog.SetInScript(false)) {
        state.mRunning = lua;
        ++state.mDepth;
        ++state.mNativeCalls;
        // No other function that was called by a script is running, so none can still be using the released objects.
        const bool isOutermost = state.mNativeCalls == 1;
        if (isOutermost && !state.mReleased.empty()) state.DropReleased();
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
    /// Previous values, which the destructor restores.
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
/// Raises the error on top of the stack. Don't call this in a `catch` block: it may leave the function without freeing
/// the exception.
[[noreturn]] void RaiseError(lua_State* lua);

/// Runs native code for a script, and converts exceptions to script errors. `body` pushes the results and returns their
/// number. `nameForErrors` returns the name of the called function for the error message.
template <class Name, class Body>
int CallNative(lua_State* lua, Name&& nameForErrors, Body&& body) {
    ScriptState& state = ScriptState::Of(lua);
    try {
        const NativeScope scope(state, lua);
        scope.CheckMemory();
        return body(ScriptStack(lua), state);
    } catch (const std::exception& error) {
        PushError(lua, nameForErrors(), error.what());
    }
    // This never returns. In the `catch` block, it would leak the exception.
    RaiseError(lua);
}

/// Runs a library function that calls back into scripts. Raises a script error if such calls are nested too deeply,
/// because endless recursion would overflow the native stack.
template <class Body>
int CallWithDepthLimit(lua_State* lua, Body&& body) {
    try {
        const ScriptNesting nesting(ScriptState::Of(lua));
        return body();
    } catch (const std::exception& error) {
        PushError(lua, "a library function", error.what());
    }
    // This never returns. In the `catch` block, it would leak the exception.
    RaiseError(lua);
}

}  // namespace Quillory
