#pragma once

#include <array>

#include "net/CheckSum.h"

namespace Quillory {

/// The stream cipher of one direction of a session. It runs over the byte stream, across frames and chunks. Behind
/// every full block of cipher bytes stands a check byte, written only once another cipher byte follows it.
class CRC4 {
public:
    static constexpr int RC4_DATA_LEN = 256;

    /// Takes the state as the service sends it. Gives 0, or -1 and an error line, and then the cipher must not be used.
    int Initialize(std::span<const uint8_t> state, int x, int y, int checkBlockLen);
    void Reset() { *this = {}; }
    bool IsReady() const { return mCheckSum.BlockLength() > 0; }

    /// How many bytes `Encrypt` makes of `count` bytes.
    int64_t EncryptedSize(int count) const;
    /// Gives the bytes written; 0, and nothing has changed, when there is nothing to do or the output is too short.
    int Encrypt(std::span<const uint8_t> input, std::span<uint8_t> output);
    /// Gives the plain bytes written, which may be none; -1 when a check byte is wrong. The output holds as many bytes
    /// as the input, and may be the input itself.
    int Decrypt(std::span<const uint8_t> input, std::span<uint8_t> output);

private:
    void Apply(const uint8_t* input, uint8_t* output, int count);

    std::array<uint8_t, RC4_DATA_LEN> mRc4Data = {};
    uint8_t mX = 0;
    uint8_t mY = 0;
    CheckSum mCheckSum;
};

}  // namespace Quillory
