#pragma once

#include <variant>

#include "core/lua/binding/ScriptFunction.h"

namespace Quillory {

/// Any value that can be passed to or from scripts, used for lists of arguments and results. A script's table is not
/// copied, but passed by reference.
class ScriptValue {
public:
    ScriptValue() = default;
    template <class T>
        requires(!std::is_same_v<T, ScriptValue>)
    ScriptValue(const T& value);

    /// Converts the value to a T. Throws `Error` if its type is wrong. Returns a default T for nil.
    template <class T>
    T To() const;
    /// Whether the value is a T. Plain values from scripts are stored as bool, double or std::string.
    template <class T>
    bool Is() const {
        return std::holds_alternative<T>(mValue);
    }
    bool IsNil() const { return Is<std::monostate>(); }
    bool operator==(const ScriptValue&) const = default;

    void Push(ScriptStack stack) const;
    static ScriptValue Read(ScriptStack stack, int position);

private:
    /// Refers to a script's table, function or coroutine.
    using Reference = std::shared_ptr<ScriptReference>;
    /// A native value of any other type, such as a list, is stored as a function that pushes it when it is passed to a
    /// script.
    using Pusher = Delegate<void(ScriptStack)>;

    /// Pushes the value on the stack, calls `read`, which can read it from there, and pops it again.
    void ReadFromStack(const Delegate<void(ScriptStack)>& read) const;

    std::variant<std::monostate, bool, double, std::string, ScriptObject, Reference, Pusher> mValue;
};

using ScriptValues = std::vector<ScriptValue>;

template <>
struct ScriptType<ScriptValue> {
    static void Push(ScriptStack stack, const ScriptValue& value) { value.Push(stack); }
    static Fit Fits(ScriptStack, int) { return Fit::Anything; }
    static ScriptValue Read(ScriptStack stack, int position) { return ScriptValue::Read(stack, position); }
};

/// Arguments that a script passes together with a callback, and that the callback receives in each call. If the script
/// passes a list, each item is one argument. Any other value is a single argument.
struct ScriptArguments {
    ScriptValues values;
};

template <>
struct ScriptType<ScriptArguments> {
    static Fit Fits(ScriptStack, int) { return Fit::Anything; }
    static ScriptArguments Read(ScriptStack stack, int position);
};

template <class T>
    requires(!std::is_same_v<T, ScriptValue>)
ScriptValue::ScriptValue(const T& value) {
    if constexpr (std::is_same_v<T, bool>) {
        mValue = value;
    } else if constexpr (std::is_enum_v<T> || SmallNumber<T>) {
        mValue = static_cast<double>(value);
    } else if constexpr (LargeNumber<T>) {
        // Scripts receive 64-bit integers as strings of 8 bytes, because their own numbers aren't exact enough.
        mValue = ToScriptBytes(static_cast<uint64_t>(value));
    } else if constexpr (std::is_convertible_v<const T&, std::string_view>) {
        mValue = std::string(std::string_view(value));
    } else if constexpr (std::is_pointer_v<T>) {
        if (value) mValue = ScriptObject(value);
    } else if constexpr (requires { value.use_count(); }) {
        // A `std::shared_ptr`.
        if (value) mValue = ScriptObject(value);
    } else if constexpr (ScriptClassType<T> && PassedByAddress<T>) {
        // An object that scripts may refer to. All other objects are copied below.
        mValue = ScriptObject(&value);
    } else {
        mValue = Pusher([value](ScriptStack stack) { ScriptType<T>::Push(stack, value); });
    }
}

template <class T>
T ScriptValue::To() const {
    if (IsNil()) return T();

    // Return the stored value if it has the right type.
    if constexpr (std::is_same_v<T, bool>) {
        if (const auto* value = std::get_if<bool>(&mValue)) return *value;
    } else if constexpr (std::is_enum_v<T>) {
        if (const auto* value = std::get_if<double>(&mValue)) return ScriptType<T>::FromNumber(*value);
    } else if constexpr (std::is_arithmetic_v<T>) {
        if (const auto* value = std::get_if<double>(&mValue)) return FromScriptNumber<T>(*value);
        // Scripts pass 64-bit integers as strings of 8 bytes.
        const auto* bytes = std::get_if<std::string>(&mValue);
        if (LargeNumber<T> && bytes && bytes->size() == 8) return static_cast<T>(FromScriptBytes(*bytes));
    } else if constexpr (std::is_same_v<T, std::string>) {
        if (const auto* value = std::get_if<std::string>(&mValue)) return *value;
    } else if constexpr (std::is_pointer_v<T>) {
        if (const auto* value = std::get_if<ScriptObject>(&mValue)) return value->Get<std::remove_pointer_t<T>>();
    } else if constexpr (requires(T shared) { shared.use_count(); }) {
        // A `std::shared_ptr`.
        if (const auto* value = std::get_if<ScriptObject>(&mValue)) return value->Share<typename T::element_type>();
    }

    // Otherwise, convert the value as if a script had passed it to a native function. This throws `Error` if the value
    // has the wrong type.
    std::optional<T> result;
    ReadFromStack([&](ScriptStack stack) { result = ScriptType<T>::Read(stack, -1); });
    return std::move(*result);
}

}  // namespace Quillory
