#include "engine/base/Console.h"

#include <sys/stat.h>
#include <unistd.h>

#include <charconv>
#include <cstdio>
#include <vector>

namespace Quillory::Console {

namespace {

constexpr std::string_view kPlainColour = "\x1b[39m";

/// Returns the escape sequence for a colour name or "#RRGGBB".
std::string EscapeOf(std::string_view colour) {
    constexpr std::pair<std::string_view, int> kNamed[] = {
        {"red", 31},     {"green", 32}, {"lime", 92},  {"yellow", 33}, {"orange", 33}, {"blue", 34},
        {"magenta", 35}, {"cyan", 36},  {"white", 97}, {"gray", 90},   {"grey", 90}};
    for (const auto& [name, code] : kNamed) {
        if (name == colour) return "\x1b[" + std::to_string(code) + "m";
    }
    if (colour.size() < 7 || colour[0] != '#') return std::string(kPlainColour);
    const char* digits = &colour[1];
    unsigned rgb = 0;
    if (std::from_chars(digits, digits + 6, rgb, 16).ec != std::errc()) return std::string(kPlainColour);
    return "\x1b[38;2;" + std::to_string(rgb >> 16) + ";" + std::to_string(rgb >> 8 & 255) + ";" +
           std::to_string(rgb & 255) + "m";
}

/// Returns the length in bytes of the control character at the start of `text`, or 0 if there is none. Terminals also
/// obey U+0080 to U+009F, which take two bytes in UTF-8.
size_t ControlAt(std::string_view text) {
    const auto byte = [&](size_t i) { return i < text.size() ? static_cast<unsigned char>(text[i]) : 0; };
    if (byte(0) == 0xC2 && byte(1) >= 0x80 && byte(1) < 0xA0) return 2;
    // Line feeds and tabs are control characters, too, but are allowed in the log.
    if (text[0] == '\n' || text[0] == '\t') return 0;
    return byte(0) < ' ' || byte(0) == 0x7F ? 1 : 0;
}

/// Moves the next byte or control character from `text` to `out`. Control characters are escaped, for example as
/// "\x1b".
void MoveNextEscaped(std::string_view& text, std::string& out) {
    const size_t controlSize = ControlAt(text);
    if (controlSize == 0) {
        out += text[0];
        text.remove_prefix(1);
        return;
    }
    // If the control character has two bytes, the second one is its code: U+0085 is stored as C2 85.
    const char code = text[controlSize - 1];
    constexpr const char* kHexDigits = "0123456789abcdef";
    out += "\\x";
    out += kHexDigits[code >> 4 & 15];
    out += kHexDigits[code & 15];
    text.remove_prefix(controlSize);
}

}  // namespace

std::string Plain(std::string_view text) {
    std::string result;
    while (!text.empty()) MoveNextEscaped(text, result);
    return result;
}

std::string Render(std::string_view text, bool colours) {
    constexpr std::string_view kOpen = "<color=", kClose = "</color>";
    constexpr size_t kMaxTagLength = 24;
    std::string result;
    // Tags can be nested. Contains the escape sequences of all tags that are open, the innermost last.
    std::vector<std::string> openColours;
    while (!text.empty()) {
        const size_t tagEnd = text.starts_with(kOpen) ? text.substr(0, kMaxTagLength).find('>') : text.npos;
        if (tagEnd != text.npos) {
            openColours.push_back(EscapeOf(text.substr(kOpen.size(), tagEnd - kOpen.size())));
            text.remove_prefix(tagEnd + 1);
        } else if (text.starts_with(kClose) && !openColours.empty()) {
            openColours.pop_back();
            text.remove_prefix(kClose.size());
        } else {
            MoveNextEscaped(text, result);
            continue;
        }
        // A tag was opened or closed: switch to the colour that applies from here.
        if (colours) result += openColours.empty() ? kPlainColour : openColours.back();
    }
    if (colours && !openColours.empty()) result += kPlainColour;
    return result;
}

void Write(std::string_view text) {
    const std::string rendered = Render(text, ::isatty(STDERR_FILENO));
    std::fwrite(rendered.data(), 1, rendered.size(), stderr);
}

bool SharesStandardOutput() {
    struct stat output {
    }, log{};
    return ::fstat(STDOUT_FILENO, &output) == 0 && ::fstat(STDERR_FILENO, &log) == 0 && output.st_dev == log.st_dev &&
           output.st_ino == log.st_ino;
}

}  // namespace Quillory::Console
