#pragma once

#include <charconv>
#include <cmath>
#include <optional>

#include "core/strings/StringFunctions.h"

namespace Quillory {

/// Parses the whole text as a decimal integer, with an optional sign and white space around it. Returns nullopt if the
/// text is invalid or the number is out of range.
template <class Integer>
std::optional<Integer> ParseInteger(std::string_view text) {
    text = Trim(text);
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    Integer number{};
    const auto [end, failure] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (failure != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return number;
}

/// Parses the whole text as a number with "." as the decimal point. Returns nullopt if the text is invalid, or the
/// number is out of range or not finite.
template <class Real>
std::optional<Real> ParseDecimal(std::string_view text) {
    text = Trim(text);
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    Real number = 0;
    const auto [end, failure] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (failure != std::errc() || end != text.data() + text.size() || !std::isfinite(number)) return std::nullopt;
    return number;
}

}  // namespace Quillory
