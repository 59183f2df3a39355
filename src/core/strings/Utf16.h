#pragma once

#include <string>
#include <string_view>

namespace Quillory {

// Strings are UTF-8. Code that counts or truncates characters uses UTF-16 units, like the servers and the limits in
// scripts.

/// Converts UTF-8 to UTF-16. Invalid sequences become U+FFFD.
std::u16string ToUtf16(std::string_view text);
/// Converts UTF-16 to UTF-8. Unpaired surrogates become U+FFFD.
std::string ToUtf8(std::u16string_view units);

/// Appends a character as one unit or a surrogate pair. Appends U+FFFD if `code` is out of range.
void AppendUtf16(std::u16string& units, char32_t code);

// clang-format off
constexpr bool IsHighSurrogate(char16_t unit) { return (unit & 0xFC00) == 0xD800; }
constexpr bool IsLowSurrogate(char16_t unit) { return (unit & 0xFC00) == 0xDC00; }
constexpr bool IsSurrogate(char16_t unit) { return (unit & 0xF800) == 0xD800; }
// clang-format on
/// Returns the character that a high and a low surrogate represent together.
constexpr char32_t FromSurrogates(char16_t high, char16_t low) {
    return 0x10000 + ((high & 0x3FF) << 10 | (low & 0x3FF));
}

/// Converts a single UTF-16 unit to lower case, regardless of the language.
char16_t ToLower(char16_t unit);
/// Whether the unit is a numeral in any writing system: a digit, a fraction, a Roman numeral or the like.
bool IsNumeral(char16_t unit);

}  // namespace Quillory
