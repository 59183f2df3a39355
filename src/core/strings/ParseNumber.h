#pragma once

#include <charconv>
#include <cmath>
#include <optional>

#include "core/strings/TextParts.h"

namespace Quillory {

/// The whole text as one decimal number, with white space around it and a sign if it has one; none when it is anything
/// else or does not fit.
template <class Integer>
std::optional<Integer> ParseInteger(std::string_view text) {
    text = Trim(text);
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    Integer number{};
    const auto [end, failure] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (failure != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return number;
}

/// The whole text as a number, "." ahead of its fraction; none when it is anything else, does not fit or is not finite.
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
