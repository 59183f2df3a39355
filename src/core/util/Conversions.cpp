#include "core/util/Conversions.h"

#include "core/strings/ParseNumber.h"
#include "core/strings/Utf16.h"
#include "engine/base/Error.h"
#include "engine/base/Format.h"
#include "engine/math/Numbers.h"

namespace Quillory {

namespace {

template <class Integer>
Integer ToInteger(double value) {
    const double rounded = RoundHalfEven(value);
    // The maximum value of the integer type, plus one. This is a power of two, so a double can represent it exactly,
    // unlike the maximum itself.
    constexpr double kEnd = 2.0 * (static_cast<double>(std::numeric_limits<Integer>::max() / 2 + 1));
    if (!(rounded >= -kEnd && rounded < kEnd)) throw Error(Format("{0} is out of range for an integer", value));
    return static_cast<Integer>(rounded);
}

template <class Integer>
Integer ParseOrThrow(std::string_view text) {
    const auto value = ParseInteger<Integer>(text);
    if (!value) throw Error("Not an integer: " + std::string(text));
    return *value;
}

}  // namespace

bool Util::IsNumeric(std::string_view str) {
    const std::u16string units = ToUtf16(str);
    return !units.empty() && std::all_of(units.begin(), units.end(), IsNumeral);
}

bool Util::IsNumber(std::string_view strNumber) {
    if (!strNumber.data()) throw Error("The text is null");
    return strNumber.find_first_not_of("0123456789") == strNumber.npos;
}

int32_t Util::Int(double o) {
    return ToInteger<int32_t>(o);
}

int32_t Util::Int(std::string_view o) {
    return ParseOrThrow<int32_t>(o);
}

int64_t Util::Long(double o) {
    return ToInteger<int64_t>(o);
}

int64_t Util::Long(std::string_view o) {
    return ParseOrThrow<int64_t>(o);
}

float Util::Float(double o) {
    return static_cast<float>(RoundHalfEven(static_cast<float>(o) * 100.0) / 100.0);
}

float Util::Float(std::string_view o) {
    std::string_view text = Trim(o);
    // `from_chars` doesn't accept a plus sign, so remove it. Keep it in "+-5", which must remain invalid.
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    double value = 0;
    const auto [end, failure] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (failure != std::errc() || end != text.data() + text.size()) throw Error("Not a number: " + std::string(o));
    return Float(value);
}

std::string Util::PrintIntWithSign(int32_t num) {
    return num > 0 ? Format("+{0}", num) : num == 0 ? "-0" : std::to_string(num);
}

}  // namespace Quillory
