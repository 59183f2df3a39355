#pragma once

#include <tuple>

#include "core/lua/binding/ScriptCall.h"
#include "core/lua/binding/ScriptCallable.h"
#include "engine/base/Debug.h"

namespace Quillory {

/// Reads the results of a script call: one, or several for a tuple.
template <class Result>
struct ScriptResults {
    static constexpr int kCount = 1;
    static Result Read(ScriptStack stack, int first) {
        if constexpr (std::is_same_v<Result, bool>) {
            return stack.Bool(first);  // Like an "if" in a script.
        } else if constexpr (SmallNumber<Result>) {
            // Faster than the code below, which checks the type twice.
            double value;
            if (stack.Number(first, value)) return FromScriptNumber<Result>(value);
        }
        return stack.IsNil(first) ? Result() : ScriptType<Result>::Read(stack, first);
    }
};
template <>
struct ScriptResults<void> {
    static constexpr int kCount = 0;
    static void Read(ScriptStack, int) {}
};
template <class... Results>
struct ScriptResults<std::tuple<Results...>> {
    static constexpr int kCount = sizeof...(Results);
    static std::tuple<Results...> Read(ScriptStack stack, int first) {
        return Read(stack, first, std::make_integer_sequence<int, kCount>());
    }
    template <int... kIndex>
    static std::tuple<Results...> Read(ScriptStack stack, int first, std::integer_sequence<int, kIndex...>) {
        return {ScriptResults<Results>::Read(stack, first + kIndex)...};
    }
};

/// Calls a script function. Missing results become default values, and so do all results if the script state has ended.
template <class Result, class... Arguments>
Result CallScript(const ScriptReference* function, const Arguments&... arguments) {
    ScriptCall call(function);
    if (!call) return Result();
    (PushValue(call.Stack(), arguments), ...);
    call.Run(sizeof...(Arguments), ScriptResults<Result>::kCount);
    return ScriptResults<Result>::Read(call.Stack(), -ScriptResults<Result>::kCount);
}

/// A reference to a script function. References to the same function are equal. A call throws `Error` with a stack
/// trace if the script fails. If the reference is empty or the script state has ended, the call does nothing and
/// returns a default value.
class ScriptFunction {
public:
    ScriptFunction() = default;
    ScriptFunction(std::nullptr_t) {}
    explicit ScriptFunction(std::shared_ptr<ScriptReference> reference) : mReference(std::move(reference)) {}

    explicit operator bool() const { return mReference && mReference->Alive(); }
    bool operator==(const ScriptFunction&) const = default;
    const std::shared_ptr<ScriptReference>& Reference() const { return mReference; }

    template <class... Arguments>
    void operator()(const Arguments&... arguments) const {
        Call<void>(arguments...);
    }

    template <class Result, class... Arguments>
    Result Call(const Arguments&... arguments) const {
        return CallScript<Result>(mReference.get(), arguments...);
    }

private:
    std::shared_ptr<ScriptReference> mReference;
};

template <>
struct ScriptType<ScriptFunction> {
    static void Push(ScriptStack stack, const ScriptFunction& function) {
        function ? function.Reference()->Push(stack) : stack.PushNil();
    }
    static Fit Fits(ScriptStack stack, int position) {
        if (stack.IsNil(position)) return Fit::Converts;
        return stack.TypeOf(position) == ScriptStack::Type::Function ? Fit::Exact : Fit::No;
    }
    static ScriptFunction Read(ScriptStack stack, int position) {
        if (stack.IsNil(position)) return {};
        if (stack.TypeOf(position) != ScriptStack::Type::Function) ThrowWrongType(stack, position, "function");
        return ScriptFunction(ScriptReference::Read(stack, position));
    }
};

/// Pushes a script function that calls `call` with `object`.
void PushNativeFunction(ScriptStack stack, const ScriptObject& object, int (*call)(ScriptStack, const ScriptObject&));
/// Returns the `object` with which `PushNativeFunction` created the function at this position. Null for other values.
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

template <class Signature>
struct ScriptCallback;
template <class Result, class... Arguments>
struct ScriptCallback<Result(Arguments...)> {
    static constexpr auto kMethod = &ScriptReference::CallBack<Result, Arguments...>;
};

/// Returns a callback that calls the script function. Callbacks for the same function are equal.
template <class Signature>
OwnedDelegate<Signature> ToDelegate(const ScriptFunction& function) {
    if (!function) return nullptr;
    return OwnedDelegate<Signature>::template Bind<ScriptCallback<Signature>::kMethod>(function.Reference());
}

/// Passes native callbacks to scripts as functions, and script functions to native code as callbacks. A callback does
/// nothing if its target has been destroyed.
template <class Callback, class Result, class... Arguments>
struct ScriptDelegateType {
    static void Push(ScriptStack stack, const Callback& callback) {
        if (!callback) return stack.PushNil();
        PushNativeFunction(stack, ScriptObject::Own(new const Callback(callback)), &Call);
    }
    static Fit Fits(ScriptStack stack, int position) { return ScriptType<ScriptFunction>::Fits(stack, position); }
    static Callback Read(ScriptStack stack, int position) {
        const ScriptObject* native = NativeFunctionAt(stack, position);
        if (const auto* callback = native ? native->Get<const Callback>() : nullptr) return *callback;
        return ToDelegate<Result(Arguments...)>(ScriptType<ScriptFunction>::Read(stack, position));
    }

private:
    struct Target {
        Result operator()(Arguments... arguments) const {
            return callback.CallUnchecked(std::forward<Arguments>(arguments)...);
        }
        const Callback& callback;
    };

    static int Call(ScriptStack stack, const ScriptObject& object) {
        const Callback* callback = object.Get<const Callback>();
        if (!callback || !callback->Alive()) return 0;
        stack.SetCount(sizeof...(Arguments));
        const Target target{*callback};
        return ScriptThunkFor<Target, void, Result, Arguments...>::Call(stack, &target);
    }
};

template <class Result, class... Arguments>
struct ScriptType<Delegate<Result(Arguments...)>>
    : ScriptDelegateType<Delegate<Result(Arguments...)>, Result, Arguments...> {};
template <class Result, class... Arguments>
struct ScriptType<OwnedDelegate<Result(Arguments...)>>
    : ScriptDelegateType<OwnedDelegate<Result(Arguments...)>, Result, Arguments...> {};

}  // namespace Quillory
