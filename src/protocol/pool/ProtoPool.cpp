/*
 * Lends messages of one type and keeps the returned ones in a ring buffer. Only the buffer is
 * handled under the lock: messages are created, reset and destroyed outside it. A message is reset
 * when it is taken again, not when it is returned, so idle messages still have their old contents.
 */
#include "protocol/pool/ProtoPool.h"

#include "engine/base/Debug.h"
#include "engine/base/IdleMemory.h"

namespace Quillory {

void* ProtoPool::Get() {
    void* message = Take();
    if (!message) return CreateMessage(mType);
    ResetMessage(mType, message);
    return message;
}

void* ProtoPool::Take() {
    const std::lock_guard guard(mMutex);
    if (mCount == 0) return nullptr;
    void* oldest = mIdle[mFirst];
    mFirst = (mFirst + 1) % mIdle.size();
    --mCount;
    // Undoes the `ForbidAccess` of `Store`, before the caller resets or destroys the message.
    AllowAccess(oldest);
    return oldest;
}

void ProtoPool::Recycle(void* message) {
    if (!Store(message)) DestroyMessage(mType, message);
}

bool ProtoPool::Store(void* message) {
    const std::lock_guard guard(mMutex);
    if (mCount >= POOL_SIZE_LIMIT) return false;
    const bool isBufferFull = mCount == mIdle.size();
    if (isBufferFull) {
        // Double the size, which is never 0. First move the oldest message to the start, so that the free space comes
        // after the newest one.
        std::rotate(mIdle.begin(), mIdle.begin() + mFirst, mIdle.end());
        mFirst = 0;
        mIdle.resize(mCount * 2);
    }
    // With 32 places, `mFirst` 30 and `mCount` 5, the messages are at 30, 31, 0, 1 and 2, and the
    // new one goes to 3.
    mIdle[(mFirst + mCount) % mIdle.size()] = message;
    ++mCount;
    // Must happen under the lock. Otherwise another thread could take the message first, and then
    // lose access to it while using it.
    ForbidAccess(message);
    return true;
}

void ProtoPool::Dispose() {
    while (void* message = Take()) DestroyMessage(mType, message);
}

void ProtoPool::Log() const {
    if (const size_t count = Count()) Debug::Log("ProtoPool:PbProtocol.{0} InstanceCount:{1}", mType.name, count);
}

size_t ProtoPool::Count() const {
    const std::lock_guard guard(mMutex);
    return mCount;
}

}  // namespace Quillory
