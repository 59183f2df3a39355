#pragma once

#include <cstddef>
#include <string>

#include "engine/base/Error.h"

namespace Quillory {

struct MessageType;

/// Create, destroy and copy a message of any type, based on its field table. This avoids separate code for each type.
void* CreateMessage(const MessageType& type);
void DestroyMessage(const MessageType& type, void* message);
void CopyMessage(const MessageType& type, const void* from, void* to);
/// Resets a message to its default values. Strings and lists keep their memory for reuse.
void ResetMessage(const MessageType& type, void* message);

template <class T>
void Reset(T& message) {
    ResetMessage(T::Schema, &message);
}
inline void Reset(std::string& text) {
    text.clear();
}

/// A nested message or string that may be missing. Unlike `std::optional`, it keeps its memory when it is cleared.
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

    /// Returns the value. If it is missing, adds one with default values.
    T& Make() {
        if (!mPresent) Reset(mValue);
        mPresent = true;
        return mValue;
    }
    void Clear() { mPresent = false; }

    T* Get() { return mPresent ? &mValue : nullptr; }
    const T* Get() const { return mPresent ? &mValue : nullptr; }

    /// Returns the value. Throws if it is missing.
    T& operator*() { return need(Get(), "an optional record"); }
    const T& operator*() const { return need(Get(), "an optional record"); }
    T* operator->() { return &**this; }
    const T* operator->() const { return &**this; }

private:
    bool mPresent = false;
    alignas(8) T mValue;
};

/// Offset of the value in an `Optional`, in bytes.
inline constexpr size_t OptionalValue = 8;

}  // namespace Quillory
