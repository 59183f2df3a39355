#include "engine/base/Format.h"

#include <charconv>
#include <fmt/format.h>

#include "engine/base/FormatInto.h"

namespace Quillory {

namespace {

/// What stands between two braces: "2" or "2:D3".
struct Placeholder {
    size_t index = 0;
    char form = 0;
    int width = 0;
};

bool ReadPlaceholder(std::string_view text, Placeholder& result) {
    const char* end = text.data() + text.size();
    auto [next, failure] = std::from_chars(text.data(), end, result.index);
    if (failure != std::errc() || result.index > 99) return false;
    if (next == end) return true;
    if (*next++ != ':' || next == end) return false;
    result.form = *next & ~0x20;
    if (++next == end) return result.form == 'D' || result.form == 'F' || result.form == 'X';
    auto [last, wrong] = std::from_chars(next, end, result.width);
    return wrong == std::errc() && last == end && result.width >= 0 && result.width <= 99;
}

bool AppendNumber(std::string& out, int64_t number, bool isSigned, const Placeholder& place) {
    auto to = std::back_inserter(out);
    switch (place.form) {
        case 0: isSigned ? fmt::format_to(to, "{}", number) : fmt::format_to(to, "{}", uint64_t(number)); return true;
        case 'D': fmt::format_to(to, "{:0{}}", number, place.width + (number < 0)); return true;
        case 'X': fmt::format_to(to, "{:0{}X}", uint64_t(number), place.width); return true;
        case 'F': fmt::format_to(to, "{:.{}f}", double(number), place.width ? place.width : 2); return true;
        default: return false;
    }
}

bool Append(std::string& out, const FormatArgument& value, const Placeholder& place) {
    using Kind = FormatArgument::Kind;
    auto to = std::back_inserter(out);
    switch (value.kind) {
        case Kind::Text: out += value.text; return true;
        case Kind::Bool: out += value.number ? "True" : "False"; return true;
        case Kind::Signed: return AppendNumber(out, value.number, true, place);
        case Kind::Unsigned: return AppendNumber(out, value.number, false, place);
        case Kind::Float:
        case Kind::Double:
            if (place.form == 'F') fmt::format_to(to, "{:.{}f}", value.real, place.width ? place.width : 2);
            else if (place.form) return false;
            else if (value.kind == Kind::Float) fmt::format_to(to, "{}", float(value.real));
            else fmt::format_to(to, "{}", value.real);
            return true;
    }
    return false;
}

bool AppendAll(std::string& out, std::string_view text, std::span<const FormatArgument> arguments) {
    for (size_t i = 0; i < text.size(); ++i) {
        const char letter = text[i];
        if (letter != '{' && letter != '}') {
            out += letter;
        } else if (i + 1 < text.size() && text[i + 1] == letter) {
            out += letter;
            ++i;
        } else {
            const size_t end = text.find('}', i);
            Placeholder place;
            if (letter == '}' || end == text.npos || !ReadPlaceholder(text.substr(i + 1, end - i - 1), place) ||
                place.index >= arguments.size() || !Append(out, arguments[place.index], place)) {
                return false;
            }
            i = end;
        }
    }
    return true;
}

}  // namespace

void FormatInto(std::string& out, std::string_view text, std::span<const FormatArgument> arguments) {
    out.clear();
    if (!AppendAll(out, text, arguments)) out = text;
}

std::string FormatText(std::string_view text, std::span<const FormatArgument> arguments) noexcept {
    try {
        std::string out;
        out.reserve(text.size() + 16 * arguments.size());
        if (AppendAll(out, text, arguments)) return out;
    } catch (...) {
        // Falls through to the plain text.
    }
    return std::string(text);
}

}  // namespace Quillory
