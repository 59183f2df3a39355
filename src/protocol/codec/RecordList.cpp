#include "protocol/codec/RecordList.h"

#include "protocol/codec/MessageType.h"

namespace Quillory {

void* RecordStore::Add(const MessageType& type) {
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

void RecordStore::Assign(const MessageType& type, const RecordStore& other) {
    if (this == &other) return;
    Clear();
    for (size_t i = 0; i < other.mSize; ++i) CopyMessage(type, other.mRecords[i], Add(type));
}

void RecordStore::Destroy(const MessageType& type) {
    for (void* record : mRecords) DestroyMessage(type, record);
    mRecords.clear();
    mSize = 0;
}

void RecordStore::RemoveAt(size_t index) {
    At(index);
    std::rotate(mRecords.begin() + index, mRecords.begin() + index + 1, mRecords.begin() + mSize);
    --mSize;
}

}  // namespace Quillory
