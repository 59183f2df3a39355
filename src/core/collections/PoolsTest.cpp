#include "core/collections/ArrayPool.h"
#include "core/collections/CircularList.h"
#include "core/collections/ObjectCache.h"
#include "core/collections/ObjectLoopArray.h"
#include "core/collections/SimplePool.h"
#include "core/collections/UnManagedList.h"
#include "core/collections/UnmanagedMemory.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

using ::testing::ElementsAre;
using ::testing::SizeIs;

class PoolsTest : public GameTest {};

TEST_F(PoolsTest, RoundsArrayLengthsUpToPowersOfTwo) {
    SmallArrayPool<int> pool(/*maxArrayLength=*/128, /*maxArraysPerBucket=*/512);
    const std::pair<int, size_t> lengths[] = {{0, 0}, {1, 2}, {2, 2}, {3, 4}, {100, 128}, {128, 128}, {129, 129}};
    for (const auto& [wanted, given] : lengths) EXPECT_THAT(pool.Rent(wanted), SizeIs(given)) << wanted;
    EXPECT_THROW(pool.Rent(-1), Error);
    EXPECT_THROW(SmallArrayPool<int>(0, 0), Error);
}

TEST_F(PoolsTest, ReusesReturnedArraysWithOldValuesUnlessCleared) {
    // The pool rounds lengths up to powers of two, so arrays for 3 and 4 values are the same.
    SmallArrayPool<int> pool(/*maxArrayLength=*/128, /*maxArraysPerBucket=*/512);
    auto array = pool.Rent(3);
    array[1] = 7;
    const int* memory = array.data();
    pool.Return(std::move(array));
    array = pool.Rent(4);
    EXPECT_EQ(array.data(), memory);
    EXPECT_EQ(array[1], 7);
    pool.Return(std::move(array), /*clearArray=*/true);
    EXPECT_EQ(pool.Rent(4)[1], 0);
}

TEST_F(PoolsTest, RejectsReturnedArraysOfOtherLengths) {
    SmallArrayPool<int> pool(/*maxArrayLength=*/128, /*maxArraysPerBucket=*/512);
    // Empty and oversized arrays are ignored.
    pool.Return({});
    pool.Return(std::vector<int>(4096));
    // The lengths of the pool's arrays are powers of two, starting with 2.
    for (const int foreign : {1, 100}) EXPECT_THROW(pool.Return(std::vector<int>(foreign)), Error);
    EXPECT_THAT(TakeErrors(),
                ElementsAre("Buffer Length is:2", "Array Length is:1", "Buffer Length is:128", "Array Length is:100"));
}

TEST_F(PoolsTest, UsesNextBucketWhenOneIsExhausted) {
    // Two arrays of each length. When those of lengths 2 and 4 are rented, the pool makes new ones of length 2.
    SmallArrayPool<int> pool(/*maxArrayLength=*/5000, /*maxArraysPerBucket=*/2);
    std::vector<size_t> sizes;
    for (int i = 0; i < 6; ++i) sizes.push_back(pool.Rent(2).size());
    EXPECT_THAT(sizes, ElementsAre(2, 2, 4, 4, 2, 2));
    TakeLog();
    pool.LogPoolState();
    EXPECT_THAT(TakeLog(), SizeIs(10)) << "should log one line for each length from 2 to 1024";
}

TEST_F(PoolsTest, SharesOneArrayPoolPerType) {
    EXPECT_EQ(ArrayPool<float>::Shared(), nullptr);
    auto* pool = ArrayPool<float>::CreateSmallPool(128, 512);
    EXPECT_EQ(ArrayPool<float>::CreateSmallPool(8, 8), nullptr);
    EXPECT_EQ(ArrayPool<float>::Shared(), pool);
    EXPECT_EQ(ArrayPool<int>::Shared(), nullptr);
    EXPECT_THAT(TakeErrors(), ElementsAre("SmallArrayPool Already Created!"));
}

TEST_F(PoolsTest, RefusesToReleaseObjectTwice) {
    // Count the calls of the two actions.
    int gets = 0, releases = 0;
    struct Item : SimplePooled {};
    SimplePool<Item> pool([&](Item&) { ++gets; }, [&](Item&) { ++releases; });
    Item* a = pool.Get();
    Item* b = pool.Get();
    pool.Release(a);
    pool.Release(b);
    pool.Release(a);
    EXPECT_THAT(TakeErrors(),
                ElementsAre("Internal error. Trying to destroy object that is already released to pool."));
    EXPECT_EQ(pool.countAll, 2);
    EXPECT_EQ(pool.countInactive(), 2);

    // The pool lends the object that was released last. When it is empty, it creates a new one.
    EXPECT_EQ(pool.Get(), b);
    EXPECT_EQ(pool.Get(), a);
    EXPECT_NE(pool.Get(), a);
    EXPECT_EQ(pool.countActive(), 3);
    EXPECT_EQ(gets, 5);
    EXPECT_EQ(releases, 2);
}

TEST_F(PoolsTest, KeepsOneObjectPoolPerType) {
    using List = std::vector<int>;
    ObjectCache cache;
    auto list = cache.Get<List>();
    list->push_back(1);
    cache.Push(std::move(list));
    EXPECT_THAT(*cache.Get<List>(), ElementsAre(1)) << "should get the same list again";

    // A custom pool, which clears returned lists, can only be registered if there is no pool for this type yet.
    const auto make = [] { return std::make_unique<List>(); };
    const auto custom = std::make_shared<ObjectPool<List>>(make, [](List& used) { used.clear(); });
    EXPECT_THROW(cache.RegisterCustomObjectPool(custom), Error);
    cache.Reset();
    cache.RegisterCustomObjectPool(custom);
    cache.Push(std::make_unique<List>(3));
    EXPECT_THAT(*cache.Get<List>(), SizeIs(0));
}

TEST_F(PoolsTest, FullQueueReusesOldestObject) {
    ObjectLoopArray<int> queue(2);
    int* x = &queue.GetEmptyObject();
    int* y = &queue.GetEmptyObject();
    EXPECT_EQ(&queue.GetEmptyObject(), x);
    EXPECT_EQ(queue.arrayCount(), 2);
    EXPECT_EQ(queue.NextObject(), y) << "`x` is now the newest object";
    EXPECT_EQ(queue.NextObject(), x);
    EXPECT_EQ(queue.NextObject(), nullptr);
}

TEST_F(PoolsTest, FullCircularListOverwritesOldestValue) {
    CircularList<int> list(3);
    for (int i = 1; i <= 4; ++i) list.Add(i);
    EXPECT_THAT(list.GetArray(), ElementsAre(4, 2, 3));
    // Index 0 is the oldest value. In a full list, index -1 is the newest.
    EXPECT_THAT((std::vector{list[0], list[2], list[-1]}), ElementsAre(2, 4, 4));
    EXPECT_THROW(list[3], Error);
    list.Clear();
    list.Add(9);
    EXPECT_THAT(list.GetArray(), ElementsAre(9, 2, 3)) << "clearing should keep the old values in memory";
}

TEST_F(PoolsTest, AllocatesBlocksFromMemoryPool) {
    UnmanagedMemoryPool pool = UnmanagedMemory::AllocPool(/*blockSize=*/12, /*numBlocks=*/3);
    // Allocates a block, and returns its offset in the pool.
    const auto allocate = [&] { return static_cast<std::byte*>(UnmanagedMemory::Alloc(pool)) - pool.Alloc.get(); };
    EXPECT_THAT((std::vector{allocate(), allocate(), allocate()}), ElementsAre(0, 12, 24));
    EXPECT_EQ(UnmanagedMemory::Alloc(pool), nullptr) << "all three blocks are in use";
    EXPECT_THAT(TakeErrors(), SizeIs(1)) << "should log that no block is free";
    UnmanagedMemory::Free(pool, pool.Alloc.get() + 12);
    EXPECT_EQ(allocate(), 12) << "should reuse the free block";
    UnmanagedMemory::FreeAll(pool);
    EXPECT_THAT((std::vector{allocate(), allocate(), allocate()}), ElementsAre(0, 12, 24));
}

TEST_F(PoolsTest, AllocatesZeroedMemory) {
    auto* bytes = static_cast<uint8_t*>(UnmanagedMemory::Calloc(8));
    EXPECT_EQ(bytes[7], 0);
    UnmanagedMemory::Free(bytes);
    UnmanagedMemory::Free(nullptr);
}

TEST_F(PoolsTest, GrowingListsDoubleTheirCapacity) {
    // Add nine values: first 5, then copies of it.
    UnManagedList<int> list(1);
    std::vector<uint32_t> capacities;
    for (int i = 0; i < 9; ++i) {
        // Adding one of the list's own elements has to work even if the list moves to larger memory.
        list.Add(i == 0 ? 5 : list[0]);
        capacities.push_back(list.Capacity());
    }
    constexpr int kMinCapacity = 4;
    EXPECT_THAT(capacities, ElementsAre(kMinCapacity, 4, 4, 4, 8, 8, 8, 8, 16));
    list.EnsureCapacity(100);
    EXPECT_EQ(list.Capacity(), 100u);
    EXPECT_EQ(list.Get(8), 5);
    EXPECT_THROW(list[9], Error);
    list.Dispose();
    EXPECT_EQ(list.Count(), 0u);
}

}  // namespace Quillory
