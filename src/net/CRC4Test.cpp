#include "net/CRC4.h"

#include <numeric>

#include "engine/testing/GameTest.h"

namespace Quillory {

using Bytes = std::vector<uint8_t>;

class CRC4Test : public GameTest {
protected:
    static CRC4 Make(int blockLength) {
        Bytes state(256);
        std::iota(state.begin(), state.end(), 0);
        CRC4 cipher;
        EXPECT_EQ(cipher.Initialize(state, 0, 0, blockLength), 0);
        return cipher;
    }
    static Bytes Encrypt(CRC4& cipher, Bytes plain) {
        Bytes output(cipher.EncryptedSize(static_cast<int>(plain.size())));
        EXPECT_EQ(cipher.Encrypt(plain, output), static_cast<int>(output.size()));
        return output;
    }
};

TEST_F(CRC4Test, MatchesPeersOutput) {
    CRC4 cipher = Make(4);
    const Bytes ping = {8, 0, 0, 0, 1, 0, 0, 0};
    EXPECT_EQ(Encrypt(cipher, ping), (Bytes{0x0a, 0x05, 0x07, 0x0d, 0x23, 0x0c, 0x17, 0x1f, 0x28}));
    // The output starts with the check byte of the previous block.
    EXPECT_EQ(Encrypt(cipher, ping), (Bytes{0x6a, 0x20, 0x38, 0x32, 0x48, 0xd2, 0x57, 0x65, 0x75, 0x86}));
}

TEST_F(CRC4Test, DecryptsChunksOfAnySize) {
    for (const int blockLength : {1, 4, 1000, std::numeric_limits<int>::max()}) {
        CRC4 sender = Make(blockLength), receiver = Make(blockLength);
        Bytes plain(3000), stream;
        std::iota(plain.begin(), plain.end(), 0);

        // Encrypt parts with 1, 2, 3, ... bytes.
        for (size_t start = 0, size = 1; start < plain.size(); start += size++) {
            size = std::min(size, plain.size() - start);
            const Bytes part = Encrypt(sender, Bytes(plain.begin() + start, plain.begin() + start + size));
            stream.insert(stream.end(), part.begin(), part.end());
        }

        // Decrypt chunks with other lengths, up to 16 bytes.
        Bytes received;
        for (size_t start = 0, size = 1; start < stream.size(); start += size, size = size * 5 % 17) {
            Bytes chunk(stream.begin() + start, stream.begin() + std::min(start + size, stream.size()));
            // Decrypt in place. If the chunk contains only a check byte, `count` is 0.
            const int count = receiver.Decrypt(chunk, chunk);
            ASSERT_GE(count, 0);
            received.insert(received.end(), chunk.begin(), chunk.begin() + count);
        }
        EXPECT_EQ(received, plain);
    }
}

TEST_F(CRC4Test, DetectsWrongCheckByte) {
    CRC4 sender = Make(4), receiver = Make(4);
    Bytes stream = Encrypt(sender, Bytes(9));
    stream[2] ^= 1;
    EXPECT_EQ(receiver.Decrypt(stream, stream), -1);
}

TEST_F(CRC4Test, RejectsInvalidParametersAndShortOutput) {
    const Bytes state(CRC4::RC4_DATA_LEN);
    CRC4 cipher;
    EXPECT_EQ(cipher.Initialize(Bytes(CRC4::RC4_DATA_LEN - 1), 0, 0, 4), -1) << "should reject a short state";
    EXPECT_EQ(cipher.Initialize(state, CRC4::RC4_DATA_LEN, 0, 4), -1) << "should reject x after the end of the state";
    EXPECT_EQ(cipher.Initialize(state, 0, -1, 4), -1) << "should reject a negative y";
    EXPECT_EQ(cipher.Initialize(state, 0, 0, 0), -1) << "should reject empty blocks";
    EXPECT_EQ(TakeErrors(), std::vector<std::string>(4, "CRC4 Init has invalid parameters"));
    Bytes output(8);
    EXPECT_EQ(cipher.Encrypt(Bytes(4), output), 0) << "should not encrypt without valid parameters";
    // Two blocks of 4 bytes need 9 bytes, because there is a check byte between them.
    cipher = Make(4);
    EXPECT_EQ(cipher.Encrypt(Bytes(8), output), 0) << "should not write more than the 8 bytes of `output`";
    EXPECT_EQ(cipher.EncryptedSize(8), 9);
}

TEST(CheckSumTest, SumsAndFolds) {
    CheckSum sum;
    EXPECT_EQ(sum.Initialize(16), 0);
    sum.ResetChecksum();
    const Bytes data = {97, 98, 99, 100};
    // The sum of the first three bytes is 294, which is 1 * 256 + 38. Folding adds the high byte to the low byte.
    sum.AddCheckSum(data, /*tBeingIndex=*/0, /*tDataLen=*/3);
    EXPECT_EQ(sum.GetChecksum(), 1 + 38);
    // Each call adds bytes to the checksum so far. A length beyond the end of the data is clamped.
    sum.AddCheckSum(data, 3, 10);
    sum.AddCheckSum(data, 4, 10);
    EXPECT_EQ(sum.GetChecksum(), 39 + 100);
    EXPECT_ANY_THROW(sum.AddCheckSum(data, -1, 1));

    // Sums around the limits of a byte. The high byte is added until the result has a single byte.
    for (const auto& [total, folded] : std::map<int, int>{{255, 255}, {256, 1}, {510, 255}, {511, 1}, {1000, 235}}) {
        sum.ResetChecksum();
        // Add bytes with the given total.
        for (int left = total; left > 0; left -= 255)
            sum.AddCheckSum(Bytes{static_cast<uint8_t>(std::min(left, 255))}, 0, 1);
        EXPECT_EQ(sum.GetChecksum(), folded) << total;
    }
}

}  // namespace Quillory
