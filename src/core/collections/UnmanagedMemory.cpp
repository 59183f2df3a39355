#include "core/collections/UnmanagedMemory.h"

#include <cstdlib>
#include <new>

#include "engine/base/Debug.h"
#include "engine/base/Error.h"

namespace Quillory {

namespace {

// Copy the pointers with memcpy: blocks can have any size, so they may not be aligned for pointers.

void SetNext(std::byte* block, std::byte* next) {
    std::memcpy(block, &next, sizeof next);
}

std::byte* Next(const std::byte* block) {
    std::byte* next;
    std::memcpy(&next, block, sizeof next);
    return next;
}

void* Checked(void* memory, size_t size) {
    if (!memory && size > 0) throw std::bad_alloc();
    return memory;
}

}  // namespace

void* UnmanagedMemory::Alloc(size_t size) {
    return Checked(std::malloc(size), size);
}

void* UnmanagedMemory::Calloc(size_t size) {
    return Checked(std::calloc(size, 1), size);
}

void UnmanagedMemory::Free(void* ptr) {
    std::free(ptr);
}

void UnmanagedMemory::Memset(void* ptr, uint8_t value, size_t count) {
    if (count > 0) std::memset(ptr, value, count);
}

UnmanagedMemoryPool UnmanagedMemory::AllocPool(int32_t blockSize, int32_t numBlocks) {
    if (blockSize < MinimumPoolBlockSize) throw Error("Out of range: blockSize");
    if (numBlocks < 1) throw Error("Out of range: numBlocks");
    const size_t size = static_cast<size_t>(blockSize) * static_cast<size_t>(numBlocks);
    UnmanagedMemoryPool pool{.Alloc = std::make_unique_for_overwrite<std::byte[]>(size),
                             .Free = nullptr,
                             .BlockSize = blockSize,
                             .NumBlocks = numBlocks};
    // Put all blocks into the list of free blocks.
    FreeAll(pool);
    return pool;
}

void* UnmanagedMemory::Alloc(UnmanagedMemoryPool& pool) {
    std::byte* block = pool.Free;
    if (block) pool.Free = Next(block);
    else Debug::LogError("All {0} blocks of the pool are in use", pool.NumBlocks);
    return block;
}

void UnmanagedMemory::Free(UnmanagedMemoryPool& pool, void* ptr) {
    if (!ptr) return;
    auto* block = static_cast<std::byte*>(ptr);
    SetNext(block, pool.Free);
    pool.Free = block;
}

void UnmanagedMemory::FreeAll(UnmanagedMemoryPool& pool) {
    pool.Free = nullptr;
    // `Free` adds a block to the start of the list. Begin with the last block, so that `Alloc` starts with the first.
    for (int32_t i = pool.NumBlocks - 1; i >= 0; --i) {
        Free(pool, pool.Alloc.get() + static_cast<size_t>(i) * static_cast<size_t>(pool.BlockSize));
    }
}

}  // namespace Quillory
