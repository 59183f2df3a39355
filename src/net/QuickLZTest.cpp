#include "net/QuickLZ.h"

#include <gtest/gtest.h>

#include <fstream>
#include <iterator>

namespace Quillory {

namespace {

std::vector<uint8_t> Read(const std::string& name) {
    std::ifstream file("src/net/testdata/quicklz/" + name, std::ios::binary);
    EXPECT_TRUE(file) << name;
    return {std::istreambuf_iterator<char>(file), {}};
}

}  // namespace

class QuickLZTest : public ::testing::TestWithParam<std::tuple<const char*, int>> {
protected:
    std::string name = std::get<0>(GetParam());
    std::vector<uint8_t> raw = Read(name + ".raw");
    std::vector<uint8_t> packed = Read(name + ".level" + std::to_string(std::get<1>(GetParam())) + ".qlz");
};

TEST_P(QuickLZTest, DecompressesBlocksOfServers) {
    std::vector<uint8_t> target(raw.size());
    ASSERT_EQ(QuickLZ::Decompress(packed, target), static_cast<int>(raw.size()));
    EXPECT_EQ(target, raw);
    EXPECT_EQ(QuickLZ::Decompress(packed, std::span(target).first(raw.size() - 1)), -1);
}

TEST_P(QuickLZTest, RejectsTruncatedAndSurvivesMalformedBlocks) {
    // Exactly as large as needed, so that the address sanitizer detects any access beyond the end.
    std::vector<uint8_t> target(raw.size());
    for (size_t size = 0; size < packed.size(); size += 1 + size / 50) {
        const std::vector<uint8_t> cut(packed.begin(), packed.begin() + size);
        EXPECT_EQ(QuickLZ::Decompress(cut, target), -1) << size;
    }

    // Change about every eighth byte at the start of the data, but not the header: a wrong size there would be rejected
    // before the data is read. The result doesn't matter, as long as nothing outside `target` is written.
    constexpr size_t kHeaderSize = 9, kEnd = 60;
    uint32_t random = 1;
    for (int i = 0; i < 300; ++i) {
        std::vector<uint8_t> malformed = packed;
        for (size_t at = kHeaderSize; at < malformed.size() && at < kEnd; ++at) {
            // A simple random number generator, whose highest bits are the best.
            random = random * 1664525 + 1013904223;
            const bool isChanged = random >> 29 == 0;
            if (isChanged) malformed[at] ^= random >> 16;
        }
        EXPECT_LE(QuickLZ::Decompress(malformed, target), static_cast<int>(raw.size()));
    }
}

INSTANTIATE_TEST_SUITE_P(Vectors, QuickLZTest,
                         ::testing::Combine(::testing::Values("noise", "one-byte", "records", "short", "zeros"),
                                            ::testing::Values(1, 2, 3)));

}  // namespace Quillory
