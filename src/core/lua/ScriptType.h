/*
 * Converts basic C++ values to and from the values on a script's stack. The compiler picks a
 * specialization by type: numbers that a double holds exactly, 64-bit integers, enums, booleans
 * and texts each cross in their own way. `Push` hands a value to the script, `Fits` rates a
 * script's value without throwing so that overloads can be compared, and `Read` fetches it or
 * throws through `ThrowWrongKind`.
 */
#pragma once

#include <string>

#include "core/lua/ScriptStack.h"
#include "engine/math/Numbers.h"

namespace Quillory {

/// How well a value suits a parameter; chooses between overloads.
enum class Fit { No, Converts, Exact };

/// Throws the message for a value of the wrong kind.
[[noreturn]] void ThrowWrongKind(ScriptStack stack, int position, const char* expected);

/// How a C++ type crosses. This general form is for classes, whose objects cross as handles: see `ScriptObject.h`.
template <class T>
struct ScriptType;

// Has no `Fits` or `Read`, so it can be given to scripts but not taken from them.
template <>
struct ScriptType<std::nullptr_t> {
    static void Push(ScriptStack stack, std::nullptr_t) { stack.PushNothing(); }
};

template <>
struct ScriptType<bool> {
    static void Push(ScriptStack stack, bool value) { stack.PushBool(value); }
    static Fit Fits(ScriptStack stack, int position) {
        if (stack.KindOf(position) == ScriptStack::Kind::Bool) return Fit::Exact;
        // Nothing is accepted in place of a boolean, but numbers and texts aren't, although Lua's
        // own conditions treat them as true.
        return stack.IsNothing(position) ? Fit::Converts : Fit::No;
    }
    static bool Read(ScriptStack stack, int position) {
        if (Fits(stack, position) == Fit::No) ThrowWrongKind(stack, position, "boolean");
        return stack.Bool(position);
    }
};

// `double` belongs here despite its 8 bytes, because a script's number is a double already. `bool`
// matches as well, but its full specialization takes precedence.
template <class T>
concept SmallNumber = std::is_arithmetic_v<T> && (std::is_floating_point_v<T> || sizeof(T) < 8);
template <class T>
concept LargeNumber = std::is_integral_v<T> && sizeof(T) == 8;

/// Whole numbers drop the fraction and stop at their limits.
template <class T>
T FromScriptNumber(double value) {
    if constexpr (std::is_enum_v<T>) {
        return static_cast<T>(ToInt(value));
    } else if constexpr (std::is_floating_point_v<T>) {
        return static_cast<T>(value);
    } else {
        using Limits = std::numeric_limits<T>;
        // Must not reach the clamp below: for `uint64_t` the upper limit would become -1 as an
        // `int64_t`, which is less than the lower limit 0.
        if constexpr (sizeof(T) == 8) return static_cast<T>(ToLong(value));
        // Clamps in 64 bits, since casting a double directly to a type that can't hold it is
        // undefined. For `int8_t`, 300 becomes 127; for `uint8_t`, -5 becomes 0.
        return static_cast<T>(std::clamp<int64_t>(ToLong(value), Limits::min(), Limits::max()));
    }
}

/// A script's numbers are exact up to 2^53 only, so 64-bit integers cross as their 8 bytes, lowest first.
std::string ToScriptBytes(uint64_t value);
// Doesn't check the length, so callers have to make sure that there are 8 bytes.
uint64_t FromScriptBytes(std::string_view bytes);

template <SmallNumber T>
struct ScriptType<T> {
    static void Push(ScriptStack stack, T value) { stack.PushNumber(value); }
    static Fit Fits(ScriptStack stack, int position) {
        double value;
        if (!stack.Number(position, value)) return Fit::No;
        // For an `int`, 2 is exact but 2.5 only converts, so a form that takes a `double` suits
        // 2.5 better. A value of another kind that `Number` accepts never rates above `Converts`.
        const bool whole = std::is_floating_point_v<T> || value == std::floor(value);
        return whole && stack.KindOf(position) == ScriptStack::Kind::Number ? Fit::Exact : Fit::Converts;
    }
    static T Read(ScriptStack stack, int position) {
        double value;
        if (!stack.Number(position, value)) ThrowWrongKind(stack, position, "number");
        return FromScriptNumber<T>(value);
    }
};

// Enums aren't arithmetic types, so the number forms above don't match them. They are read as
// `int32_t`, and the result isn't compared with the enumerators.
template <class T>
    requires std::is_enum_v<T>
struct ScriptType<T> {
    static void Push(ScriptStack stack, T value) { stack.PushNumber(static_cast<double>(value)); }
    static Fit Fits(ScriptStack stack, int position) { return ScriptType<int32_t>::Fits(stack, position); }
    static T Read(ScriptStack stack, int position) {
        return static_cast<T>(ScriptType<int32_t>::Read(stack, position));
    }
};

/// Small numbers are taken too.
template <LargeNumber T>
struct ScriptType<T> {
    // The sign survives the cast: -1 crosses as eight bytes of 255, and `Read` turns them back
    // into -1.
    static void Push(ScriptStack stack, T value) { stack.PushText(ToScriptBytes(static_cast<uint64_t>(value))); }
    static Fit Fits(ScriptStack stack, int position) {
        // Rated below `Exact`, so that a form taking an ordinary number wins when a script passes
        // one.
        if (stack.KindOf(position) == ScriptStack::Kind::Number) return Fit::Converts;
        std::string_view bytes;
        return stack.Text(position, bytes) && bytes.size() == 8 ? Fit::Exact : Fit::No;
    }
    static T Read(ScriptStack stack, int position) {
        double number = 0;
        std::string_view bytes;
        // Comes before the check for bytes, so that a number such as 12345678, whose text has 8
        // characters, is read by its value.
        if (stack.KindOf(position) == ScriptStack::Kind::Number) {
            stack.Number(position, number);
            return FromScriptNumber<T>(number);
        }
        if (!stack.Text(position, bytes) || bytes.size() != 8) {
            ThrowWrongKind(stack, position, "64-bit value (8 bytes)");
        }
        return static_cast<T>(FromScriptBytes(bytes));
    }
};

/// Texts and byte strings. Nothing reads as the empty text.
template <>
struct ScriptType<std::string_view> {
    static void Push(ScriptStack stack, std::string_view value) { stack.PushText(value); }
    static Fit Fits(ScriptStack stack, int position) {
        const auto kind = stack.KindOf(position);
        if (kind == ScriptStack::Kind::Text) return Fit::Exact;
        return kind == ScriptStack::Kind::Number || stack.IsNothing(position) ? Fit::Converts : Fit::No;
    }
    static std::string_view Read(ScriptStack stack, int position) {
        std::string_view text;
        if (!stack.Text(position, text) && !stack.IsNothing(position)) ThrowWrongKind(stack, position, "string");
        // The view doesn't own its characters. Code that keeps the text should read a
        // `std::string`, which copies it.
        return text;
    }
};

template <>
struct ScriptType<std::string> : ScriptType<std::string_view> {
    static std::string Read(ScriptStack stack, int position) {
        return std::string(ScriptType<std::string_view>::Read(stack, position));
    }
};

template <>
struct ScriptType<const char*> : ScriptType<std::string_view> {
    // Null crosses as nothing, because a text can't be made from a null pointer.
    static void Push(ScriptStack stack, const char* value) { value ? stack.PushText(value) : stack.PushNothing(); }
    static const char* Read(ScriptStack stack, int position) {
        // The length is lost here, so a text with a zero byte inside seems to end there.
        return ScriptType<std::string_view>::Read(stack, position).data();
    }
};

}  // namespace Quillory
