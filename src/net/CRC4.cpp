#include "net/CRC4.h"

#include "engine/base/Debug.h"

namespace Quillory {

namespace {

/// Returns whether there is any input. If not, logs an error.
bool HasInput(std::span<const uint8_t> input) {
    if (!input.empty()) return true;
    Debug::LogError("CRC4 _check error: DataLen:{0} <= 0", input.size());
    return false;
}

}  // namespace

int CRC4::Initialize(std::span<const uint8_t> state, int x, int y, int checkBlockLen) {
    // Reset first, so that the cipher can't be used with its old state if a parameter is invalid.
    Reset();
    const auto isPosition = [](int value) { return value >= 0 && value < RC4_DATA_LEN; };
    if (state.size() != RC4_DATA_LEN || !isPosition(x) || !isPosition(y) || checkBlockLen <= 0) {
        Debug::LogError("CRC4 Init has invalid parameters");
        return -1;
    }

    std::copy(state.begin(), state.end(), mRc4Data.begin());
    mX = static_cast<uint8_t>(x);
    mY = static_cast<uint8_t>(y);
    // The stream is divided into blocks, each followed by a check byte. Start the first one.
    mCheckSum.Initialize(checkBlockLen);
    mCheckSum.ResetChecksum();
    return 0;
}

void CRC4::Apply(const uint8_t* input, uint8_t* output, int count) {
    uint8_t* const state = mRc4Data.data();
    uint8_t x = mX, y = mY;
    for (int i = 0; i < count; ++i) {
        const uint8_t a = state[++x];
        y += a;
        const uint8_t b = state[y];
        state[x] = b;
        state[y] = a;
        output[i] = input[i] ^ state[static_cast<uint8_t>(a + b)];
    }
    mX = x;
    mY = y;
}

int64_t CRC4::EncryptedSize(int count) const {
    if (count <= 0 || !IsReady()) return 0;
    // There is a check byte before the first byte of each new block. Subtract 1, because a block that ends exactly with
    // the data doesn't have its check byte yet.
    const int64_t blockLength = mCheckSum.BlockLength();
    const int64_t usedInBlock = blockLength - mCheckSum.Remaining();
    const int64_t checkBytes = (usedInBlock + count - 1) / blockLength;
    return count + checkBytes;
}

int CRC4::Encrypt(std::span<const uint8_t> input, std::span<uint8_t> output) {
    if (!HasInput(input)) return 0;
    // 0 if the cipher isn't ready.
    const int64_t size = EncryptedSize(static_cast<int>(input.size()));
    if (size == 0 || size > static_cast<int64_t>(output.size())) return 0;
    const uint8_t* from = input.data();
    uint8_t* to = output.data();
    int left = static_cast<int>(input.size());
    while (left > 0) {
        // The block is full, and more data follows. Write its check byte, and start the next block.
        if (mCheckSum.Remaining() == 0) {
            *to = mCheckSum.GetChecksum();
            ++to;
            mCheckSum.ResetChecksum();
        }

        // Encrypt up to the end of the block. The check byte is calculated from the encrypted bytes.
        const int run = std::min(left, mCheckSum.Remaining());
        Apply(from, to, run);
        mCheckSum.AddCheckSum({to, static_cast<size_t>(run)}, 0, run);
        mCheckSum.Consume(run);
        from += run;
        to += run;
        left -= run;
    }
    return static_cast<int>(size);
}

int CRC4::Decrypt(std::span<const uint8_t> input, std::span<uint8_t> output) {
    if (!HasInput(input)) return 0;
    if (!IsReady() || output.size() < input.size()) return -1;
    const uint8_t* from = input.data();
    uint8_t* to = output.data();
    int left = static_cast<int>(input.size());
    while (left > 0) {
        // The block is full, so the next byte is its check byte, which isn't part of the output.
        if (mCheckSum.Remaining() == 0) {
            if (*from != mCheckSum.GetChecksum()) return -1;
            ++from;
            --left;
            mCheckSum.ResetChecksum();
            continue;
        }

        // Decrypt up to the end of the block. Add the bytes to the sum first, because `output` may be the same buffer.
        const int run = std::min(left, mCheckSum.Remaining());
        mCheckSum.AddCheckSum({from, static_cast<size_t>(run)}, 0, run);
        Apply(from, to, run);
        mCheckSum.Consume(run);
        from += run;
        to += run;
        left -= run;
    }
    return static_cast<int>(to - output.data());
}

}  // namespace Quillory
