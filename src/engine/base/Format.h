#pragma once

#include <concepts>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace Quillory {

/// A value for a placeholder such as "{0}". Strings are referenced, not copied.
struct FormatArgument {
    enum class Kind { Bool, Signed, Unsigned, Float, Double, Text };

    FormatArgument(bool value) : kind(Kind::Bool), number(value) {}
    template <std::signed_integral T>
    FormatArgument(T value) : kind(Kind::Signed), number(value) {}
    template <std::unsigned_integral T>
    FormatArgument(T value) : kind(Kind::Unsigned), number(static_cast<int64_t>(value)) {}
    FormatArgument(float value) : kind(Kind::Float), real(value) {}
    FormatArgument(double value) : kind(Kind::Double), real(value) {}
    FormatArgument(std::string_view value) : kind(Kind::Text), text(value) {}
    FormatArgument(const std::string& value) : kind(Kind::Text), text(value) {}
    FormatArgument(const char* value) : kind(Kind::Text), text(value ? value : "") {}
    template <class T>
        requires std::is_enum_v<T>
    FormatArgument(T value) : kind(Kind::Signed), number(static_cast<int64_t>(value)) {}

    Kind kind;
    union {
        int64_t number;
        double real;
        std::string_view text;
    };
};

/// Replaces the placeholders in a string. "{0}" stands for the first argument. "{1,5}" pads the second argument to 5
/// characters and aligns it right, "{1,-5}" left. "{2:F2}" formats a number, either with D, F, N, P or X and a number
/// of digits, or with a pattern such as "00:00" or "#,##0.##". If a placeholder is malformed or has no argument, the
/// string is returned unchanged. Never throws.
std::string FormatText(std::string_view text, std::span<const FormatArgument> arguments) noexcept;

template <class... Arguments>
std::string Format(std::string_view text, const Arguments&... arguments) {
    if constexpr (sizeof...(Arguments) == 0) {
        return std::string(text);
    } else {
        const FormatArgument list[] = {FormatArgument(arguments)...};
        return FormatText(text, list);
    }
}

}  // namespace Quillory
