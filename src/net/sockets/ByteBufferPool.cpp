#include "net/sockets/ByteBufferPool.h"

#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"

namespace Quillory {

namespace {

/// The buffers that are not in use. The pool never shrinks, so it grows to the maximum number of buffers in use at the
/// same time.
struct FreeBuffers {
    std::vector<std::unique_ptr<std::vector<uint8_t>>> all;
};

}  // namespace

void ByteBufferPool::Return::operator()(std::vector<uint8_t>* buffer) const {
    std::unique_ptr<std::vector<uint8_t>> owned(buffer);
    if (Runtime::Has<FreeBuffers>()) Runtime::State<FreeBuffers>().all.push_back(std::move(owned));
}

void ByteBufferPool::Initialize(int count, int capacity) {
    auto& free = Runtime::State<FreeBuffers>().all;
    if (static_cast<int>(free.size()) >= count) return;
    for (int i = 0; i < count; ++i) {
        free.push_back(std::make_unique<std::vector<uint8_t>>());
        free.back()->reserve(capacity);
    }
}

ByteBufferPool::Lease ByteBufferPool::Allocate(std::span<const uint8_t> bytes) {
    auto& free = Runtime::State<FreeBuffers>().all;
    if (free.empty()) free.push_back(std::make_unique<std::vector<uint8_t>>());
    Lease buffer(free.back().release());
    free.pop_back();
    buffer->assign(bytes.begin(), bytes.end());
    return buffer;
}

void ByteBufferPool::LogPool() {
    Debug::Log("ByteBuffer Pool Size:{0}", Runtime::State<FreeBuffers>().all.size());
}

}  // namespace Quillory
