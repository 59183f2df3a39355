#pragma once

#include <typeinfo>
#include <utility>

#include "core/lua/binding/ScriptType.h"

namespace Quillory {

/// Whether the enumerators of `Enum` are flags that can be combined. Specialise this as true for such enumerations.
template <class Enum>
inline constexpr bool kScriptFlags = false;

/// Finds out which numbers are valid values of an enumeration. C++ can't list the enumerators. Therefore, a function
/// gets many numbers as template arguments, and its `__PRETTY_FUNCTION__` contains the enumerator's name for each valid
/// one. Other enumerators are only valid if they are exported as constants.
struct ScriptEnum {
    /// The numbers to test: first the `kConsecutive` numbers from -1 to 120, then powers of two.
    static constexpr int kConsecutive = 122;
    static constexpr int kCandidates = kConsecutive + 24;
    /// Returns the number that is tested at this position.
    static constexpr int Candidate(int index) {
        return index < kConsecutive ? index - 1 : 128 << (index - kConsecutive);
    }

    const std::type_info& type;
    /// Returns a text from the compiler that lists all tested numbers, such as "Colour::Red, (Colour)2". Valid values
    /// appear as names, invalid ones as numbers.
    const char* (*spelling)();
    /// The value of `kScriptFlags`.
    bool flags;
    /// Range of the underlying type.
    int64_t lowest, highest;

    bool Has(double number) const;
    /// Marks a number as valid. Called for enumerators that are exported as constants.
    void Add(int64_t value) const;
};

[[noreturn]] void ThrowNoMember(const std::type_info& type, double number);

template <auto... kCandidates>
const char* SpellEnumerators() {
    return __PRETTY_FUNCTION__;
}

template <class Enum, class = std::make_integer_sequence<int, ScriptEnum::kCandidates>>
extern const ScriptEnum kScriptEnum;
template <class Enum, int... kIndex>
inline constexpr ScriptEnum kScriptEnum<Enum, std::integer_sequence<int, kIndex...>>{
    typeid(Enum), &SpellEnumerators<static_cast<Enum>(ScriptEnum::Candidate(kIndex))...>, kScriptFlags<Enum>,
    std::numeric_limits<std::underlying_type_t<Enum>>::min(),
    sizeof(Enum) < 8 ? int64_t(std::numeric_limits<std::underlying_type_t<Enum>>::max()) : INT64_MAX};

/// A protocol enumeration, whose members are listed in the schema.
template <class Enum>
concept ListedEnum = requires(Enum value) { SchemaOf(value).Find(0); };

template <class T>
    requires std::is_enum_v<T>
struct ScriptType<T> {
    static void Push(ScriptStack stack, T value) { stack.PushNumber(static_cast<double>(value)); }
    static Fit Fits(ScriptStack stack, int position) { return WholeNumberFits(stack, position); }
    static T Read(ScriptStack stack, int position) { return FromNumber(ReadNumber(stack, position)); }

    /// Converts a number to an enumerator. Throws `Error` if there is no enumerator with this value.
    static T FromNumber(double number) {
        bool isMember;
        if constexpr (ListedEnum<T>) {
            // An enumeration of the protocol, whose schema lists the enumerators.
            isMember = number == ToInt(number) && SchemaOf(T()).Find(ToInt(number));
        } else {
            // Any other enumeration. `ScriptEnum` explains how it knows the enumerators.
            isMember = kScriptEnum<T>.Has(number);
        }
        if (!isMember) ThrowNoMember(typeid(T), number);
        return static_cast<T>(ToLong(number));
    }
};

}  // namespace Quillory
