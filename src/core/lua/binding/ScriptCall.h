#pragma once

#include "core/lua/binding/ScriptReference.h"

namespace Quillory {

/// A call of a script function from native code. Push the arguments, call `Run`, and read the results, which are only
/// valid as long as this object exists.
class ScriptCall {
public:
    explicit ScriptCall(const ScriptReference* function);
    ~ScriptCall();
    ScriptCall(const ScriptCall&) = delete;

    /// Whether the function can be called: false if it is null or the script state has ended. In that case, don't push
    /// any arguments.
    explicit operator bool() const { return mState; }
    ScriptStack Stack() const { return mStack; }

    static constexpr int kAll = -1;
    /// Calls the function. `arguments` is the number of arguments that have been pushed. The results begin at the stack
    /// position `FirstResult`. If the script fails, throws `Error` with the script's message and stack trace.
    void Run(int arguments, int results = kAll);
    int FirstResult() const { return mFunction; }
    int ResultCount() const { return mStack.Count() - mFunction + 1; }

private:
    /// Whether a script was already running when this call began.
    bool IsNested() const;

    ScriptState* mState = nullptr;
    ScriptStack mStack;
    /// Index of the function in the Lua registry.
    int mSlot = 0;
    /// Stack position of the error handler.
    int mHandler = 0;
    /// Stack position of the function, which is replaced with the first result.
    int mFunction = 0;
};

}  // namespace Quillory
