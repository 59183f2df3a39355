/*
 * Checks how the byte queue regains room and handles reads that are too long, and that
 * `ByteBufferPool` hands out a returned buffer again. The pool test sets up its own pool of two
 * buffers.
 */
#include "net/sockets/RingBuffer.h"

#include "engine/testing/GameTest.h"
#include "net/sockets/ByteBufferPool.h"

namespace Quillory {

using ::testing::ElementsAre;
using Bytes = std::vector<uint8_t>;

class RingBufferTest : public GameTest {};

TEST_F(RingBufferTest, RegroupFreesRoom) {
    RingBuffer ring(10);
    EXPECT_TRUE(ring.AppendData(Bytes{1, 2, 3, 4, 5, 6, 7, 8}));
    EXPECT_TRUE(ring.PopData(6));
    // Eight of ten bytes are written, which leaves room for two. The six popped ones don't count
    // before `Regroup`.
    EXPECT_FALSE(ring.AppendData(Bytes(3)));
    ring.Regroup();
    EXPECT_TRUE(ring.AppendData(Bytes{9, 10, 11}));
    Bytes read(5);
    EXPECT_TRUE(ring.PopData(read));
    EXPECT_THAT(read, ElementsAre(7, 8, 9, 10, 11));
}

TEST_F(RingBufferTest, PopsNothingIfTooFewBytes) {
    RingBuffer ring(10);
    ring.AppendData(Bytes(7));
    Bytes read(8);
    EXPECT_FALSE(ring.PopData(read));
    EXPECT_THAT(TakeErrors(), ElementsAre("RecvBuff invalid,fatal error,dataSize=8"));
    EXPECT_EQ(ring.GetBuffValidSize(), 7);
}

TEST_F(RingBufferTest, ReusesBuffers) {
    ByteBufferPool::Initialize(/*count=*/2, /*capacity=*/470);
    auto first = ByteBufferPool::Allocate(Bytes{1, 2, 3});
    const auto second = ByteBufferPool::Allocate(Bytes(2000, 7));
    const auto* const address = first.get();

    // Return the first buffer, and take one again.
    first.reset();
    // The reset above has to come first: the right side runs before the assignment releases the
    // old buffer, so `first` would otherwise still hold it.
    first = ByteBufferPool::Allocate(Bytes{4});
    EXPECT_EQ(first.get(), address) << "should be the same buffer";
    EXPECT_THAT(*first, ElementsAre(4));

    // The second buffer is still in use, so only one is in the pool.
    first.reset();
    ByteBufferPool::LogPool();
    EXPECT_THAT(TakeLog(), ElementsAre("ByteBuffer Pool Size:1"));
}

}  // namespace Quillory
