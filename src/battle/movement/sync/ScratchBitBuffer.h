#pragma once

#include <algorithm>

#include "battle/movement/sync/LossyCompressionUtil.h"

namespace Quillory {

/// A buffer for up to 64 bits. They are read in the order in which they were written, starting from the lowest bit.
struct ScratchBitBuffer {
    uint64_t m_scratchBuffer = 0;
    /// Number of bits written, or left to read.
    int32_t m_scratchBits = 0;

    void ClearBuffer() { *this = {}; }

    /// Writes the lowest 1 to 32 bits of a value.
    void SerializeBits(uint32_t value, int32_t bits) {
        m_scratchBuffer |= (value & Mask(bits)) << m_scratchBits;
        m_scratchBits += bits;
    }
    uint32_t ReadBits(int32_t bits) {
        const auto value = static_cast<uint32_t>(m_scratchBuffer & Mask(bits));
        m_scratchBuffer >>= bits;
        m_scratchBits -= bits;
        return value;
    }

    /// Clamps a number to the range and writes its distance from `min`, with as many bits as the range needs.
    void SerializeSignedInteger(int32_t value, int32_t min, int32_t max) {
        if (min >= max) min = WrappingSubtract(0, max);
        const int32_t offset = WrappingSubtract(std::min(std::max(value, min), max), min);
        SerializeBits(static_cast<uint32_t>(offset), LossyCompressionUtil::BitsRequired(min, max));
    }
    int32_t ReadSignedInteger(int32_t min, int32_t max) {
        return WrappingAdd(min, static_cast<int32_t>(ReadBits(LossyCompressionUtil::BitsRequired(min, max))));
    }

private:
    static uint64_t Mask(int32_t bits) { return (uint64_t{1} << bits) - 1; }
};

}  // namespace Quillory
