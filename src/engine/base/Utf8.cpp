#include "engine/base/Utf8.h"

namespace Quillory {

char32_t TakeCharacter(std::string_view& text) {
    constexpr char32_t kReplacement = 0xFFFD;
    const auto lead = static_cast<uint8_t>(text[0]);
    text.remove_prefix(1);
    if (lead < 0x80) return lead;
    if (lead < 0xC2 || lead > 0xF4) return kReplacement;

    // The first byte determines how many others follow: C2 to DF one, E0 to EF two, F0 to F4 three. Each of them is
    // from 80 to BF, and contains 6 bits of the code. The first byte contains the highest bits.
    int following = 3;
    if (lead < 0xE0) following = 1;
    else if (lead < 0xF0) following = 2;
    char32_t code = lead & (0x3F >> following);

    uint8_t low = 0x80, high = 0xBF;
    // The second byte has a smaller range after these bytes.
    if (lead == 0xE0) low = 0xA0;   // Excludes codes that have a shorter encoding.
    if (lead == 0xED) high = 0x9F;  // Excludes surrogates.
    if (lead == 0xF0) low = 0x90;   // Excludes codes that have a shorter encoding.
    if (lead == 0xF4) high = 0x8F;  // Excludes codes above U+10FFFF.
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
    // Except for the first one, each byte contains 6 bits of the code: those that start at the bit `shift`.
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
