/*
 * Keeps the storage behind a record list: the first `mSize` pointers are its messages, and those
 * after them are spares that wait for reuse.
 */
#include "protocol/codec/RecordList.h"

#include "protocol/codec/MessageType.h"

namespace Quillory {

void* RecordListBase::Add(const MessageType& type) {
    if (mSize == mRecords.size()) mRecords.push_back(nullptr);
    void*& record = mRecords[mSize];
    if (record) {
        type.reset(type, record);
    } else {
        record = CreateMessage(type);
    }
    ++mSize;
    return record;
}

void RecordListBase::Assign(const MessageType& type, const RecordListBase& other) {
    if (this == &other) return;
    Clear();
    for (size_t i = 0; i < other.mSize; ++i) CopyMessage(type, other.mRecords[i], Add(type));
}

void RecordListBase::Destroy(const MessageType& type) {
    // Includes the spares, which `mSize` doesn't count.
    for (void* record : mRecords) DestroyMessage(type, record);
    mRecords.clear();
    mSize = 0;
}

void RecordListBase::RemoveAt(size_t index) {
    At(index);
    // Puts the removed message first among the spares: removing index 1 of A, B, C leaves A, C,
    // then B.
    std::rotate(mRecords.begin() + index, mRecords.begin() + index + 1, mRecords.begin() + mSize);
    --mSize;
}

}  // namespace Quillory
