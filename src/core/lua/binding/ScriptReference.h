#pragma once

#include <memory>

#include "core/lua/binding/ScriptStack.h"
#include "engine/base/Ref.h"

namespace Quillory {

class ScriptState;

/// Keeps a function, table or coroutine of the scripts for native code. The same value has one reference.
class ScriptReference {
public:
    ScriptReference(ScriptState& state, int slot, const void* identity);
    ~ScriptReference();
    ScriptReference(const ScriptReference&) = delete;

    /// Whether the value can still be used: not once the script state has ended.
    bool Alive() const { return bool(mState); }
    ScriptState* State() const { return mState.Get(); }
    int Slot() const { return mSlot; }
    void Push(ScriptStack stack) const;

    static std::shared_ptr<ScriptReference> Read(ScriptStack stack, int position);

    /// Calls the function for native code that expects no script error: it is logged, and the result is empty.
    template <class Result, class... Arguments>
    Result CallBack(Arguments... arguments);

private:
    Ref<ScriptState> mState;
    int mSlot;
    const void* mIdentity;
};

}  // namespace Quillory
