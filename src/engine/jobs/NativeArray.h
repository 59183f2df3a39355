/*
 * Owns a heap block whose length is set by the constructor, and exposes it through indexing,
 * iterators and spans. These are plain views without bounds checks, so an index must be below
 * `Length()`, and no view may outlive the block.
 */
#pragma once

#include <cstring>
#include <memory>
#include <span>
#include <type_traits>

namespace Quillory {

/// An array of fixed length, initialised with zeros. Threads may write different elements at the same time, even of
/// `bool`.
template <class T>
class NativeArray {
    static_assert(std::is_trivially_copyable_v<T> && std::is_trivially_destructible_v<T>);

public:
    using value_type = T;
    using const_iterator = const T*;

    NativeArray() = default;
    // `Clear` supplies the zeros, so the allocation skips them. Default member values of `T` don't
    // survive this: a `Color` element starts with alpha 0, not 1.
    explicit NativeArray(size_t length) : mData(std::make_unique_for_overwrite<T[]>(length)), mLength(length) {
        Clear();
    }

    size_t Length() const { return mLength; }
    T* Data() { return mData.get(); }
    const T* Data() const { return mData.get(); }
    T& operator[](size_t index) { return mData[index]; }
    const T& operator[](size_t index) const { return mData[index]; }
    T* begin() { return Data(); }
    T* end() { return Data() + mLength; }
    const T* begin() const { return Data(); }
    const T* end() const { return Data() + mLength; }
    operator std::span<T>() { return {Data(), mLength}; }
    operator std::span<const T>() const { return {Data(), mLength}; }

    void Clear() {
        // A default-constructed array has a null pointer, which `memset` doesn't accept even for 0
        // bytes.
        if (mLength > 0) std::memset(static_cast<void*>(Data()), 0, mLength * sizeof(T));
    }

private:
    std::unique_ptr<T[]> mData;
    size_t mLength = 0;
};

}  // namespace Quillory
