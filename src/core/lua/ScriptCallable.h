/*
 * Turns the signature of a native function into code that reads its arguments from the Lua stack,
 * calls it and pushes what it gives back. SignatureOf derives a ScriptSignature, for which
 * ScriptCallable uses one ScriptArgument per parameter, the first at stack position 1. Call reads
 * the arguments, runs the function, pushes its result and then lets each argument return its
 * changes. Rate only judges how well the stack suits the parameters, for the choice among
 * overloads.
 */
#pragma once

#include <tuple>

#include "core/lua/ScriptObjectTypes.h"

namespace Quillory {

/// Results and parameters of a native function; those of a method begin with its object.
template <class Result, class... Parameters>
struct ScriptSignature {};

// Only the result type of these counts, as they have no body here: a const method of Class that
// takes a float gives the parameters const Class& and float.
template <class Result, class... Parameters>
ScriptSignature<Result, Parameters...> SignatureOf(Result (*)(Parameters...));
template <class Class, class Result, class... Parameters>
ScriptSignature<Result, Class&, Parameters...> SignatureOf(Result (Class::*)(Parameters...));
template <class Class, class Result, class... Parameters>
ScriptSignature<Result, const Class&, Parameters...> SignatureOf(Result (Class::*)(Parameters...) const);
// Leaves out the class, since the lambda object is no argument of the script. Only a const call
// operator matches, so a mutable lambda is not accepted.
template <class Class, class Result, class... Parameters>
ScriptSignature<Result, Parameters...> SignatureOfLambda(Result (Class::*)(Parameters...) const);
template <class Lambda>
    requires std::is_class_v<Lambda>
decltype(SignatureOfLambda(&Lambda::operator())) SignatureOf(Lambda);

/// What a native function gets for one parameter. A plain value that it takes by reference and may change comes back to
/// the script: lists in the table that was given, others as further results, and then the argument may be left out.
template <class Parameter>
class ScriptArgument {
    using Value = std::remove_cvref_t<Parameter>;
    // True for int&, false for int, const int& and int&&.
    static constexpr bool kReturns = std::is_lvalue_reference_v<Parameter> &&
                                     !std::is_const_v<std::remove_reference_t<Parameter>>;

public:
    ScriptArgument(ScriptStack stack, int position) : mValue(Read(stack, position)) {}

    // A parameter by value or by rvalue reference is moved out of mValue, so call this once. One
    // that returns its changes is an lvalue reference and leaves mValue in place for Return.
    Parameter&& Get() { return static_cast<Parameter&&>(mValue); }

    int Return(ScriptStack stack, int position) const {
        if constexpr (!kReturns) {
            return 0;
        } else if constexpr (requires { ScriptType<Value>::Write(stack, position, mValue); }) {
            if (stack.KindOf(position) == ScriptStack::Kind::Table) ScriptType<Value>::Write(stack, position, mValue);
            return 0;
        } else {
            ScriptType<Value>::Push(stack, mValue);
            return 1;
        }
    }

    static int Rate(ScriptStack stack, int position) {
        const Fit fit = ScriptType<Value>::Fits(stack, position);
        // A missing argument that may be left out counts like a conversion, whatever Fits says, so
        // an overload that suits exactly wins over it.
        if (kReturns && stack.IsNothing(position)) return 1;
        return fit == Fit::Exact ? 0 : fit == Fit::Converts ? 1 : -1;
    }

private:
    static Value Read(ScriptStack stack, int position) {
        if constexpr (kReturns) {
            if (stack.IsNothing(position)) return Value();
        }
        return ScriptType<Value>::Read(stack, position);
    }

    Value mValue;
};

/// Objects by reference: the script must give one.
template <class Parameter>
    requires(std::is_lvalue_reference_v<Parameter> && ScriptClassType<std::remove_reference_t<Parameter>>)
class ScriptArgument<Parameter> {
    using Class = std::remove_reference_t<Parameter>;

public:
    ScriptArgument(ScriptStack stack, int position) : mObject(ReadObject<Class>(stack, position)) {
        if (!mObject) ThrowWrongKind(stack, position, TypeName<Class>().c_str());
    }
    Parameter Get() const { return *mObject; }
    int Return(ScriptStack, int) const { return 0; }

    static int Rate(ScriptStack stack, int position) {
        // A reference needs an object, so a missing argument is refused before ObjectFits is
        // asked.
        const Fit fit = stack.IsNothing(position) ? Fit::No : ObjectFits<Class>(stack, position);
        return fit == Fit::Exact ? 0 : fit == Fit::Converts ? 1 : -1;
    }

private:
    Class* mObject;
};

/// Pushes what a native function returned: a tuple as several results.
template <class Result>
int PushResult(ScriptStack stack, Result&& result) {
    using Value = std::remove_cvref_t<Result>;
    if constexpr (requires { std::tuple_size<Value>::value; typename ScriptType<Value>::Object; }) {
        std::apply([&](auto&&... each) { (PushResult(stack, std::forward<decltype(each)>(each)), ...); },
                   std::forward<Result>(result));
        return std::tuple_size_v<Value>;
    } else if constexpr (std::is_lvalue_reference_v<Result> && ScriptClassType<std::remove_reference_t<Result>>) {
        ScriptType<std::remove_reference_t<Result>*>::Push(stack, &result);
        return 1;
    } else {
        ScriptType<Value>::Push(stack, std::forward<Result>(result));
        return 1;
    }
}

/// Calls any function, method or lambda with the arguments on the stack and pushes its results.
template <class Signature>
struct ScriptCallable;

template <class Result, class... Parameters>
struct ScriptCallable<ScriptSignature<Result, Parameters...>> {
    static constexpr int kCount = sizeof...(Parameters);

    template <class Function>
    static int Call(ScriptStack stack, const Function& function) {
        return Call(stack, function, std::make_integer_sequence<int, kCount>());
    }

    static int Rate(ScriptStack stack) {
        return Rate(stack, std::make_integer_sequence<int, kCount>());
    }

private:
    template <class Function, int... kIndex>
    static int Call(ScriptStack stack, const Function& function, std::integer_sequence<int, kIndex...>) {
        // Too few arguments are let through: each ScriptArgument decides whether its own may be
        // missing.
        if (stack.Count() > kCount) throw Error("takes " + std::to_string(kCount) + " arguments");
        // The braces make the arguments be read from left to right, and all before the call, so
        // the function does not run when one fails. The tuple keeps the values alive that
        // references point to.
        [[maybe_unused]] std::tuple<ScriptArgument<Parameters>...> arguments{
            ScriptArgument<Parameters>(stack, kIndex + 1)...};
        // Counts the entries pushed for the script. A function that returns bool and takes int and
        // float& gives 1 + 0 + 1 = 2, the bool first.
        int results = 0;
        if constexpr (std::is_void_v<Result>) {
            std::invoke(function, std::get<kIndex>(arguments).Get()...);
        } else {
            results = PushResult<Result>(stack, std::invoke(function, std::get<kIndex>(arguments).Get()...));
        }
        ((results += std::get<kIndex>(arguments).Return(stack, kIndex + 1)), ...);
        return results;
    }

    template <int... kIndex>
    static int Rate(ScriptStack stack, std::integer_sequence<int, kIndex...>) {
        if (stack.Count() > kCount) return -1;
        // The leading 0 keeps the array from being empty when there are no parameters. Rates 0, 1
        // and 1 add up to 2, while a single -1 rules out the whole function.
        const int rates[] = {0, ScriptArgument<Parameters>::Rate(stack, kIndex + 1)...};
        int sum = 0;
        for (const int rate : rates) {
            if (rate < 0) return -1;
            sum += rate;
        }
        return sum;
    }
};

}  // namespace Quillory
