#pragma once

#include <cstdint>
#include <span>

namespace Quillory {

/// Calculates a check byte for each block of bytes. The caller must track the position in the block with `Remaining`
/// and `Consume`.
class CheckSum {
public:
    /// Sets the block length and returns 0. If the length is below 1, logs an error and returns -1.
    int Initialize(int checkBlockLen);
    void Clear() { *this = {}; }
    /// Starts a new block.
    void ResetChecksum();

    /// Adds up to `tDataLen` bytes, starting at the given index. Throws if the index is negative.
    void AddCheckSum(std::span<const uint8_t> rData, int tBeingIndex, int tDataLen);
    /// Returns the check byte: the sum of all bytes, folded to 8 bits with end-around carry. The folded value replaces
    /// the sum.
    uint8_t GetChecksum();

    int BlockLength() const { return mCheckBlockLen; }
    int Remaining() const { return mRemainCheckBlockLen; }
    void Consume(int count) { mRemainCheckBlockLen -= count; }

private:
    int mCheckBlockLen = 0;
    int mRemainCheckBlockLen = 0;
    int64_t mCheckSum = 0;
};

}  // namespace Quillory
