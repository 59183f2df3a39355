#pragma once

#include "protocol/codec/MessageType.h"

namespace Quillory {

template <MessageClass T>
struct Recycler;

/// A message lent from its pool. It goes back once, with all that it holds, when its owner lets go of it.
template <MessageClass T>
using Lent = std::unique_ptr<T, Recycler<T>>;

class AnyMessage;
class ProtoPool;

/// Lends messages of every type. A type without a pool works as well: its messages are made and released.
class ProtoFactory {
public:
    /// Lends a message like a new one; its texts and lists may have room from earlier use.
    template <MessageClass T>
    static Lent<T> Get() {
        return Lent<T>(static_cast<T*>(Take(T::Schema)));
    }
    static AnyMessage Get(const MessageType& type);

    /// The pool of the type, made when it has none; null for a type that is never pooled.
    static ProtoPool* AddProtoPool(const MessageType& type);
    static ProtoPool* FindProtoPool(const MessageType& type);
    /// Releases all idle messages; the pools stay.
    static void Dispose();
    /// Releases all idle messages, and takes the pools away too.
    static void ClearProtoPool();
    static void LogPoolInfo();

private:
    template <MessageClass T>
    friend struct Recycler;
    friend class AnyMessage;

    static void* Take(const MessageType& type);
    static void GiveBack(const MessageType& type, void* message);
};

template <MessageClass T>
struct Recycler {
    void operator()(T* message) const { ProtoFactory::GiveBack(T::Schema, message); }
};

/// A lent message whose type is known at run time only.
class AnyMessage {
public:
    AnyMessage() = default;
    template <MessageClass T>
    AnyMessage(Lent<T> message) : mType(&T::Schema), mMessage(message.release()) {}
    AnyMessage(AnyMessage&& other) noexcept { Swap(other); }
    AnyMessage& operator=(AnyMessage&& other) noexcept {
        AnyMessage taken(std::move(other));
        Swap(taken);
        return *this;
    }
    ~AnyMessage() {
        if (mMessage) ProtoFactory::GiveBack(*mType, mMessage);
    }

    explicit operator bool() const { return mMessage != nullptr; }
    const MessageType* Type() const { return mType; }
    void* Get() const { return mMessage; }
    /// The message as a T; null when it is of another type.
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

/// The pools of all messages: every type but the config tables, which are read once and stay.
class PbProtocolPool {
public:
    static void InitPbProtocolPool();
    static void DestroyPbProtocolPool();
};

}  // namespace Quillory
