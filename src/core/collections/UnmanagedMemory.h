#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>

namespace Quillory {

/// Blocks of one size in one piece of memory. A free block begins with the address of the next free one.
struct UnmanagedMemoryPool {
    std::unique_ptr<std::byte[]> Alloc;
    std::byte* Free = nullptr;
    int32_t BlockSize = 0;
    int32_t NumBlocks = 0;
};

/// Raw memory for code that manages it itself. Nothing in the game does.
class UnmanagedMemory {
public:
    static constexpr int32_t SizeOfPointer = sizeof(void*);
    static constexpr int32_t MinimumPoolBlockSize = SizeOfPointer;

    static void* Alloc(size_t size);
    /// New memory that is filled with zeros.
    static void* Calloc(size_t size);
    static void Free(void* ptr);
    static void Memset(void* ptr, uint8_t value, size_t count);

    static UnmanagedMemoryPool AllocPool(int32_t blockSize, int32_t numBlocks);
    /// Takes a block of the pool; none, and an error line, when all blocks are taken.
    static void* Alloc(UnmanagedMemoryPool& pool);
    static void Free(UnmanagedMemoryPool& pool, void* ptr);
    static void FreeAll(UnmanagedMemoryPool& pool);
};

}  // namespace Quillory
