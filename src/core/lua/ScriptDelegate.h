#pragma once

#include "core/lua/ScriptCallable.h"
#include "core/lua/ScriptFunction.h"
#include "engine/base/Debug.h"

namespace Quillory {

/// Pushes a function that calls native code with the object.
void PushNativeFunction(ScriptStack stack, const ScriptObject& object, int (*call)(ScriptStack, const ScriptObject&));
/// The object of such a function; none for others.
const ScriptObject* NativeFunctionAt(ScriptStack stack, int position);

template <class Result, class... Arguments>
Result ScriptReference::CallBack(Arguments... arguments) {
    try {
        return CallScript<Result>(this, arguments...);
    } catch (const std::exception& error) {
        Debug::LuaLogError(error.what());
        return Result();
    }
}

/// The same function gives equal callbacks.
template <class Signature>
Delegate<Signature> ToDelegate(const ScriptFunction& function) {
    if (!function) return nullptr;
    return ScriptType<Delegate<Signature>>::Bind(function);
}

/// Native callbacks are functions to the scripts, and script functions become callbacks. A callback whose target is gone does nothing.
template <class Result, class... Arguments>
struct ScriptType<Delegate<Result(Arguments...)>> {
    using Callback = Delegate<Result(Arguments...)>;

    static void Push(ScriptStack stack, const Callback& callback) {
        if (!callback) return stack.PushNothing();
        PushNativeFunction(stack, ScriptObject(std::make_shared<const Callback>(callback)), &Call);
    }
    static Fit Fits(ScriptStack stack, int position) { return ScriptType<ScriptFunction>::Fits(stack, position); }
    static Callback Read(ScriptStack stack, int position) {
        const ScriptObject* native = NativeFunctionAt(stack, position);
        if (const auto* callback = native ? native->Get<const Callback>() : nullptr) return *callback;
        return ToDelegate<Result(Arguments...)>(ScriptType<ScriptFunction>::Read(stack, position));
    }
    static Callback Bind(const ScriptFunction& function) {
        return Callback::template Bind<&ScriptReference::CallBack<Result, Arguments...>>(function.Reference());
    }

private:
    static int Call(ScriptStack stack, const ScriptObject& object) {
        const Callback& callback = *object.Get<const Callback>();
        if (!callback.Alive()) return 0;
        using Callable = ScriptCallable<ScriptSignature<Result, Arguments...>>;
        if (stack.Count() > Callable::kCount) stack.Drop(stack.Count() - Callable::kCount);
        return Callable::Call(stack, callback);
    }
};

}  // namespace Quillory
