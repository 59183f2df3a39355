/*
 * Tests key lookup and the conversion of messages and enum values in both directions, including
 * values that must be refused. The expected bytes are spelled out, so the tests pin the encoding
 * itself and not just a round trip. They depend on fixed schema numbers, which have to be updated
 * if the schema is renumbered.
 */
#include "protocol/pool/GamePBSerializer.h"

#include <gmock/gmock.h>

#include "engine/base/Error.h"
#include "protocol/messages/Auth.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/types/MessageLibrary.h"

namespace Quillory {

using namespace PbProtocol;
using namespace std::literals;

namespace {

/// Keys of `vector3`, of another message, and of the enum `EServiceType`.
constexpr int32_t kVector3 = 650, kOtherMessage = 655, kServiceType = 250;

/// Returns a key that no type has.
int32_t UnusedKey() {
    // Relies on the list being sorted by key, and on no enum having the number after the last
    // message.
    return MessageLibrary::Messages().back()->key + 1;
}

std::string Written(int32_t key, const ProtoValue& value) {
    ByteBuffer buffer;
    GamePBSerializer::Serialize(key, value, buffer);
    return std::string(buffer.View());
}

TEST(GamePBSerializer, KnowsKeyOfEachType) {
    EXPECT_EQ(GamePBSerializer::GetKeyImpl<AccumulatedRechargInfosData>(), 0);
    EXPECT_EQ(GamePBSerializer::GetKeyImpl<vector3>(), kVector3);
    EXPECT_EQ(GamePBSerializer::GetKeyImpl<Log::Content>(), 1527);
    EXPECT_EQ(GamePBSerializer::GetKeyImpl<EServiceType>(), kServiceType);
    EXPECT_EQ(GamePBSerializer::GetKeyImpl<std::string>(), -1);
    EXPECT_GE(MessageLibrary::Enums().size(), 255u);
}

TEST(GamePBSerializer, EncodesMessageWithMatchingKey) {
    auto position = ProtoFactory::Get<vector3>();
    position->y = 5;
    const ProtoValue value = AnyMessage(std::move(position));
    // Byte 10 is the field number 2 shifted left by 3, with wire type 0 for a varint. Fields left
    // at their defaults aren't written.
    EXPECT_EQ(Written(kVector3, value), "\x10\x05") << "should write field 2, which is y";
    EXPECT_THROW(Written(kOtherMessage, value), Error);
    EXPECT_THROW(Written(kVector3, {}), Error);
    for (const int32_t unused : {-1, 24, UnusedKey(), 100000}) EXPECT_EQ(Written(unused, value), "") << unused;
}

TEST(GamePBSerializer, DecodesIntoGivenMessage) {
    const std::string_view yIs5 = "\x10\x05", xIs7 = "\x08\x07";
    ProtoValue read = GamePBSerializer::Deserialize(kVector3, {}, yIs5);
    // Only kept to compare addresses: the message itself changes hands through `read`.
    const void* first = std::get<AnyMessage>(read).Get();
    read = GamePBSerializer::Deserialize(kVector3, std::move(read), xIs7);
    EXPECT_EQ(std::get<AnyMessage>(read).Get(), first) << "should be the same message";
    // `y` comes from the first call, because the second one merges into the message.
    EXPECT_EQ(*std::get<AnyMessage>(read).As<vector3>(), (vector3{.x = 7, .y = 5}));
    EXPECT_THROW(GamePBSerializer::Deserialize(kOtherMessage, std::move(read), ""), Error);
    EXPECT_EQ(GamePBSerializer::Deserialize(UnusedKey(), {}, xIs7).index(), 0) << "the result should be empty";
}

TEST(GamePBSerializer, AcceptsOnlyMembersOfEnum) {
    // An enum is written like a message with the number in field 1 (byte 8). `LobbyService` is 15.
    EXPECT_EQ(Written(kServiceType, EnumValue{nullptr, LobbyService}), "\x08\x0F");
    EXPECT_THROW(Written(kServiceType, EnumValue{nullptr, 20}), Error) << "there is no service 20";
    EXPECT_THROW(Written(kServiceType, {}), Error);

    const int32_t connect = GamePBSerializer::GetKeyImpl<EConnectStatus>();
    const auto read = [&](std::string_view bytes) {
        return std::get<EnumValue>(GamePBSerializer::Deserialize(connect, {}, bytes)).number;
    };
    // Reads 1 into the number, passes over field 2 as unknown, then replaces the 1 with 2.
    EXPECT_EQ(read("\x08\x01\x10\x09\x08\x02"), EConnectStatus_Connected) << "the last value of field 1 should count";
    EXPECT_THROW(read("\x08\x04"), Error) << "no member of `EConnectStatus` has the number 4";
    // The bytes alone would be accepted, as 2 is a member, so the error must come from the type of
    // the given value.
    EXPECT_THROW(GamePBSerializer::Deserialize(connect, AnyMessage(ProtoFactory::Get<vector3>()), "\x08\x02"), Error);
}

}  // namespace

}  // namespace Quillory
