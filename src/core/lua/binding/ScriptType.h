#pragma once

#include <limits>
#include <string>

#include "core/lua/binding/ScriptStack.h"
#include "engine/math/Numbers.h"

namespace Quillory {

/// How well a value fits a parameter; lower is better. Used to choose between overloads.
enum class Fit { Exact = 0, Converts = 100, Anything = 200, No = 1'000'000 };

/// Makes a rating worse by this number of steps. The named ratings are far apart, so a few steps only matter if the
/// ratings are otherwise equal.
constexpr Fit Worsen(Fit fit, int steps) {
    return static_cast<Fit>(static_cast<int>(fit) + steps);
}

/// Returns the value's type for error messages.
std::string TypeNameOf(ScriptStack stack, int position);
/// Throws an `Error` about a value of the wrong type.
[[noreturn]] void ThrowWrongType(ScriptStack stack, int position, const char* expected);

/// Converts a C++ type to and from script values, with `Push`, `Fits` and `Read`. The primary template is for classes:
/// see `ScriptObjectTypes.h`.
template <class T>
struct ScriptType;

template <>
struct ScriptType<std::nullptr_t> {
    static void Push(ScriptStack stack, std::nullptr_t) { stack.PushNil(); }
};

template <>
struct ScriptType<bool> {
    static void Push(ScriptStack stack, bool value) { stack.PushBool(value); }
    static Fit Fits(ScriptStack stack, int position);
    static bool Read(ScriptStack stack, int position);
};

template <class T>
concept SmallNumber = std::is_arithmetic_v<T> && (std::is_floating_point_v<T> || sizeof(T) < 8);
template <class T>
concept LargeNumber = std::is_integral_v<T> && sizeof(T) == 8;

/// Converts a script's number to T. For integers, truncates it and clamps it to the valid range.
template <class T>
T FromScriptNumber(double value) {
    if constexpr (std::is_floating_point_v<T>) {
        return static_cast<T>(value);
    } else if constexpr (sizeof(T) == 8) {
        return static_cast<T>(ToLong(value));
    } else {
        constexpr int64_t kMin = std::numeric_limits<T>::min(), kMax = std::numeric_limits<T>::max();
        const int64_t whole = ToLong(value);
        return static_cast<T>(whole < kMin ? kMin : whole > kMax ? kMax : whole);
    }
}

double ReadNumber(ScriptStack stack, int position);
Fit NumberFits(ScriptStack stack, int position);
Fit WholeNumberFits(ScriptStack stack, int position);

template <SmallNumber T>
struct ScriptType<T> {
    static void Push(ScriptStack stack, T value) { stack.PushNumber(value); }
    static constexpr auto& Fits = std::is_floating_point_v<T> ? NumberFits : WholeNumberFits;
    static T Read(ScriptStack stack, int position) { return FromScriptNumber<T>(ReadNumber(stack, position)); }
};

/// Scripts can only represent integers up to 2^53 exactly. Therefore, 64-bit integers are passed as strings of 8 bytes,
/// little-endian.
std::string ToScriptBytes(uint64_t value);
uint64_t FromScriptBytes(std::string_view bytes);

/// An unsigned 64-bit number that scripts receive as a string of 8 bytes. Exported functions can't return `uint64_t`:
/// otherwise, a size could become such a string by mistake, instead of a plain number.
struct ScriptFixed64 {
    uint64_t value;
};

/// Passes 64-bit values to scripts as strings of 8 bytes. Scripts can also pass a plain number.
template <>
struct ScriptType<ScriptFixed64> {
    static void Push(ScriptStack stack, ScriptFixed64 number);
    static Fit Fits(ScriptStack stack, int position);
    static ScriptFixed64 Read(ScriptStack stack, int position);
};

template <LargeNumber T>
struct ScriptType<T> : ScriptType<ScriptFixed64> {
    using Bytes = ScriptType<ScriptFixed64>;
    static void Push(ScriptStack stack, T value) { Bytes::Push(stack, {static_cast<uint64_t>(value)}); }
    static T Read(ScriptStack stack, int position) { return static_cast<T>(Bytes::Read(stack, position).value); }
};

/// Texts and byte strings. Nil is read as an empty string.
template <>
struct ScriptType<std::string_view> {
    static void Push(ScriptStack stack, std::string_view value) { stack.PushString(value); }
    static Fit Fits(ScriptStack stack, int position);
    static std::string_view Read(ScriptStack stack, int position);
};

template <>
struct ScriptType<std::string> : ScriptType<std::string_view> {
    static void Push(ScriptStack stack, const std::string& value);
    static std::string Read(ScriptStack stack, int position);
};

template <>
struct ScriptType<const char*> : ScriptType<std::string_view> {
    static void Push(ScriptStack stack, const char* value);
    static const char* Read(ScriptStack stack, int position);
};

}  // namespace Quillory
