#include "engine/base/Console.h"

#include <sys/stat.h>
#include <unistd.h>

#include <charconv>
#include <cstdio>
#include <vector>

namespace Quillory::Console {

namespace {

constexpr std::string_view kPlainColour = "\x1b[39m";

/// Of a name or "#RRGGBB".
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

}  // namespace

std::string Render(std::string_view text, bool colours) {
    constexpr std::string_view kOpen = "<color=", kClose = "</color>";
    constexpr size_t kLongestTag = 24;
    std::string shown;
    std::vector<std::string> open;
    while (!text.empty()) {
        const size_t end = text.starts_with(kOpen) ? text.substr(0, kLongestTag).find('>') : text.npos;
        if (end != text.npos) {
            open.push_back(EscapeOf(text.substr(kOpen.size(), end - kOpen.size())));
            text.remove_prefix(end + 1);
        } else if (text.starts_with(kClose) && !open.empty()) {
            open.pop_back();
            text.remove_prefix(kClose.size());
        } else {
            shown += text.front();
            text.remove_prefix(1);
            continue;
        }
        if (colours) shown += open.empty() ? kPlainColour : open.back();
    }
    if (colours && !open.empty()) shown += kPlainColour;
    return shown;
}

void Write(std::string_view text) {
    const std::string shown = Render(text, ::isatty(STDERR_FILENO));
    std::fwrite(shown.data(), 1, shown.size(), stderr);
}

bool SharesStandardOutput() {
    struct stat output {
    }, log{};
    return ::fstat(STDOUT_FILENO, &output) == 0 && ::fstat(STDERR_FILENO, &log) == 0 && output.st_dev == log.st_dev &&
           output.st_ino == log.st_ino;
}

}  // namespace Quillory::Console
