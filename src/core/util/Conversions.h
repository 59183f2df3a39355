#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>

/// Numbers for scripts: what they give as number, text or boolean, and the bit operations that their language lacks.
namespace Quillory::Util {

/// Whether every character is a numeral of any script; false for the empty text.
bool IsNumeric(std::string_view str);
/// Whether no character is anything but 0 to 9; true for the empty text. Without a text it throws `Error`.
bool IsNumber(std::string_view strNumber);

// Halves go to the even neighbour. What is no number or does not fit throws `Error`.

// clang-format off
int32_t Int(double o);
int32_t Int(std::string_view o);
int32_t Int(std::same_as<bool> auto o) { return o; }
int64_t Long(double o);
int64_t Long(std::string_view o);
int64_t Long(std::same_as<bool> auto o) { return o; }
/// The number rounded to two decimals.
float Float(double o);
float Float(std::string_view o);
float Float(std::same_as<bool> auto o) { return o; }

/// The number with its sign: "+7", "-7", and "-0" for zero.
std::string PrintIntWithSign(int32_t num);

inline int32_t BAnd(int32_t a, int32_t b) { return a & b; }
inline int32_t BOr(int32_t a, int32_t b) { return a | b; }
inline int32_t BXor(int32_t a, int32_t b) { return a ^ b; }
inline int32_t BNot(int32_t a) { return ~a; }
/// Shifts to the left, by the lowest five bits of `b`.
inline int32_t LShift(int32_t a, int32_t b) { return static_cast<int32_t>(static_cast<uint32_t>(a) << (b & 31)); }
/// Shifts to the right, by the lowest five bits of `b`, and keeps the sign.
inline int32_t RShift(int32_t a, int32_t b) { return a >> (b & 31); }

}  // namespace Quillory::Util
// clang-format on
