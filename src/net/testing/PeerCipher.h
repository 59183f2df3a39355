#pragma once

#include <string>
#include <utility>

namespace Quillory {

/// The test service's own implementation of the stream cipher, for one direction.
class PeerCipher {
public:
    PeerCipher() = default;
    PeerCipher(std::string state, int x, int y, int block)
        : mState(std::move(state)), mX(x), mY(y), mBlock(block), mLeft(block) {}

    std::string Encrypt(const std::string& plain) {
        std::string out;
        for (const char byte : plain) {
            if (mLeft == 0) out += EndBlock();
            out += Count(static_cast<char>(byte ^ Next()));
        }
        return out;
    }

    std::string Decrypt(const std::string& stream) {
        std::string out;
        for (const char byte : stream) {
            if (mLeft == 0) {
                if (byte != EndBlock()) wrongChecks++;
                continue;
            }
            out += static_cast<char>(Count(byte) ^ Next());
        }
        return out;
    }

    int wrongChecks = 0;

private:
    char Next() {
        mX = (mX + 1) % 256;
        mY = (mY + At(mX)) % 256;
        std::swap(mState[mX], mState[mY]);
        return mState[(At(mX) + At(mY)) % 256];
    }
    int At(int index) const { return static_cast<unsigned char>(mState[index]); }
    char Count(char byte) {
        mSum += static_cast<unsigned char>(byte);
        --mLeft;
        return byte;
    }
    char EndBlock() {
        while (mSum > 255) mSum = mSum / 256 + mSum % 256;
        mLeft = mBlock;
        return static_cast<char>(std::exchange(mSum, 0));
    }

    std::string mState;
    int mX = 0, mY = 0, mBlock = 0, mLeft = 0;
    long mSum = 0;
};

}  // namespace Quillory
