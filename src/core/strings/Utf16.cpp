#include "core/strings/Utf16.h"

#include <clocale>
#include <cwctype>

#include "engine/base/Utf8.h"

namespace Quillory {

namespace {

constexpr char32_t kReplacement = 0xFFFD;

std::vector<char16_t> MakeLowerCase() {
    std::vector<char16_t> lower(0x10000);
    const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    for (wint_t unit = 0; unit < lower.size(); ++unit) {
        const wint_t mapped = unicode ? towlower_l(unit, unicode) : std::towlower(unit);
        lower[unit] = mapped < lower.size() ? mapped : unit;
    }
    if (unicode) freelocale(unicode);
    return lower;
}

}  // namespace

void AppendUtf16(std::u16string& units, char32_t code) {
    if (code < 0x10000) {
        units += static_cast<char16_t>(code);
    } else if (code < 0x110000) {
        // The high and the low surrogate contain 10 bits each.
        const char32_t bits = code - 0x10000;
        units += static_cast<char16_t>(0xD800 | bits >> 10);
        units += static_cast<char16_t>(0xDC00 | (bits & 0x3FF));
    } else {
        units += static_cast<char16_t>(kReplacement);
    }
}

std::u16string ToUtf16(std::string_view text) {
    std::u16string units;
    units.reserve(text.size());
    while (!text.empty()) AppendUtf16(units, TakeCharacter(text));
    return units;
}

std::string ToUtf8(std::u16string_view units) {
    std::string text;
    text.reserve(units.size());
    for (size_t i = 0; i < units.size(); ++i) {
        const char16_t unit = units[i];
        if (!IsSurrogate(unit)) {
            AppendCharacter(text, unit);
        } else if (IsHighSurrogate(unit) && i + 1 < units.size() && IsLowSurrogate(units[i + 1])) {
            AppendCharacter(text, FromSurrogates(unit, units[i + 1]));
            ++i;
        } else {
            AppendCharacter(text, kReplacement);
        }
    }
    return text;
}

char16_t ToLower(char16_t unit) {
    static const std::vector<char16_t> lower = MakeLowerCase();
    return lower[unit];
}

}  // namespace Quillory
