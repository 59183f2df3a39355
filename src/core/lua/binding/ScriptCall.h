#pragma once

#include "core/lua/binding/ScriptReference.h"

namespace Quillory {

/// One call from native code into a script: push the arguments, run, read the results, which go with this object.
class ScriptCall {
public:
    explicit ScriptCall(const ScriptReference* function);
    ~ScriptCall();
    ScriptCall(const ScriptCall&) = delete;

    /// Whether it can run: false without a function or once the script state has ended. Then nothing may be pushed.
    explicit operator bool() const { return mState; }
    ScriptStack Stack() const { return mStack; }

    static constexpr int kAll = -1;
    /// Calls with the arguments that were pushed since the start. Throws `Error` with the script's message and trace.
    /// The results begin at `FirstResult`.
    void Run(int arguments, int results = kAll);
    int FirstResult() const { return mFunction; }
    int ResultCount() const { return mStack.Count() - mFunction + 1; }

private:
    ScriptState* mState = nullptr;
    ScriptStack mStack;
    int mSlot = 0;
    /// Stack positions of the error handler and, before the call, of the function.
    int mHandler = 1;
    int mFunction = 0;
};

}  // namespace Quillory
