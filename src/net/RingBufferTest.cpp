/*
 * Checks that a ring buffer regains room only by regrouping and refuses a read larger than its
 * content, and that pooled byte buffers are reused, grow on writing and come back empty.
 */
#include "net/RingBuffer.h"

#include "engine/testing/GameTest.h"
#include "net/ByteBuffer.h"

namespace Quillory {

using ::testing::ElementsAre;
using Bytes = std::vector<uint8_t>;

class RingBufferTest : public GameTest {};

TEST_F(RingBufferTest, WinsRoomBackByRegrouping) {
    RingBuffer ring(10);
    EXPECT_TRUE(ring.AppendData(Bytes{1, 2, 3, 4, 5, 6, 7, 8}));
    EXPECT_TRUE(ring.PopData(6));
    // Two unread bytes remain, but they end at position 8 of 10, so only 2 bytes fit behind them
    // until `Regroup`.
    EXPECT_FALSE(ring.AppendData(Bytes(3)));
    ring.Regroup();
    EXPECT_TRUE(ring.AppendData(Bytes{9, 10, 11}));
    Bytes read(5);
    EXPECT_TRUE(ring.PopData(read));
    EXPECT_THAT(read, ElementsAre(7, 8, 9, 10, 11));
}

TEST_F(RingBufferTest, GivesNoPartOfWhatIsNotThere) {
    RingBuffer ring(10);
    ring.AppendData(Bytes(7));
    Bytes read(8);
    EXPECT_FALSE(ring.PopData(read));
    EXPECT_THAT(TakeErrors(), ElementsAre("RecvBuff invalid,fatal error,dataSize=8"));
    EXPECT_EQ(ring.GetBuffValidSize(), 7);
}

TEST_F(RingBufferTest, ByteBuffersComeBackAndGrow) {
    ByteBuffer::Initialize(1, 470);
    // The temporary lease ends with this statement, which returns the buffer to the pool. The
    // pointer is only compared afterwards.
    ByteBuffer* const first = ByteBuffer::Allocate(2000).get();
    ByteBuffer::Lease buffer = ByteBuffer::Allocate(2000);
    EXPECT_EQ(buffer.get(), first);
    EXPECT_EQ(buffer->Capacity(), 470);
    buffer->WriteBytes(Bytes(2000, 7));
    EXPECT_EQ(buffer->Capacity(), 4096);
    EXPECT_EQ(buffer->Readable()[1999], 7);
    // `buffer` is still leased here, so this needs a second one, hence the pool size of 2 below.
    ByteBuffer::Allocate(100).reset();
    buffer.reset();
    EXPECT_EQ(ByteBuffer::Allocate(1)->ReadableBytes(), 0);
    ByteBuffer::LogPool();
    EXPECT_THAT(TakeLog(), ElementsAre("ByteBuffer Pool Size:2"));
}

}  // namespace Quillory
