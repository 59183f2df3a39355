#include "engine/text/LineBreaks.h"

#include <string_view>

namespace Quillory {

namespace {

constexpr std::u32string_view kNeverFirst = U"!%),.:;?]}·’”…、。々〉》」』】〕〗ー！％），．：；？］｝～";
constexpr std::u32string_view kNeverLast = U"([{‘“〈《「『【〔〖（［｛￥";

bool IsIdeographic(char32_t c) {
    return (c >= 0x2E80 && c <= 0x312F) || (c >= 0x3190 && c <= 0x9FFF) || (c >= 0xF900 && c <= 0xFAFF) ||
           (c >= 0xFF00 && c <= 0xFF60) || (c >= 0x20000 && c <= 0x3FFFF);
}

}  // namespace

bool IsBreakingSpace(char32_t character) {
    return character == U' ' || character == U'\t' || character == U'\r' || character == 0x200B || character == 0x3000;
}

bool MayBreakBetween(char32_t before, char32_t after) {
    if (IsBreakingSpace(after)) return false;
    if (IsBreakingSpace(before)) return true;
    // A line may end with a hyphen, but not with a minus sign.
    if (before == U'-') return after > U'9';
    if (!IsIdeographic(before) && !IsIdeographic(after)) return false;
    return kNeverFirst.find(after) == kNeverFirst.npos && kNeverLast.find(before) == kNeverLast.npos;
}

}  // namespace Quillory
