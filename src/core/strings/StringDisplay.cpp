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

/// Converts a text to UTF-8, and replaces two adjacent "□" with a single one: a character beyond U+FFFF consists of two
/// UTF-16 units, each of which has been replaced with a "□".
std::string ToUtf8JoiningBoxes(const std::u16string& units) {
    std::u16string joined;
    for (size_t i = 0; i < units.size(); ++i) {
        joined += units[i];
        if (units[i] == kBox && i + 1 < units.size() && units[i + 1] == kBox) ++i;
    }
    return ToUtf8(joined);
}

/// Returns the text unchanged if its width is at most `limit`, where ASCII characters count as 1 and all others as 2.
/// Otherwise, truncates it and appends "...", which can exceed the limit.
std::string Shorten(const std::string& str, int32_t limit) {
    const std::u16string units = ToUtf16(str);
    int64_t width = 0;
    for (size_t i = 0; i < units.size(); ++i) {
        width += StringUtility::GetByteLength(units[i]);
        if (width <= limit) continue;
        // Cut off the unit that exceeds the limit, and also the one before it.
        size_t length = i > 0 ? i - 1 : 0;
        const bool endsInsideCharacter = length > 0 && IsHighSurrogate(units[length - 1]);
        if (endsInsideCharacter) --length;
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
    if (!textComp) return false;
    const auto glyph = textComp->GetFont().GetGlyph(c, ToInt(textComp->FontSize()), textComp->Style());
    return glyph && glyph->advance > 0;
}

std::string StringUtility::ReplaceCantDisplayChar(const std::string& str, const Label* textComp) {
    if (!textComp) return str;
    std::u16string units = ToUtf16(str);
    bool replaced = false;
    for (char16_t& unit : units) {
        if (IsLineOrTab(unit) || CanDisplay(unit, textComp)) continue;
        unit = kBox;
        replaced = true;
    }
    // A character with two units now has two boxes. Turn them into one. The same happens to two adjacent characters
    // with one unit each.
    return replaced ? ToUtf8JoiningBoxes(units) : str;
}

std::string StringUtility::ReplaceInvalidChar(std::string_view text) {
    std::u16string units = ToUtf16(text);
    std::replace_if(units.begin(), units.end(), IsSurrogate, kBox);
    return ToUtf8JoiningBoxes(units);
}

int StringUtility::IsEmoji(std::u16string_view str, size_t idx) {
    constexpr int kNoEmoji = 0, kEmojiLength = 2;
    if (idx + 1 >= str.size()) return kNoEmoji;
    const char16_t unit = str[idx], next = str[idx + 1];

    // A character such as "1", followed by a symbol that draws a key around it.
    constexpr char16_t kKeycap = 0x20E3;
    if (next == kKeycap) return kEmojiLength;

    // A character beyond U+FFFF. The range is only an approximation: it also contains symbols such as musical notes,
    // and newer emoji are outside.
    if (!IsHighSurrogate(unit) || !IsLowSurrogate(next)) return kNoEmoji;
    const char32_t code = FromSurrogates(unit, next);
    constexpr char32_t kFirstSymbol = 0x1D000, kLastSymbol = 0x1F77F;
    return code >= kFirstSymbol && code <= kLastSymbol ? kEmojiLength : kNoEmoji;
}

std::string StringUtility::ReplaceEmoji(const std::string& str) {
    std::u16string units = ToUtf16(str);
    bool replaced = false;
    for (size_t i = 0; i < units.size(); ++i) {
        // Keep line breaks and tabs, even if a symbol follows that would turn a digit into an emoji.
        if (IsLineOrTab(units[i]) || !IsEmoji(units, i)) continue;
        // Every emoji has two units. `ToUtf8JoiningBoxes` turns each pair of boxes into one.
        units[i] = units[i + 1] = kBox;
        replaced = true;
        ++i;
    }
    return replaced ? ToUtf8JoiningBoxes(units) : str;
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
