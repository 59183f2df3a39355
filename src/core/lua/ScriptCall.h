#pragma once

#include "core/lua/ScriptReference.h"

namespace Quillory {

/// One call from native code into a script: push the arguments, run, read the results, which go with this object.
class ScriptCall {
public:
    explicit ScriptCall(const ScriptReference* function);
    ~ScriptCall();
    ScriptCall(const ScriptCall&) = delete;

    /// False without a function or once the script state has ended; then nothing may be pushed.
    explicit operator bool() const { return mState; }
    ScriptStack Stack() const { return mStack; }

    static constexpr int kAll = -1;
    /// Calls with what was pushed since the start. Throws `Error` with the script's message and trace. The results
    /// follow `FirstResult`.
    void Run(int results = kAll);
    int FirstResult() const { return mBase + 1; }
    int ResultCount() const { return mStack.Count() - mBase; }

private:
    ScriptState* mState = nullptr;
    ScriptStack mStack;
    /// Below the error handler and the function.
    int mBase = 0;
};

}  // namespace Quillory
