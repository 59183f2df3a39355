#include "protocol/codec/Codec.h"

#include <gmock/gmock.h>

#include "engine/base/Format.h"
#include "protocol/messages/Battle.h"

namespace Quillory {

using namespace PbProtocol;
using namespace std::literals;

namespace {

std::string Hex(std::string_view bytes) {
    std::string text;
    for (const uint8_t byte : bytes) text += Format("{0:X2} ", byte);
    if (!text.empty()) text.pop_back();
    return text;
}

TEST(Codec, WritesKnownBytes) {
    EXPECT_EQ(Hex(Encode(vector3{.x = -1})), "08 FF FF FF FF FF FF FF FF FF 01");
    EXPECT_EQ(Hex(Encode(svector3{.x = -1})), "08 01");
    EXPECT_EQ(Hex(Encode(vecint{.values = {0, 5}})), "08 00 08 05");
    DamageData damage;
    damage.posVerify.Make();
    EXPECT_EQ(Hex(Encode(damage)), "42 00") << "a present but empty record has length 0";
}

TEST(Codec, ReadsPackedAndSingleNumbersMixed) {
    const auto list = Decode<vecint>("\x0A\x02\x00\x05\x08\x07\x0A\x01\x09"sv);
    EXPECT_THAT(list.values, testing::ElementsAre(0, 5, 7, 9));
}

}  // namespace

}  // namespace Quillory
