#pragma once

#include <bit>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace Quillory {

/// Changes texts in place, for paths that must not allocate. A text buffer is a string that was reserved once for as
/// many bytes as its users ever need.
class StringExtension {
public:
    static void SetLength(std::string& str, size_t length) { str.resize(length); }
    static bool StartsWithNoAlloc(std::string_view kSource, std::string_view kFindString) {
        return kSource.starts_with(kFindString);
    }
    /// Turns a text into lower case, unit by unit, so the length stays.
    static void ToLowerNoAlloc(std::u16string& kSource);
};

/// Fills text buffers and frame headers without allocating.
class StringHelper {
public:
    /// Writes length and message id, as they are, into the first 8 bytes of a frame.
    static void Encode(std::span<uint8_t, 8> writer, int32_t nMsgLen, int32_t nMsgId);
    /// Puts one text after the other into the buffer. A result beyond the buffer's size is refused.
    static void ConcateNoAlloc(std::string_view s1, std::string_view s2, std::string& toFill, size_t nBufferSize);
    /// Puts what stands before the first separator into the buffer. Without one the buffer is empty and the answer
    /// false; an empty text answers true. A part beyond the buffer's size is refused.
    static bool FirstOfNoAlloc(std::string_view str, char split, std::string& toFill, size_t nBufferSize);
};

/// The bits of floating-point numbers. The names of the last two are the wrong way round, and in use.
class ConversionUtility {
public:
    static float UInt32ToFloat(uint32_t value) { return std::bit_cast<float>(value); }
    static uint32_t FloatToUInt32(float value) { return std::bit_cast<uint32_t>(value); }
    static double DoubleToUInt64(uint64_t value) { return std::bit_cast<double>(value); }
    static uint64_t UInt64ToDouble(double value) { return std::bit_cast<uint64_t>(value); }
};

}  // namespace Quillory
