#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>

namespace Quillory {

/// A memory area divided into blocks of equal size. Each free block starts with a pointer to the next free block.
struct UnmanagedMemoryPool {
    std::unique_ptr<std::byte[]> Alloc;
    std::byte* Free = nullptr;
    int32_t BlockSize = 0;
    int32_t NumBlocks = 0;
};

/// Manually managed memory. Not used by the game.
class UnmanagedMemory {
public:
    static constexpr int32_t SizeOfPointer = sizeof(void*);
    static constexpr int32_t MinimumPoolBlockSize = SizeOfPointer;

    static void* Alloc(size_t size);
    /// Allocates zero-initialized memory.
    static void* Calloc(size_t size);
    static void Free(void* ptr);
    static void Memset(void* ptr, uint8_t value, size_t count);

    /// Creates a pool of `numBlocks` free blocks of `blockSize` bytes. Throws `Error` if one of the numbers is too
    /// small.
    static UnmanagedMemoryPool AllocPool(int32_t blockSize, int32_t numBlocks);
    /// Allocates a block from the pool. Logs an error and returns null if all blocks are in use.
    static void* Alloc(UnmanagedMemoryPool& pool);
    static void Free(UnmanagedMemoryPool& pool, void* ptr);
    /// Frees all blocks of the pool, whether they are in use or not.
    static void FreeAll(UnmanagedMemoryPool& pool);
};

}  // namespace Quillory
