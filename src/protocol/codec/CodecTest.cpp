/*
 * Checks the codec against literal wire bytes, so a format change fails even if encoding and
 * decoding still agree with each other. Most tests encode a message and compare its bytes as text
 * from `Hex`; the others cover decoding and the text format. Each test builds its own messages and
 * buffers, so their order doesn't matter.
 */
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
    // Without the unsigned type, a byte such as FF could be formatted as a negative number.
    for (const uint8_t byte : bytes) text += Format("{0:X2} ", byte);
    if (!text.empty()) text.pop_back();
    return text;
}

TEST(Codec, WritesKnownBytes) {
    // A negative number without zigzag is extended to 64 bits, so it takes ten bytes after the
    // tag.
    EXPECT_EQ(Hex(Encode(vector3{.x = -1})), "08 FF FF FF FF FF FF FF FF FF 01");
    EXPECT_EQ(Hex(Encode(svector3{.x = -1})), "08 01");
    // Zeros in a list are written, because leaving them out would change its length.
    EXPECT_EQ(Hex(Encode(vecint{.values = {0, 5}})), "08 00 08 05");
    DamageData damage;
    damage.posVerify.Make();
    EXPECT_EQ(Hex(Encode(damage)), "42 00") << "a present but empty record should have length 0";
}

TEST(Codec, EncodesMoveRequest) {
    UserCmd move{.timeStamp = 1000, .skillState = 87420, .buffIndex = 12, .deltaCompressDisable = true};
    move.actorEulerRot = svector2{.x = 35050, .y = 9000};
    move.moveDir = svector2{.y = 100};
    move.forward = svector3{.x = 1000};
    move.clientSimPos = svector3{.x = -1500, .z = 2000};
    const C2BattleMoveCmdReq request{.moveList = {move, UserCmd()}};
    const std::string bytes = Encode(request);
    // Signed numbers use the zigzag encoding. For example, 1000 becomes 2000, which is D0 0F.
    EXPECT_EQ(Hex(bytes),
              "0A 27 "                          // the first move, with 39 bytes
              "0A 08 08 D4 A3 04 10 D0 8C 01 "  // actorEulerRot
              "10 E8 07 "                       // timeStamp
              "1A 03 10 C8 01 "                 // moveDir
              "20 F8 D5 0A "                    // skillState
              "28 18 "                          // buffIndex
              "32 03 08 D0 0F "                 // forward
              "3A 06 08 B7 17 18 A0 1F "        // clientSimPos
              "40 01 "                          // deltaCompressDisable
              "0A 00");                         // the second move, which is empty
    // The second move has no bytes, but must still come back as a list element.
    EXPECT_EQ(Decode<C2BattleMoveCmdReq>(bytes), request);
}

TEST(Codec, ReusesBufferAfterMove) {
    ByteBuffer buffer;
    Encode(vector3{.x = 1}, buffer);
    const ByteBuffer taken = std::move(buffer);
    // `Encode` appends, so bytes left behind by the move would give 08 01 08 02.
    Encode(vector3{.x = 2}, buffer);
    EXPECT_EQ(Hex(taken.View()), "08 01");
    EXPECT_EQ(Hex(buffer.View()), "08 02");
}

TEST(Codec, EscapesSpecialCharactersInText) {
    // Newline (10) and 0x7F (127) become three octal digits, 012 and 177, while `~` (0x7E) stays
    // as it is.
    EXPECT_EQ(ToText(ActorBaseData{.actorName = "\"\n\x7F~"}), R"(actorName: "\"\012\177~")");
}

TEST(Codec, DecodesMixOfPackedAndSingleNumbers) {
    // Tag 0A holds a packed run (0 and 5, later 9) and tag 08 a single 7. The `sv` suffix keeps
    // the zero byte from ending the data.
    const auto list = Decode<vecint>("\x0A\x02\x00\x05\x08\x07\x0A\x01\x09"sv);
    EXPECT_THAT(list.values, testing::ElementsAre(0, 5, 7, 9));
}

}  // namespace

}  // namespace Quillory
