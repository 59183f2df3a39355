#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// 64-bit values as the scripts hold them: their 8 bytes as a text, lowest first. A shorter text throws `Error`.
namespace Quillory::Util {

std::string Int64ToFixed64String(uint64_t value);
uint64_t Fixed64StringToInt64(std::string_view bytes);
/// The value as a decimal text, read as a number with a sign.
std::string Fixed64StringToString(std::string_view bytes);
/// The value of a decimal text; zero for a text that is no such number.
std::string StringToFixed64String(std::string_view text);
/// Whether a script's own number holds the value exactly.
bool IsFixed64StringPrecise(std::string_view bytes);

/// The time some days after the beginning. Throws `Error` outside the years 1970 to 9999.
std::string GetFinishDataTime(std::string_view begin, int32_t lastDay);
bool IsLongTimeValidWithFix64(std::string_view begintime, std::string_view endtime);

}  // namespace Quillory::Util
