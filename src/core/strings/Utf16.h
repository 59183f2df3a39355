#pragma once

#include <string>
#include <string_view>

namespace Quillory {

// The system's texts are UTF-8. What counts or cuts characters does so in UTF-16 units, as the servers and the scripts'
// limits do.

/// The UTF-16 units of a text; each broken sequence becomes one U+FFFD.
std::u16string ToUtf16(std::string_view text);
/// The text of UTF-16 units; half a surrogate pair becomes U+FFFD.
std::string ToUtf8(std::u16string_view units);

/// Appends a character as one unit or as a pair; U+FFFD for what is no character.
void AppendUtf16(std::u16string& units, char32_t code);

// clang-format off
constexpr bool IsHighSurrogate(char16_t unit) { return (unit & 0xFC00) == 0xD800; }
constexpr bool IsLowSurrogate(char16_t unit) { return (unit & 0xFC00) == 0xDC00; }
constexpr bool IsSurrogate(char16_t unit) { return (unit & 0xF800) == 0xD800; }
// clang-format on

/// The lower case of this unit alone; the same in every language.
char16_t ToLower(char16_t unit);
/// Whether the unit is a digit of any script or another numeral, such as a Roman one or a fraction.
bool IsNumeral(char16_t unit);

}  // namespace Quillory
