#pragma once

#include <cstddef>
#include <string>

#include "engine/base/Error.h"

namespace Quillory {

struct MessageType;

/// The life of a message by its field table, so that nothing of it is compiled for each type.
void* CreateMessage(const MessageType& type);
void DestroyMessage(const MessageType& type, void* message);
void CopyMessage(const MessageType& type, const void* from, void* to);
/// Gives a message back the state of a new one. Texts and lists keep the room that they have grown.
void ResetMessage(const MessageType& type, void* message);

template <class T>
void Reset(T& message) {
    ResetMessage(T::Schema, &message);
}
inline void Reset(std::string& text) {
    text.clear();
}

/// A record or text that a message may lack. It lies inside its owner; taking it again costs no memory.
template <class T>
class Optional {
public:
    Optional() = default;
    Optional(const T& value) : mPresent(true), mValue(value) {}
    Optional(T&& value) : mPresent(true), mValue(std::move(value)) {}
    Optional(const Optional& other) { *this = other; }
    Optional& operator=(const Optional& other) {
        if (other.mPresent) mValue = other.mValue;
        mPresent = other.mPresent;
        return *this;
    }

    explicit operator bool() const { return mPresent; }

    /// The value, made new if the message lacks it.
    T& Make() {
        if (!mPresent) Reset(mValue);
        mPresent = true;
        return mValue;
    }
    void Clear() { mPresent = false; }

    T* Get() { return mPresent ? &mValue : nullptr; }
    const T* Get() const { return mPresent ? &mValue : nullptr; }

    /// The value; throws when the message lacks it.
    T& operator*() { return need(Get(), "an optional record"); }
    const T& operator*() const { return need(Get(), "an optional record"); }
    T* operator->() { return &**this; }
    const T* operator->() const { return &**this; }

private:
    bool mPresent = false;
    alignas(8) T mValue;
};

/// Where the value of an `Optional` lies behind its flag, in bytes from the start.
inline constexpr size_t OptionalValue = 8;

}  // namespace Quillory
