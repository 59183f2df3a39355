#pragma once

#include "protocol/codec/MessageType.h"

namespace Quillory {

template <MessageClass T>
struct Recycler;

/// Owns a message from a pool. The message returns to the pool when this pointer is destroyed.
template <MessageClass T>
using PooledMessage = std::unique_ptr<T, Recycler<T>>;

class AnyMessage;
class ProtoPool;

/// Provides messages of all types from their pools. If a type has no pool, its messages are created and destroyed each
/// time.
class ProtoFactory {
public:
    /// Returns a message whose fields have their default values. Its strings and lists may still have memory from
    /// earlier use.
    template <MessageClass T>
    static PooledMessage<T> Get() {
        return PooledMessage<T>(static_cast<T*>(Take(T::Schema)));
    }
    static AnyMessage Get(const MessageType& type);

    /// Returns the pool of a type, and creates it if necessary. Null if messages of this type are never pooled.
    static ProtoPool* AddProtoPool(const MessageType& type);
    static ProtoPool* FindProtoPool(const MessageType& type);
    /// Destroys all idle messages, but keeps the pools.
    static void Dispose();
    /// Destroys all pools and their idle messages.
    static void ClearProtoPool();
    static void LogPoolInfo();

private:
    template <MessageClass T>
    friend struct Recycler;
    friend class AnyMessage;

    static void* Take(const MessageType& type);
    static void Recycle(const MessageType& type, void* message);
};

template <MessageClass T>
struct Recycler {
    void operator()(T* message) const { ProtoFactory::Recycle(T::Schema, message); }
};

/// A message whose type is only known at run time. Returns to its pool when the `AnyMessage` is destroyed.
class AnyMessage {
public:
    AnyMessage() = default;
    template <MessageClass T>
    AnyMessage(PooledMessage<T> message) : mType(&T::Schema), mMessage(message.release()) {}
    AnyMessage(AnyMessage&& other) noexcept { Swap(other); }
    AnyMessage& operator=(AnyMessage&& other) noexcept {
        AnyMessage taken(std::move(other));
        Swap(taken);
        return *this;
    }
    ~AnyMessage() {
        if (mMessage) ProtoFactory::Recycle(*mType, mMessage);
    }

    explicit operator bool() const { return mMessage != nullptr; }
    const MessageType* Type() const { return mType; }
    void* Get() const { return mMessage; }
    /// Returns the message as a T. Null if it is of another type.
    template <MessageClass T>
    T* As() const {
        return mType == &T::Schema ? static_cast<T*>(mMessage) : nullptr;
    }

private:
    friend class ProtoFactory;
    AnyMessage(const MessageType& type, void* message) : mType(&type), mMessage(message) {}
    void Swap(AnyMessage& other) noexcept {
        std::swap(mType, other.mType);
        std::swap(mMessage, other.mMessage);
    }

    const MessageType* mType = nullptr;
    void* mMessage = nullptr;
};

/// Creates and destroys the pools of all message types. Config tables have none: they are read once and stay in memory.
class PbProtocolPool {
public:
    static void InitPbProtocolPool();
    static void DestroyPbProtocolPool();
};

}  // namespace Quillory
