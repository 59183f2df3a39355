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

    /// Returns the oldest idle message, reset to its default values. If there is none, creates one.
    void* Get();
    /// Returns a message to the pool. Destroys it if the pool already has `POOL_SIZE_LIMIT` messages.
    void Recycle(void* message);
    /// Destroys all idle messages.
    void Dispose();
    void Log() const;
    size_t Count() const;

private:
    /// Removes and returns the oldest idle message. Returns null if there is none.
    void* Take();
    /// Adds an idle message. Returns false if the pool is full.
    bool Store(void* message);

    const MessageType& mType;
    mutable std::mutex mMutex;
    /// Ring buffer of idle messages: `mCount` of them, starting with the oldest one at `mFirst`. Never empty.
    std::vector<void*> mIdle = std::vector<void*>(32);
    size_t mFirst = 0;
    size_t mCount = 0;
};

}  // namespace Quillory
