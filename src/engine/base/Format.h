#pragma once

#include <concepts>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace Quillory {

/// One value for a "{0}" text. Refers to the text that it was made from.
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

/// Puts the arguments into "{0}", "{1,5}" (at the right of 5 places; -5: at the left) and, with a form for numbers,
/// "{2:F2}": D, F, N, P and X, or a pattern such as "00:00" and "#,##0.##". A text that does not fit the arguments
/// comes back as it stands; never throws.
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
