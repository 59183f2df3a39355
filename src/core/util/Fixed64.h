#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// 64-bit integers for scripts, which store them as strings of 8 bytes, little-endian. Shorter strings throw `Error`.
namespace Quillory::Util {

std::string Int64ToFixed64String(uint64_t value);
uint64_t Fixed64StringToInt64(std::string_view bytes);
/// Formats the value as a signed decimal number.
std::string Fixed64StringToString(std::string_view bytes);
/// Parses an unsigned decimal number; invalid text becomes zero.
std::string StringToFixed64String(std::string_view text);
/// Whether a Lua number, which is a double, can hold the value exactly.
bool IsFixed64StringPrecise(std::string_view bytes);

/// Returns the time `lastDay` days after `begin`. Throws `Error` if either is outside the years 1970 to 9999.
std::string GetFinishDataTime(std::string_view begin, int32_t lastDay);
bool IsLongTimeValidWithFix64(std::string_view begintime, std::string_view endtime);

}  // namespace Quillory::Util
