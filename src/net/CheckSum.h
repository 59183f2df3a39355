#pragma once

#include <cstdint>
#include <span>

namespace Quillory {

/// Sums the bytes of a block and folds the sum to one check byte. Who uses it counts the block's bytes.
class CheckSum {
public:
    /// Sets how many bytes a block has. Gives 0, or -1 and an error line for a length below 1.
    int Initialize(int checkBlockLen);
    void Clear() { *this = {}; }
    /// Starts a new block.
    void ResetChecksum();

    /// Adds at most `tDataLen` bytes from the index on. Throws for a negative index.
    void AddCheckSum(std::span<const uint8_t> rData, int tBeingIndex, int tDataLen);
    /// The check byte: the sum's bytes added up with end-around carry. The folded sum replaces the sum.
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
