/*
 * Checks which message types get a pool, in which order idle messages are reused, and that a
 * reused message equals a new one. The fixture adds the pools before each test, and they start
 * without idle messages. A test therefore has to take messages and return them before it can see
 * any reuse.
 */
#include "protocol/pool/ProtoFactory.h"

#include "engine/testing/GameTest.h"
#include "protocol/codec/Codec.h"
#include "protocol/messages/Auth.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Lobby.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/pool/ProtoPool.h"
#include "protocol/types/MessageLibrary.h"

namespace Quillory {

using namespace PbProtocol;
using namespace std::literals;

class ProtoFactoryTest : public GameTest {
protected:
    ProtoFactoryTest() { PbProtocolPool::InitPbProtocolPool(); }
};

TEST_F(ProtoFactoryTest, PoolsAllMessagesExceptTables) {
    const auto pooled = std::ranges::count_if(MessageLibrary::Messages(), [](const MessageType* type) {
        return ProtoFactory::FindProtoPool(*type) != nullptr;
    });
    EXPECT_GE(pooled, 829) << "should pool at least the messages that existed when this test was written";
    EXPECT_FALSE(ProtoFactory::FindProtoPool(ActorInfos::Schema));
    EXPECT_FALSE(ProtoFactory::FindProtoPool(ActorInfosData::Schema));
    EXPECT_FALSE(ProtoFactory::FindProtoPool(Log::Content::Schema));
}

TEST_F(ProtoFactoryTest, ReusesOldestMessageWithDefaults) {
    // Take two messages, fill the first one, and return both. The first one is then the oldest message in the pool.
    auto first = ProtoFactory::Get<Battle2CDamageInfoNotify>();
    // The first message is still lent, so the pool has nothing idle and creates a second one.
    auto second = ProtoFactory::Get<Battle2CDamageInfoNotify>();
    // One hit with an empty `posVerify`, and a field that the message doesn't know.
    Decode("\x0A\x04\x08\x01\x42\x00\xF8\x3F\x05"sv, *first);
    ASSERT_TRUE(first->damageList[0].posVerify);
    ASSERT_FALSE(first->extensionObject.Empty());
    const void* const recycled = first.get();
    const void* const record = &first->damageList[0];
    first.reset();
    second.reset();

    const auto again = ProtoFactory::Get<Battle2CDamageInfoNotify>();
    // Had the pool reused the newest message first, this would be the address of `second`.
    EXPECT_EQ(again.get(), recycled);
    EXPECT_EQ(*again, Battle2CDamageInfoNotify()) << "should be empty again";
    EXPECT_EQ(&again->damageList.Add(), record) << "should reuse the record that the message had before";
    // The record had `posVerify` set by the decoding, so reusing its memory must not bring the old
    // value back.
    EXPECT_EQ(again->damageList[0], DamageData());
}

TEST_F(ProtoFactoryTest, ResetsToDefaultsOfSchema) {
    // The temporary pointer returns the message at the end of the statement. The next line
    // therefore gets the same message back after a reset, not a new one. The default of
    // `newRecord` is true, so clearing the memory to zero wouldn't be enough.
    ProtoFactory::Get<StoreDrawData>()->newRecord = false;
    EXPECT_TRUE(ProtoFactory::Get<StoreDrawData>()->newRecord);
    ProtoFactory::Get<Log>()->time = 5;
    EXPECT_EQ(ProtoFactory::Get<Log>()->time, 0);
    ProtoFactory::Get<LogTag>()->key = "tag"s;
    EXPECT_FALSE(ProtoFactory::Get<LogTag>()->key);
}

TEST_F(ProtoFactoryTest, KeepsThousandIdleMessages) {
    std::vector<PooledMessage<vector3>> lent;
    // All messages are held at the same time, so that 1001 different ones exist, one more than the
    // pool accepts.
    for (int i = 0; i < 1001; ++i) lent.push_back(ProtoFactory::Get<vector3>());
    // Returns all of them. The pool stores 1000 and destroys the last.
    lent.clear();
    EXPECT_EQ(ProtoFactory::FindProtoPool(vector3::Schema)->Count(), ProtoPool::POOL_SIZE_LIMIT);
    ProtoFactory::LogPoolInfo();
    EXPECT_THAT(TakeLog(), testing::ElementsAre("ProtoPool:PbProtocol.vector3 InstanceCount:1000"));
    ProtoFactory::Dispose();
    EXPECT_EQ(ProtoFactory::FindProtoPool(vector3::Schema)->Count(), 0);
}

TEST_F(ProtoFactoryTest, WorksWithoutPools) {
    auto lent = ProtoFactory::Get<vector3>();
    PbProtocolPool::DestroyPbProtocolPool();
    // The message came from a pool that is gone by now, so it is destroyed instead of stored.
    lent.reset();
    EXPECT_EQ(*ProtoFactory::Get<vector3>(), vector3());
    EXPECT_FALSE(ProtoFactory::FindProtoPool(vector3::Schema));
}

}  // namespace Quillory
