#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>
#include <cstring>

namespace Quillory {

/// Reads and writes numbers in little-endian byte order, as in the protocol, regardless of the host's byte order.
struct ConvertEndianHelper {
    template <class T>
    static T CheckEndian(T value) {
        if constexpr (std::endian::native == std::endian::big) {
            auto bytes = std::bit_cast<std::array<uint8_t, sizeof(T)>>(value);
            std::reverse(bytes.begin(), bytes.end());
            value = std::bit_cast<T>(bytes);
        }
        return value;
    }

    template <class T>
    static T Read(const uint8_t* from) {
        T value;
        std::memcpy(&value, from, sizeof(T));
        return CheckEndian(value);
    }

    /// Writes a value, and returns the position after it.
    template <class T>
    static uint8_t* Write(uint8_t* to, T value) {
        value = CheckEndian(value);
        std::memcpy(to, &value, sizeof(T));
        return to + sizeof(T);
    }
};

}  // namespace Quillory
