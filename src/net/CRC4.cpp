#include "net/CRC4.h"

#include "engine/base/Debug.h"

namespace Quillory {

namespace {

bool Check(std::span<const uint8_t> input) {
    if (!input.empty()) return true;
    Debug::LogError("CRC4 _check error: DataLen:{0} <= 0", input.size());
    return false;
}

}  // namespace

int CRC4::Initialize(std::span<const uint8_t> state, int x, int y, int checkBlockLen) {
    Reset();
    const auto isByte = [](int value) { return value >= 0 && value < RC4_DATA_LEN; };
    if (state.size() != RC4_DATA_LEN || !isByte(x) || !isByte(y) || checkBlockLen <= 0) {
        Debug::LogError("CRC4 Init has invalid parameters");
        return -1;
    }
    std::copy(state.begin(), state.end(), mRc4Data.begin());
    mX = static_cast<uint8_t>(x);
    mY = static_cast<uint8_t>(y);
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
    const int64_t block = mCheckSum.BlockLength();
    if (count <= 0 || !IsReady()) return 0;
    return count + (block - mCheckSum.Remaining() + count - 1) / block;
}

int CRC4::Encrypt(std::span<const uint8_t> input, std::span<uint8_t> output) {
    if (!Check(input)) return 0;
    const int64_t size = EncryptedSize(static_cast<int>(input.size()));
    if (size == 0 || size > static_cast<int64_t>(output.size())) return 0;
    const uint8_t* from = input.data();
    uint8_t* to = output.data();
    for (int left = static_cast<int>(input.size()); left > 0;) {
        if (mCheckSum.Remaining() == 0) {
            *to++ = mCheckSum.GetChecksum();
            mCheckSum.ResetChecksum();
        }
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
    if (!Check(input)) return 0;
    if (!IsReady() || output.size() < input.size()) return -1;
    const uint8_t* from = input.data();
    uint8_t* to = output.data();
    for (int left = static_cast<int>(input.size()); left > 0;) {
        if (mCheckSum.Remaining() == 0) {
            if (*from++ != mCheckSum.GetChecksum()) return -1;
            mCheckSum.ResetChecksum();
            --left;
            continue;
        }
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
