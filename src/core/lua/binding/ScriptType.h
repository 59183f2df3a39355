#pragma once

#include <limits>
#include <string>

#include "core/lua/binding/ScriptStack.h"
#include "engine/math/Numbers.h"

namespace Quillory {

/// How well a value suits a parameter, the lower the better; chooses between the forms of a function.
enum class Fit { Exact = 0, Converts = 100, Anything = 200, No = 1'000'000 };

/// The fit, worse by some small steps.
constexpr Fit operator+(Fit fit, int steps) {
    return static_cast<Fit>(static_cast<int>(fit) + steps);
}

/// The kind of a value, as messages call it.
std::string KindName(ScriptStack stack, int position);
/// Throws the error for a value of the wrong kind.
[[noreturn]] void ThrowWrongKind(ScriptStack stack, int position, const char* expected);

/// How a C++ type crosses: `Push`, `Fits` and `Read`. The general form is for classes: see `ScriptObjectTypes.h`.
template <class T>
struct ScriptType;

template <>
struct ScriptType<std::nullptr_t> {
    static void Push(ScriptStack stack, std::nullptr_t) { stack.PushNothing(); }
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

/// A script's number as a T. Whole numbers drop the fraction and stop at their limits.
template <class T>
T FromScriptNumber(double value) {
    if constexpr (std::is_floating_point_v<T>) {
        return static_cast<T>(value);
    } else if constexpr (sizeof(T) == 8) {
        return static_cast<T>(ToLong(value));
    } else {
        constexpr int64_t kLowest = std::numeric_limits<T>::min(), kHighest = std::numeric_limits<T>::max();
        const int64_t whole = ToLong(value);
        return static_cast<T>(whole < kLowest ? kLowest : whole > kHighest ? kHighest : whole);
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

/// A script's numbers are exact up to 2^53 only, so 64-bit integers cross as their 8 bytes, lowest first.
std::string ToScriptBytes(uint64_t value);
uint64_t FromScriptBytes(std::string_view bytes);

/// An unsigned result that is meant to cross as 8 bytes. A bare one does not compile: most are sizes, which scripts
/// want as numbers.
struct ScriptFixed64 {
    uint64_t value;
};

/// An integer that crosses as its 8 bytes; a script may also give a plain number.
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

/// Texts and byte strings. Nothing reads as the empty text.
template <>
struct ScriptType<std::string_view> {
    static void Push(ScriptStack stack, std::string_view value) { stack.PushText(value); }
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
