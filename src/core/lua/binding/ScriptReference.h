#pragma once

#include <memory>

#include "core/lua/binding/ScriptStack.h"
#include "engine/base/Ref.h"

namespace Quillory {

class ScriptState;

/// Keeps a script's function, table or coroutine alive for native code. All native users of the same value share one
/// `ScriptReference`.
class ScriptReference {
public:
    ScriptReference(ScriptState& state, int slot, const void* identity);
    ~ScriptReference();
    ScriptReference(const ScriptReference&) = delete;

    /// Whether the value can still be used: false once the script state has ended.
    bool Alive() const { return bool(mState); }
    ScriptState* State() const { return mState.Get(); }
    int Slot() const { return mSlot; }
    void Push(ScriptStack stack) const;

    static std::shared_ptr<ScriptReference> Read(ScriptStack stack, int position);

    /// Calls the function. If the function fails, logs the error and returns a default value.
    template <class Result, class... Arguments>
    Result CallBack(Arguments... arguments);

private:
    Ref<ScriptState> mState;
    int mSlot;
    const void* mIdentity;
};

}  // namespace Quillory
