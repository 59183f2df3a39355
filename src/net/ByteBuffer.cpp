/*
 * Lends byte buffers from a stack kept in the runtime state. Allocate pops a buffer into a Lease,
 * whose deleter, Dispose, clears it and pushes it back. WriteBytes grows the storage, and a
 * returned buffer keeps its grown size for the next borrower.
 */
#include "net/ByteBuffer.h"

#include <bit>

#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"

namespace Quillory {

namespace {

/// The last one back is the first one lent. Never shrinks.
struct Pool {
    std::vector<std::unique_ptr<ByteBuffer>> free;
};

}  // namespace

void ByteBuffer::Dispose::operator()(ByteBuffer* buffer) const {
    std::unique_ptr<ByteBuffer> owned(buffer);
    // Without a pool to return to, the buffer is freed here by `owned`.
    if (!Runtime::Has<Pool>()) return;
    owned->Clear();
    Runtime::State<Pool>().free.push_back(std::move(owned));
}

void ByteBuffer::Initialize(int count, int capacity) {
    auto& free = Runtime::State<Pool>().free;
    if (static_cast<int>(free.size()) >= count) return;
    for (int i = 0; i < count; ++i) free.push_back(std::make_unique<ByteBuffer>(capacity));
}

ByteBuffer::Lease ByteBuffer::Allocate(int capacity) {
    auto& free = Runtime::State<Pool>().free;
    if (free.empty()) return Lease(new ByteBuffer(capacity));
    Lease buffer(free.back().release());
    free.pop_back();
    return buffer;
}

void ByteBuffer::LogPool() {
    Debug::Log("ByteBuffer Pool Size:{0}", Runtime::State<Pool>().free.size());
}

void ByteBuffer::WriteBytes(std::span<const uint8_t> source) {
    const size_t needed = writeIndex + source.size();
    if (buf.size() < needed) {
        // From 100 bytes, a need of 101 gives 2 * 128 = 256, while a need of 300 gives 2 * 512 =
        // 1024.
        const size_t twice = 2 * std::bit_ceil(buf.size());
        buf.resize(twice >= needed ? twice : 2 * std::bit_ceil(needed));
    }
    std::copy(source.begin(), source.end(), buf.begin() + writeIndex);
    writeIndex += static_cast<int>(source.size());
}

}  // namespace Quillory
