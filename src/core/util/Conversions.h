#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>

/// For scripts: conversions of numbers, strings and booleans, and the bit operations that Lua lacks.
namespace Quillory::Util {

/// Whether every character is a numeral in any writing system; false for an empty string.
bool IsNumeric(std::string_view str);
/// Whether the string contains only the digits 0 to 9; true for an empty string. Throws `Error` for a null string.
bool IsNumber(std::string_view strNumber);

// Conversions round half to even, and throw `Error` if the value isn't a number or is out of range.

// clang-format off
int32_t Int(double o);
int32_t Int(std::string_view o);
int32_t Int(std::same_as<bool> auto o) { return o; }
int64_t Long(double o);
int64_t Long(std::string_view o);
int64_t Long(std::same_as<bool> auto o) { return o; }
/// Rounds to two decimals.
float Float(double o);
/// Parses a number, and rounds it to two decimals.
float Float(std::string_view o);
float Float(std::same_as<bool> auto o) { return o; }

/// Formats the number with its sign: "+7", "-7", and "-0" for zero.
std::string PrintIntWithSign(int32_t num);

inline int32_t BAnd(int32_t a, int32_t b) { return a & b; }
inline int32_t BOr(int32_t a, int32_t b) { return a | b; }
inline int32_t BXor(int32_t a, int32_t b) { return a ^ b; }
inline int32_t BNot(int32_t a) { return ~a; }
/// Shifts `a` left by the number in the lowest five bits of `b`.
inline int32_t LShift(int32_t a, int32_t b) { return static_cast<int32_t>(static_cast<uint32_t>(a) << (b & 31)); }
/// Shifts `a` right by the number in the lowest five bits of `b`. Preserves the sign.
inline int32_t RShift(int32_t a, int32_t b) { return a >> (b & 31); }

}  // namespace Quillory::Util
// clang-format on
