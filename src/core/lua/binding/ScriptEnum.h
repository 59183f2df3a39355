#pragma once

#include <typeinfo>
#include <utility>

#include "core/lua/binding/ScriptType.h"

namespace Quillory {

/// Whether members of the enumeration may be combined with "or"; set it for such a one.
template <class Enum>
inline constexpr bool kScriptFlags = false;

/// Which numbers a script may give for an enumeration: the members that the compiler names among the values that it is
/// asked about, and those that are exported as constants.
struct ScriptEnum {
    /// How many numbers in a row the compiler is asked about, from -1 to 120; powers of two follow.
    static constexpr int kRow = 122;
    static constexpr int kProbes = kRow + 24;
    static constexpr int Probe(int index) { return index < kRow ? index - 1 : 128 << (index - kRow); }

    const std::type_info& type;
    /// The probes as the compiler prints them: "Colour::Red, (Colour)2".
    const char* (*spelling)();
    bool flags;
    /// The least and the greatest value that the type can hold at all.
    int64_t lowest, highest;

    bool Has(double number) const;
    /// Makes a further number a member.
    void Add(int64_t value) const;
};

[[noreturn]] void ThrowNoMember(const std::type_info& type, double number);

template <auto... kProbes>
const char* SpellEnumerators() {
    return __PRETTY_FUNCTION__;
}

template <class Enum, class = std::make_integer_sequence<int, ScriptEnum::kProbes>>
extern const ScriptEnum kScriptEnum;
template <class Enum, int... kIndex>
inline constexpr ScriptEnum kScriptEnum<Enum, std::integer_sequence<int, kIndex...>>{
    typeid(Enum), &SpellEnumerators<static_cast<Enum>(ScriptEnum::Probe(kIndex))...>, kScriptFlags<Enum>,
    std::numeric_limits<std::underlying_type_t<Enum>>::min(),
    sizeof(Enum) < 8 ? int64_t(std::numeric_limits<std::underlying_type_t<Enum>>::max()) : INT64_MAX};

/// The protocol's enumerations bring the list of their members.
template <class Enum>
concept ListedEnum = requires(Enum value) { SchemaOf(value).Find(0); };

template <class T>
    requires std::is_enum_v<T>
struct ScriptType<T> {
    static void Push(ScriptStack stack, T value) { stack.PushNumber(static_cast<double>(value)); }
    static Fit Fits(ScriptStack stack, int position) { return WholeNumberFits(stack, position); }
    static T Read(ScriptStack stack, int position) { return FromNumber(ReadNumber(stack, position)); }

    /// The member with that number; throws for a number that is none.
    static T FromNumber(double number) {
        bool known;
        if constexpr (ListedEnum<T>) {
            known = number == ToInt(number) && SchemaOf(T()).Find(ToInt(number));
        } else {
            known = kScriptEnum<T>.Has(number);
        }
        if (!known) ThrowNoMember(typeid(T), number);
        return static_cast<T>(ToLong(number));
    }
};

}  // namespace Quillory
