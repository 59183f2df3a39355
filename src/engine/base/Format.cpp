#include "engine/base/Format.h"

#include <charconv>
#include <fmt/format.h>

#include "engine/base/FormatInto.h"

namespace Quillory {

namespace {

/// The content of a placeholder's braces, such as "2", "2:D3", "2,-5" or "2,8:#,##0.0".
struct Placeholder {
    size_t index = 0;
    /// Minimum number of characters. Negative widths align the text left.
    int width = 0;
    std::string_view format;
};

constexpr int kMaxNumber = 99;

/// Removes the number at the start of `text` and stores it in `number`. Returns false if the text doesn't start with a
/// number.
template <class Number>
bool TakeNumber(std::string_view& text, Number& number) {
    const auto [next, failure] = std::from_chars(text.data(), text.data() + text.size(), number);
    text.remove_prefix(next - text.data());
    return failure == std::errc();
}

bool ReadPlaceholder(std::string_view text, Placeholder& result) {
    if (!TakeNumber(text, result.index) || result.index > kMaxNumber) return false;
    if (text.starts_with(',')) {
        text.remove_prefix(std::min(text.find_first_not_of(' ', 1), text.size()));
        if (!TakeNumber(text, result.width) || std::abs(result.width) > kMaxNumber) return false;
    }
    if (text.empty()) return true;
    result.format = text.substr(1);
    return text[0] == ':' && !result.format.empty();
}

/// A number, split into its sign and absolute value.
struct Magnitude {
    explicit Magnitude(const FormatArgument& value) {
        using Kind = FormatArgument::Kind;
        if (value.kind == Kind::Signed || value.kind == Kind::Unsigned) {
            isInteger = true;
            negative = value.kind == Kind::Signed && value.number < 0;
            whole = negative ? 0 - uint64_t(value.number) : uint64_t(value.number);
            real = double(whole);
        } else {
            negative = value.real < 0;
            real = std::abs(value.real);
        }
    }

    /// Returns the absolute value with the given number of decimals.
    std::string Text(int decimals) const {
        if (!isInteger || decimals > 0) return fmt::format("{:.{}f}", real, decimals);
        return fmt::format("{}", whole);
    }

    bool isInteger = false, negative = false;
    uint64_t whole = 0;
    double real = 0;
};

bool IsDigitPlace(char letter) {
    return letter == '0' || letter == '#';
}

/// Formats an integer. Each "0" or "#" stands for one digit; the leftmost one also stands for all remaining digits. If
/// the number has too few digits, a zero is written for each remaining "0", and nothing for each remaining "#".
std::string IntegerByPattern(std::string_view pattern, std::string digits) {
    const size_t zeros = pattern.find('0');
    const size_t least = zeros == pattern.npos ? 0 : std::ranges::count_if(pattern.substr(zeros), &IsDigitPlace);
    if (digits == "0") digits.clear();
    if (digits.size() < least) digits.insert(0, least - digits.size(), '0');
    const size_t first = std::min(pattern.find_first_of("0#"), pattern.size());
    const bool grouped = pattern.find(',') != pattern.npos;
    std::string backwards;
    size_t written = 0;
    const auto show = [&] {
        if (grouped && written > 0 && written % 3 == 0) backwards += ',';
        backwards += digits[digits.size() - ++written];
    };
    for (size_t i = pattern.size(); i-- > 0;) {
        if (!IsDigitPlace(pattern[i])) {
            if (pattern[i] != ',') backwards += pattern[i];
        } else if (i == first) {
            while (written < digits.size()) show();
        } else if (written < digits.size()) {
            show();
        }
    }
    return {backwards.rbegin(), backwards.rend()};
}

/// Appends a number, formatted by a pattern such as "00:00", "#,##0" or "0.##%". Returns false if the pattern is
/// invalid.
bool AppendByPattern(std::string& out, Magnitude number, std::string_view pattern) {
    const size_t point = std::min(pattern.find('.'), pattern.size());
    const std::string_view whole = pattern.substr(0, point), part = pattern.substr(point);
    const auto decimals = static_cast<int>(std::ranges::count_if(part, &IsDigitPlace));
    if (decimals > kMaxNumber || (decimals == 0 && whole.find_first_of("0#") == whole.npos)) return false;
    if (pattern.find('%') != pattern.npos) {
        number.real *= 100;
        number.isInteger = false;
    }
    const std::string digits = number.Text(decimals);
    const size_t end = std::min(digits.find('.'), digits.size());
    std::string_view fraction = std::string_view(digits).substr(std::min(end + 1, digits.size()));
    const size_t lastZero = part.rfind('0');
    const size_t least = lastZero == part.npos ? 0 : std::ranges::count_if(part.substr(0, lastZero + 1), &IsDigitPlace);
    while (fraction.size() > least && fraction.ends_with('0')) fraction.remove_suffix(1);

    if (number.negative && digits.find_first_of("123456789") != digits.npos) out += '-';
    out += IntegerByPattern(whole, digits.substr(0, end));
    if (!fraction.empty()) out += '.';
    for (const char letter : part.substr(std::min<size_t>(part.size(), 1))) {
        if (!IsDigitPlace(letter)) {
            out += letter;
        } else if (!fraction.empty()) {
            out += fraction[0];
            fraction.remove_prefix(1);
        }
    }
    return true;
}

bool AppendNumber(std::string& out, const FormatArgument& value, std::string_view format) {
    const Magnitude number(value);
    auto to = std::back_inserter(out);
    int digits = -1;
    std::string_view rest = format.substr(1);
    const bool isLetter =
        rest.empty() || (TakeNumber(rest, digits) && rest.empty() && digits >= 0 && digits <= kMaxNumber);
    if (!isLetter) return AppendByPattern(out, number, format);
    const int decimals = digits < 0 ? 2 : digits;
    const std::string_view sign = number.negative ? "-" : "";
    switch (format[0] & ~0x20) {
        case 'D':
            if (number.isInteger) fmt::format_to(to, "{}{:0{}}", sign, number.whole, std::max(digits, 0));
            return number.isInteger;
        case 'X':
            if (number.isInteger) fmt::format_to(to, "{:0{}X}", uint64_t(value.number), std::max(digits, 0));
            return number.isInteger;
        case 'F': fmt::format_to(to, "{}{}", sign, number.Text(decimals)); return true;
        case 'N': return AppendByPattern(out, number, "#,##0." + std::string(decimals, '0'));
        case 'P': return AppendByPattern(out, number, "0." + std::string(decimals, '0') + "%");
        default: return AppendByPattern(out, number, format);
    }
}

/// Appends a value. `format` only applies to numbers. Returns false if `format` isn't valid for the number's type.
bool AppendValue(std::string& out, const FormatArgument& value, std::string_view format) {
    using Kind = FormatArgument::Kind;
    auto to = std::back_inserter(out);
    switch (value.kind) {
        case Kind::Text: out += value.text; return true;
        case Kind::Bool: out += value.number ? "True" : "False"; return true;
        case Kind::Signed:
            if (format.empty()) fmt::format_to(to, "{}", value.number);
            break;
        case Kind::Unsigned:
            if (format.empty()) fmt::format_to(to, "{}", uint64_t(value.number));
            break;
        case Kind::Float:
            if (format.empty()) fmt::format_to(to, "{}", float(value.real));
            break;
        case Kind::Double:
            if (format.empty()) fmt::format_to(to, "{}", value.real);
            break;
    }
    return format.empty() || AppendNumber(out, value, format);
}

bool Append(std::string& out, const FormatArgument& value, const Placeholder& placeholder) {
    const size_t start = out.size();
    if (!AppendValue(out, value, placeholder.format)) return false;
    if (placeholder.width == 0) return true;
    const auto startsLetter = [](char byte) { return (byte & 0xC0) != 0x80; };
    const ptrdiff_t letters = std::ranges::count_if(out.begin() + start, out.end(), startsLetter);
    const size_t missing = std::max<ptrdiff_t>(std::abs(placeholder.width) - letters, 0);
    out.insert(placeholder.width > 0 ? start : out.size(), missing, ' ');
    return true;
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
            Placeholder placeholder;
            if (letter == '}' || end == text.npos || !ReadPlaceholder(text.substr(i + 1, end - i - 1), placeholder) ||
                placeholder.index >= arguments.size() || !Append(out, arguments[placeholder.index], placeholder)) {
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
        // Out of memory: return the text unchanged.
    }
    return std::string(text);
}

}  // namespace Quillory
