#pragma once

#include <cstddef>
#include <iterator>
#include <vector>

#include "protocol/codec/Optional.h"

namespace Quillory {

/// The part of `RecordList` that doesn't depend on the message type. Removed messages stay in memory, after the last
/// one in the list, and are reused by `Add`.
class RecordListBase {
public:
    size_t size() const { return mSize; }
    bool empty() const { return mSize == 0; }
    void Clear() { mSize = 0; }
    void RemoveAt(size_t index);

    void* const* Records() const { return mRecords.data(); }
    void* Add(const MessageType& type);
    void Assign(const MessageType& type, const RecordListBase& other);
    void Destroy(const MessageType& type);

protected:
    /// Returns the message at this index. Throws if the index is past the end of the list, even if a removed message is
    /// still in memory there.
    void* At(size_t index) const {
        if (index >= mSize) ThrowMissing("a record of a list");
        return mRecords[index];
    }

    std::vector<void*> mRecords;
    size_t mSize = 0;
};

/// A list of messages. Their addresses don't change when the list grows.
template <class T>
class RecordList : public RecordListBase {
public:
    template <class Value>
    class Iterator {
    public:
        using iterator_category = std::forward_iterator_tag;
        using value_type = T;
        using difference_type = ptrdiff_t;
        using pointer = Value*;
        using reference = Value&;

        explicit Iterator(void* const* current = nullptr) : mCurrent(current) {}
        Value& operator*() const { return *static_cast<T*>(*mCurrent); }
        Value* operator->() const { return static_cast<T*>(*mCurrent); }
        Iterator& operator++() {
            ++mCurrent;
            return *this;
        }
        Iterator operator++(int) { return Iterator(mCurrent++); }
        bool operator==(const Iterator&) const = default;

    private:
        void* const* mCurrent;
    };
    using value_type = T;
    using iterator = Iterator<T>;
    using const_iterator = Iterator<const T>;

    RecordList() = default;
    RecordList(std::initializer_list<T> records) {
        for (const T& record : records) Add(record);
    }
    RecordList(const RecordList& other) { *this = other; }
    RecordList(RecordList&& other) noexcept { Swap(other); }
    RecordList& operator=(RecordList&& other) noexcept {
        Swap(other);
        return *this;
    }
    RecordList& operator=(const RecordList& other) {
        Assign(T::Schema, other);
        return *this;
    }
    ~RecordList() { Destroy(T::Schema); }

    T& operator[](size_t index) { return *static_cast<T*>(At(index)); }
    const T& operator[](size_t index) const { return *static_cast<const T*>(At(index)); }
    T& back() { return (*this)[mSize - 1]; }
    const T& back() const { return (*this)[mSize - 1]; }

    iterator begin() { return iterator(mRecords.data()); }
    iterator end() { return iterator(mRecords.data() + mSize); }
    const_iterator begin() const { return const_iterator(mRecords.data()); }
    const_iterator end() const { return const_iterator(mRecords.data() + mSize); }

    /// Adds a message with default values at the end.
    T& Add() { return *static_cast<T*>(RecordListBase::Add(T::Schema)); }
    T& Add(const T& record) {
        T& added = Add();
        CopyMessage(T::Schema, &record, &added);
        return added;
    }

    void Swap(RecordList& other) noexcept {
        mRecords.swap(other.mRecords);
        std::swap(mSize, other.mSize);
    }
};

}  // namespace Quillory
