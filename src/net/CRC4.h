#pragma once

#include <array>

#include "net/CheckSum.h"

namespace Quillory {

/// RC4 stream cipher for one direction of a session. Encrypts all frames as one continuous stream, and adds a check
/// byte after each full block: the sum of the block's encrypted bytes, as calculated by `CheckSum`. The check byte of a
/// block is only written when more data follows. Blocks continue across calls.
class CRC4 {
public:
    static constexpr int RC4_DATA_LEN = 256;

    /// Starts the cipher with the RC4 state that the service has sent: a table of 256 bytes, and the two positions `x`
    /// and `y` in this table. `checkBlockLen` is the number of bytes in a block. Returns 0. If a parameter is invalid,
    /// logs an error and returns -1. In that case, the cipher can't be used.
    int Initialize(std::span<const uint8_t> state, int x, int y, int checkBlockLen);
    void Reset() { *this = {}; }
    bool IsReady() const { return mCheckSum.BlockLength() > 0; }

    /// Returns the number of bytes that `Encrypt` writes for `count` bytes of input.
    int64_t EncryptedSize(int count) const;
    /// Returns the number of bytes written. If the input is empty or the output too small, returns 0 and changes
    /// nothing.
    int Encrypt(std::span<const uint8_t> input, std::span<uint8_t> output);
    /// Returns the number of bytes written, which can be 0, or -1 if a check byte is wrong. The output must be at least
    /// as large as the input, and may be the same buffer.
    int Decrypt(std::span<const uint8_t> input, std::span<uint8_t> output);

private:
    /// Encrypts or decrypts the next bytes of the stream, which is the same operation. Doesn't handle check bytes.
    void Apply(const uint8_t* input, uint8_t* output, int count);

    std::array<uint8_t, RC4_DATA_LEN> mRc4Data = {};
    uint8_t mX = 0;
    uint8_t mY = 0;
    CheckSum mCheckSum;
};

}  // namespace Quillory
