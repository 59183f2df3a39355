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
    unsigned rgb = 0;
    if (colour.size() < 7 || colour[0] != '#' ||
        std::from_chars(&colour[1], &colour[6] + 1, rgb, 16).ec != std::errc()) {
        return std::string(kPlainColour);
    }
    return "\x1b[38;2;" + std::to_string(rgb >> 16) + ";" + std::to_string(rgb >> 8 & 255) + ";" +
           std::to_string(rgb & 255) + "m";
}

/// Returns the length in bytes of the control character at the start of `text`, or 0 if there is none. Terminals also
/// obey U+0080 to U+009F, which take two bytes in UTF-8.
size_t ControlAt(std::string_view text) {
    const auto byte = [&](size_t i) { return i < text.size() ? static_cast<unsigned char>(text[i]) : 0; };
    if (byte(0) == 0xC2 && byte(1) >= 0x80 && byte(1) < 0xA0) return 2;
    return text[0] != '\n' && text[0] != '\t' && (byte(0) < ' ' || byte(0) == 0x7F);
}

/// Moves the next byte or control character from `text` to `out`. Control characters are escaped, for example as
/// "\x1b".
void ShowNext(std::string_view& text, std::string& out) {
    constexpr const char* kDigits = "0123456789abcdef";
    const size_t size = ControlAt(text);
    const char last = text[std::max<size_t>(size, 1) - 1];
    if (size == 0) out += last;
    else out.append("\\x") += {kDigits[last >> 4 & 15], kDigits[last & 15]};
    text.remove_prefix(std::max<size_t>(size, 1));
}

}  // namespace

std::string Plain(std::string_view text) {
    std::string result;
    while (!text.empty()) ShowNext(text, result);
    return result;
}

std::string Render(std::string_view text, bool colours) {
    constexpr std::string_view kOpen = "<color=", kClose = "</color>";
    constexpr size_t kMaxTagLength = 24;
    std::string result;
    std::vector<std::string> open;
    while (!text.empty()) {
        const size_t end = text.starts_with(kOpen) ? text.substr(0, kMaxTagLength).find('>') : text.npos;
        if (end != text.npos) {
            open.push_back(EscapeOf(text.substr(kOpen.size(), end - kOpen.size())));
            text.remove_prefix(end + 1);
        } else if (text.starts_with(kClose) && !open.empty()) {
            open.pop_back();
            text.remove_prefix(kClose.size());
        } else {
            ShowNext(text, result);
            continue;
        }
        if (colours) result += open.empty() ? kPlainColour : open.back();
    }
    if (colours && !open.empty()) result += kPlainColour;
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
