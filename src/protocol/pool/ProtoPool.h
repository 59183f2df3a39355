#pragma once

#include <mutex>
#include <vector>

#include "protocol/codec/MessageType.h"

namespace Quillory {

/// A pool of unused messages of one type. The message that was returned first is also reused first.
class ProtoPool {
public:
    static constexpr size_t POOL_SIZE_LIMIT = 1000;

    explicit ProtoPool(const MessageType& type) : mType(type) {}
    ~ProtoPool() { Dispose(); }
    ProtoPool(const ProtoPool&) = delete;
    ProtoPool& operator=(const ProtoPool&) = delete;

    void* Get();
    void Recycle(void* message);
    void Dispose();
    void Log() const;
    size_t Count() const;

private:
    void* Take();

    const MessageType& mType;
    mutable std::mutex mMutex;
    /// Ring buffer of idle messages. The oldest one is at `mFirst`.
    std::vector<void*> mIdle = std::vector<void*>(32);
    size_t mFirst = 0;
    size_t mCount = 0;
};

}  // namespace Quillory
