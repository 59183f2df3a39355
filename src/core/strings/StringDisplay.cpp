#include "core/strings/StringUtility.h"
#include "core/strings/Utf16.h"
#include "engine/base/Format.h"
#include "engine/text/Label.h"

namespace Quillory {

namespace {

constexpr char16_t kBox = u'□';

bool IsLineOrTab(char16_t unit) {
    return unit == u'\n' || unit == u'\r' || unit == u'\t';
}

/// Replaces two adjacent "□" with a single one. A character beyond U+FFFF consists of two UTF-16 units, each of which
/// has been replaced with a "□".
std::string JoinBoxes(const std::u16string& units) {
    std::u16string joined;
    for (size_t i = 0; i < units.size(); ++i) {
        joined += units[i];
        if (units[i] == kBox && i + 1 < units.size() && units[i + 1] == kBox) ++i;
    }
    return ToUtf8(joined);
}

/// Returns the character's advance width in pixels; 0 if the font doesn't have the character.
int Advance(const Label& text, char16_t unit) {
    const auto glyph = text.GetFont().GetGlyph(unit, ToInt(text.FontSize()), text.Style());
    return glyph ? glyph->advance : 0;
}

std::string Shorten(const std::string& str, int32_t limit) {
    const std::u16string units = ToUtf16(str);
    int64_t width = 0;
    for (size_t i = 0; i < units.size(); ++i) {
        width += StringUtility::GetByteLength(units[i]);
        if (width <= limit) continue;
        size_t length = i > 0 ? i - 1 : 0;
        if (length > 0 && IsHighSurrogate(units[length - 1])) --length;
        return ToUtf8(units.substr(0, length)) + "...";
    }
    return str;
}

}  // namespace

std::string StringUtility::GetDisplayName(const std::string& str, const Label* textComp, int32_t limitNum) {
    return textComp ? Shorten(ReplaceCantDisplayChar(str, textComp), limitNum) : str;
}

std::string StringUtility::GetLimitStr(const std::string& str, int32_t limitCharNum) {
    return Shorten(str, limitCharNum);
}

bool StringUtility::CanDisplay(char16_t c, const Label* textComp) {
    return textComp && Advance(*textComp, c) > 0;
}

std::string StringUtility::ReplaceCantDisplayChar(const std::string& str, const Label* textComp) {
    if (!textComp) return str;
    std::u16string units = ToUtf16(str);
    bool replaced = false;
    for (char16_t& unit : units) {
        if (IsLineOrTab(unit) || Advance(*textComp, unit) >= 1) continue;
        unit = kBox;
        replaced = true;
    }
    return replaced ? JoinBoxes(units) : str;
}

std::string StringUtility::ReplaceInvalidChar(std::string_view text) {
    std::u16string units = ToUtf16(text);
    std::replace_if(units.begin(), units.end(), IsSurrogate, kBox);
    return JoinBoxes(units);
}

int StringUtility::IsEmoji(std::u16string_view str, size_t idx) {
    if (idx + 1 >= str.size()) return 0;
    const char16_t unit = str[idx], next = str[idx + 1];
    constexpr char16_t kKeycap = 0x20E3;
    if (next == kKeycap) return 2;
    if (!IsHighSurrogate(unit) || !IsLowSurrogate(next)) return 0;
    const char32_t code = 0x10000 + ((unit & 0x3FF) << 10 | (next & 0x3FF));
    return code >= 0x1D000 && code <= 0x1F77F ? 2 : 0;
}

std::string StringUtility::ReplaceEmoji(const std::string& str) {
    std::u16string units = ToUtf16(str);
    bool replaced = false;
    for (size_t i = 0; i < units.size(); ++i) {
        if (IsLineOrTab(units[i]) || !IsEmoji(units, i)) continue;
        units[i] = units[i + 1] = kBox;
        replaced = true;
        ++i;
    }
    return replaced ? JoinBoxes(units) : str;
}

std::string StringUtility::CutOffDisableChar(const std::string& str) {
    const size_t firstInvalid = str.find("\uFFFD");
    return firstInvalid == str.npos ? str : str.substr(0, firstInvalid) + "...";
}

std::string StringUtility::ClipFloatString(float number) {
    // Rounds half away from zero. Adding 0 turns -0 into 0.
    const std::string text = Format("{0:F1}", std::round(number * 10.0) / 10 + 0.0);
    return text.ends_with(".0") ? text.substr(0, text.size() - 2) : text;
}

}  // namespace Quillory
