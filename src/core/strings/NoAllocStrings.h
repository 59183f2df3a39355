#pragma once

#include <bit>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace Quillory {

/// String operations that work in place, for code that must not allocate.
class StringExtension {
public:
    static void SetLength(std::string& str, size_t length) { str.resize(length); }
    static bool StartsWithNoAlloc(std::string_view kSource, std::string_view kFindString) {
        return kSource.starts_with(kFindString);
    }
    /// Converts each UTF-16 unit separately, so the length never changes.
    static void ToLowerNoAlloc(std::u16string& kSource);
};

/// Fills string buffers and frame headers without allocating. The caller must have reserved `nBufferSize` bytes.
class StringHelper {
public:
    /// Writes length and message ID, in the machine's byte order, to the first 8 bytes of a frame.
    static void Encode(std::span<uint8_t, 8> writer, int32_t nMsgLen, int32_t nMsgId);
    /// Writes `s1` followed by `s2` to the buffer. If they don't fit, logs an error and leaves the buffer unchanged.
    static void ConcateNoAlloc(std::string_view s1, std::string_view s2, std::string& toFill, size_t nBufferSize);
    /// Writes the part of `str` before the first separator to the buffer and returns true. If it doesn't fit, logs an
    /// error and returns false. Also returns false if there is no separator, and clears the buffer. Only an empty `str`
    /// needs no separator.
    static bool FirstOfNoAlloc(std::string_view str, char split, std::string& toFill, size_t nBufferSize);
};

/// Reinterprets bits as floating-point numbers and vice versa. The names of the last two functions are swapped.
class ConversionUtility {
public:
    static float UInt32ToFloat(uint32_t value) { return std::bit_cast<float>(value); }
    static uint32_t FloatToUInt32(float value) { return std::bit_cast<uint32_t>(value); }
    static double DoubleToUInt64(uint64_t value) { return std::bit_cast<double>(value); }
    static uint64_t UInt64ToDouble(double value) { return std::bit_cast<uint64_t>(value); }
};

}  // namespace Quillory
