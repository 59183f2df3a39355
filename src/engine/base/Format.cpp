#include "engine/base/Format.h"

#include <cctype>
#include <charconv>
#include <fmt/format.h>

#include "engine/base/FormatInto.h"

namespace Quillory {

namespace {

/// The content of a placeholder's braces: an index, perhaps followed by a comma and a width, and by a colon and a
/// format. For example: "2", "2:D3", "2,-5" or "2,8:#,##0.0".
struct Placeholder {
    size_t index = 0;
    /// Minimum number of characters. Negative widths align the text left.
    int width = 0;
    std::string_view format;
};

/// Upper limit of all numbers in a placeholder: the argument's index, the width and the number of digits.
constexpr int kMaxNumber = 99;

/// Removes the number at the start of `text` and stores it in `number`. Returns false if the text doesn't start with a
/// number.
template <class Number>
bool TakeNumber(std::string_view& text, Number& number) {
    const auto [next, failure] = std::from_chars(text.data(), text.data() + text.size(), number);
    text.remove_prefix(next - text.data());
    return failure == std::errc();
}

/// Reads the content of a placeholder's braces, such as "2,8:D3". Returns nothing if it is malformed.
std::optional<Placeholder> ReadPlaceholder(std::string_view text) {
    Placeholder result;
    if (!TakeNumber(text, result.index) || result.index > kMaxNumber) return std::nullopt;
    if (text.starts_with(',')) {
        text.remove_prefix(std::min(text.find_first_not_of(' ', 1), text.size()));
        if (!TakeNumber(text, result.width) || std::abs(result.width) > kMaxNumber) return std::nullopt;
    }
    if (text.empty()) return result;
    result.format = text.substr(1);
    if (text[0] != ':' || result.format.empty()) return std::nullopt;
    return result;
}

/// A number, split into its sign and absolute value.
struct Magnitude {
    /// `value` must be a number, not a text or a boolean.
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

/// In a pattern such as "#,##0.0#", "0" and "#" are places for digits. A "0" also shows leading or trailing zeros.
bool IsDigitPlace(char letter) {
    return letter == '0' || letter == '#';
}

size_t CountDigitPlaces(std::string_view pattern) {
    return std::ranges::count_if(pattern, &IsDigitPlace);
}

/// Formats an integer, given as its digits. Each "0" or "#" stands for one digit; the leftmost one also stands for all
/// remaining digits. A comma anywhere in the pattern separates the thousands. Other characters are copied. For example,
/// "00:00" turns 12345 into "123:45", and "#,##0" turns it into "12,345".
///
/// If the number has too few digits, it is padded with zeros up to the leftmost "0" of the pattern. Without any "0" or
/// "#", only the other characters are shown.
std::string IntegerByPattern(std::string_view pattern, std::string digits) {
    const size_t firstZero = pattern.find('0');
    const size_t minDigits = firstZero == pattern.npos ? 0 : CountDigitPlaces(pattern.substr(firstZero));
    // The pattern "#" shows nothing for the number 0.
    if (digits == "0") digits.clear();
    if (digits.size() < minDigits) digits.insert(0, minDigits - digits.size(), '0');

    // Fill the pattern from right to left, starting with the last digit.
    std::string reversed;
    size_t digitsWritten = 0;
    const bool separatesThousands = pattern.find(',') != pattern.npos;
    const auto writeDigit = [&] {
        if (separatesThousands && digitsWritten > 0 && digitsWritten % 3 == 0) reversed += ',';
        ++digitsWritten;
        reversed += digits[digits.size() - digitsWritten];
    };
    const size_t leftmostPlace = pattern.find_first_of("0#");
    for (size_t i = pattern.size(); i-- > 0;) {
        if (i == leftmostPlace) {
            while (digitsWritten < digits.size()) writeDigit();
        } else if (IsDigitPlace(pattern[i])) {
            if (digitsWritten < digits.size()) writeDigit();
        } else if (pattern[i] != ',') {
            reversed += pattern[i];
        }
    }
    return {reversed.rbegin(), reversed.rend()};
}

/// Splits a number or a pattern at the decimal point. The second part is empty if there is none.
std::pair<std::string_view, std::string_view> SplitAtPoint(std::string_view text) {
    const size_t point = text.find('.');
    if (point == text.npos) return {text, {}};
    return {text.substr(0, point), text.substr(point + 1)};
}

/// Appends the decimals of a number, formatted by the part of the pattern after the point, such as "0#%".
void AppendDecimals(std::string& out, std::string_view decimals, std::string_view pattern) {
    // Remove trailing zeros, except where the pattern has a "0" in the same place or further right.
    const size_t lastZero = pattern.rfind('0');
    const size_t minDecimals = lastZero == pattern.npos ? 0 : CountDigitPlaces(pattern.substr(0, lastZero + 1));
    while (decimals.size() > minDecimals && decimals.ends_with('0')) decimals.remove_suffix(1);

    if (!decimals.empty()) out += '.';
    for (const char letter : pattern) {
        if (!IsDigitPlace(letter)) {
            out += letter;
        } else if (!decimals.empty()) {
            out += decimals[0];
            decimals.remove_prefix(1);
        }
    }
}

/// Appends a number, formatted by a pattern such as "00:00", "#,##0" or "0.##%". Returns false if the pattern is
/// invalid.
bool AppendByPattern(std::string& out, Magnitude number, std::string_view pattern) {
    const auto [integerPattern, fractionPattern] = SplitAtPoint(pattern);
    const size_t maxDecimals = CountDigitPlaces(fractionPattern);
    const bool hasDigitPlaces = maxDecimals > 0 || CountDigitPlaces(integerPattern) > 0;
    if (maxDecimals > kMaxNumber || !hasDigitPlaces) return false;

    const bool isPercentage = pattern.find('%') != pattern.npos;
    if (isPercentage) {
        number.real *= 100;
        number.isInteger = false;
    }

    const std::string digits = number.Text(static_cast<int>(maxDecimals));
    const auto [integer, decimals] = SplitAtPoint(digits);
    // A small negative number may have been rounded to 0, which has no sign.
    const bool isZero = digits.find_first_of("123456789") == digits.npos;
    if (number.negative && !isZero) out += '-';
    out += IntegerByPattern(integerPattern, std::string(integer));
    AppendDecimals(out, decimals, fractionPattern);
    return true;
}

/// A format such as "D3" or "f": a letter, perhaps followed by a number of digits.
struct LetterFormat {
    /// Always upper case.
    char letter = 0;
    std::optional<int> digits;
};

/// Returns nothing if `format` is a pattern instead, such as "0.##".
std::optional<LetterFormat> ReadLetterFormat(std::string_view format) {
    const char letter = static_cast<char>(std::toupper(static_cast<unsigned char>(format[0])));
    const bool isKnown = std::string_view("DXFNP").find(letter) != std::string_view::npos;
    if (!isKnown) return std::nullopt;

    std::string_view text = format.substr(1);
    if (text.empty()) return LetterFormat{.letter = letter, .digits = {}};
    int digits = 0;
    const bool isValid = TakeNumber(text, digits) && text.empty() && digits >= 0 && digits <= kMaxNumber;
    return isValid ? std::optional(LetterFormat{.letter = letter, .digits = digits}) : std::nullopt;
}

/// Appends a number. `format` is either a letter with an optional number of digits, such as "D3" or "f", or a pattern.
/// Returns false if `format` is invalid, or if it is only for integers and the number isn't one.
bool AppendNumber(std::string& out, const FormatArgument& value, std::string_view format) {
    const Magnitude number(value);
    const std::optional<LetterFormat> letterFormat = ReadLetterFormat(format);
    if (!letterFormat) return AppendByPattern(out, number, format);

    // For integers, the number is the minimum number of digits; for other numbers, it is the number of decimals.
    const int minDigits = letterFormat->digits.value_or(0), decimals = letterFormat->digits.value_or(2);
    const std::string_view sign = number.negative ? "-" : "";
    auto to = std::back_inserter(out);
    switch (letterFormat->letter) {
        case 'D':  // An integer, padded with zeros to the number of digits.
            if (number.isInteger) fmt::format_to(to, "{}{:0{}}", sign, number.whole, minDigits);
            return number.isInteger;
        case 'X':  // The same in hexadecimal. Negative numbers are written as their 64 bits, without a sign.
            if (number.isInteger) fmt::format_to(to, "{:0{}X}", uint64_t(value.number), minDigits);
            return number.isInteger;
        case 'F': fmt::format_to(to, "{}{}", sign, number.Text(decimals)); return true;
        case 'N': return AppendByPattern(out, number, "#,##0." + std::string(decimals, '0'));
        default:  // 'P'
            return AppendByPattern(out, number, "0." + std::string(decimals, '0') + "%");
    }
}

/// Appends a value. `format` only applies to numbers. Returns false if `format` isn't valid for the number's type.
bool AppendValue(std::string& out, const FormatArgument& value, std::string_view format) {
    using Kind = FormatArgument::Kind;
    const bool isNumber = value.kind != Kind::Text && value.kind != Kind::Bool;
    if (isNumber && !format.empty()) return AppendNumber(out, value, format);

    auto to = std::back_inserter(out);
    switch (value.kind) {
        case Kind::Text: out += value.text; break;
        case Kind::Bool: out += value.number ? "True" : "False"; break;
        case Kind::Signed: fmt::format_to(to, "{}", value.number); break;
        case Kind::Unsigned: fmt::format_to(to, "{}", uint64_t(value.number)); break;
        case Kind::Float: fmt::format_to(to, "{}", float(value.real)); break;
        case Kind::Double: fmt::format_to(to, "{}", value.real); break;
    }
    return true;
}

/// Appends the value that replaces a placeholder, and pads it with spaces to the placeholder's width. Returns false if
/// the placeholder's format isn't valid for the value.
bool Append(std::string& out, const FormatArgument& value, const Placeholder& placeholder) {
    const size_t start = out.size();
    if (!AppendValue(out, value, placeholder.format)) return false;
    if (placeholder.width == 0) return true;

    // The width counts characters. In UTF-8, all bytes of a character except the first start with the bits 10.
    const auto startsCharacter = [](char byte) { return (byte & 0xC0) != 0x80; };
    const ptrdiff_t characters = std::ranges::count_if(out.begin() + start, out.end(), startsCharacter);
    const size_t missing = std::max<ptrdiff_t>(std::abs(placeholder.width) - characters, 0);
    const bool alignsRight = placeholder.width > 0;
    out.insert(alignsRight ? start : out.size(), missing, ' ');
    return true;
}

/// Appends `text`, with its placeholders replaced. "{{" and "}}" stand for single braces. Returns false if a
/// placeholder is invalid.
bool AppendAll(std::string& out, std::string_view text, std::span<const FormatArgument> arguments) {
    for (size_t i = 0; i < text.size(); ++i) {
        const char letter = text[i];
        if (letter != '{' && letter != '}') {
            out += letter;
        } else if (i + 1 < text.size() && text[i + 1] == letter) {
            // A doubled brace.
            out += letter;
            ++i;
        } else {
            const size_t end = text.find('}', i);
            const bool hasBothBraces = letter == '{' && end != text.npos;
            if (!hasBothBraces) return false;
            const auto placeholder = ReadPlaceholder(text.substr(i + 1, end - i - 1));
            if (!placeholder || placeholder->index >= arguments.size()) return false;
            if (!Append(out, arguments[placeholder->index], *placeholder)) return false;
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
