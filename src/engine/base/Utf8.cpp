#include "engine/base/Utf8.h"

namespace Quillory {

char32_t TakeCharacter(std::string_view& text) {
    constexpr char32_t kReplacement = 0xFFFD;
    const auto lead = static_cast<uint8_t>(text[0]);
    text.remove_prefix(1);
    if (lead < 0x80) return lead;
    if (lead < 0xC2 || lead > 0xF4) return kReplacement;
    const int following = lead < 0xE0 ? 1 : lead < 0xF0 ? 2 : 3;
    char32_t code = lead & (0x3F >> following);
    // For some lead bytes, the second byte has a smaller range. This excludes overlong encodings, surrogates and codes
    // above U+10FFFF.
    uint8_t low = lead == 0xE0 ? 0xA0 : lead == 0xF0 ? 0x90 : 0x80;
    uint8_t high = lead == 0xED ? 0x9F : lead == 0xF4 ? 0x8F : 0xBF;
    for (int i = 0; i < following; ++i) {
        const uint8_t next = text.empty() ? 0 : text[0];
        if (next < low || next > high) return kReplacement;
        code = code << 6 | (next & 0x3F);
        text.remove_prefix(1);
        low = 0x80;
        high = 0xBF;
    }
    return code;
}

void AppendCharacter(std::string& text, char32_t code) {
    const auto following = [&](int shift) { text += static_cast<char>(0x80 | (code >> shift & 0x3F)); };
    if (code < 0x80) {
        text += static_cast<char>(code);
    } else if (code < 0x800) {
        text += static_cast<char>(0xC0 | code >> 6);
        following(0);
    } else if (code < 0x10000) {
        text += static_cast<char>(0xE0 | code >> 12);
        following(6);
        following(0);
    } else {
        text += static_cast<char>(0xF0 | code >> 18);
        following(12);
        following(6);
        following(0);
    }
}

}  // namespace Quillory
