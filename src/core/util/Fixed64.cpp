#include "core/util/Fixed64.h"

#include "core/lua/binding/ScriptType.h"
#include "core/strings/ParseNumber.h"
#include "core/util/TimeFunctions.h"
#include "engine/base/Error.h"

namespace Quillory {

std::string Util::Int64ToFixed64String(uint64_t value) {
    return ToScriptBytes(value);
}

uint64_t Util::Fixed64StringToInt64(std::string_view bytes) {
    if (bytes.size() < 8) throw Error("A 64-bit value has 8 bytes, not " + std::to_string(bytes.size()));
    return FromScriptBytes(bytes.substr(0, 8));
}

std::string Util::Fixed64StringToString(std::string_view bytes) {
    return std::to_string(static_cast<int64_t>(Fixed64StringToInt64(bytes)));
}

std::string Util::StringToFixed64String(std::string_view text) {
    return Int64ToFixed64String(ParseInteger<uint64_t>(text).value_or(0));
}

bool Util::IsFixed64StringPrecise(std::string_view bytes) {
    const uint64_t value = Fixed64StringToInt64(bytes);
    const auto number = static_cast<double>(value);
    constexpr double kTooLarge = 18446744073709551616.0;
    return number < kTooLarge && static_cast<uint64_t>(number) == value;
}

std::string Util::GetFinishDataTime(std::string_view begin, int32_t lastDay) {
    constexpr uint64_t kEnd = 253'402'300'800;
    const uint64_t start = Fixed64StringToInt64(begin);
    // A result below zero wraps around to a huge value, which also fails the check.
    const uint64_t finish = start + static_cast<uint64_t>(int64_t(lastDay) * 86'400);
    if (start >= kEnd || finish >= kEnd) throw Error("Time outside the years 1970 to 9999");
    return Int64ToFixed64String(finish);
}

bool Util::IsLongTimeValidWithFix64(std::string_view begintime, std::string_view endtime) {
    return IsLongTimeValid(Fixed64StringToInt64(begintime), Fixed64StringToInt64(endtime));
}

}  // namespace Quillory
