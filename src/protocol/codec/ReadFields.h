#pragma once

#include "protocol/codec/WriteFields.h"

namespace Quillory {

/// The reason why the bytes can't be decoded, and the message type in which the error was found.
struct ReadError {
    const char* reason = nullptr;
    const MessageType* type = nullptr;

    std::nullptr_t Fail(const char* why) {
        reason = why;
        return nullptr;
    }
    std::nullptr_t In(const MessageType& message) {
        if (!type) type = &message;
        return nullptr;
    }
};

/// Reads a varint that has more than one byte, or is truncated.
const uint8_t* ReadLongVarint(const uint8_t* at, const uint8_t* end, uint64_t& value, ReadError& error);

QUILLORY_INLINE const uint8_t* ReadVarint(const uint8_t* at, const uint8_t* end, uint64_t& value, ReadError& error) {
    if (at == end || *at >= 128) return ReadLongVarint(at, end, value, error);
    value = *at;
    return at + 1;
}

/// Reads a length. Returns the start of the data that follows, and stores its end in `bodyEnd`.
QUILLORY_INLINE const uint8_t* ReadLength(const uint8_t* at, const uint8_t* end, const uint8_t*& bodyEnd,
                                          ReadError& error) {
    uint64_t length;
    at = ReadVarint(at, end, length, error);
    if (!at) return nullptr;
    if (length > static_cast<uint64_t>(end - at)) return error.Fail("a length exceeds the data");
    bodyEnd = at + length;
    return at;
}

template <FieldKind kind>
QUILLORY_INLINE Value<kind> FromVarint(uint64_t bits) {
    if constexpr (kind == FieldKind::SInt32) {
        const auto value = static_cast<uint32_t>(bits);
        return static_cast<int32_t>(value >> 1 ^ (0 - (value & 1)));
    } else if constexpr (kind == FieldKind::SInt64) {
        return static_cast<int64_t>(bits >> 1 ^ (0 - (bits & 1)));
    } else {
        return static_cast<Value<kind>>(bits);
    }
}

template <FieldKind kind>
QUILLORY_INLINE const uint8_t* ReadNumber(const uint8_t* at, const uint8_t* end, Value<kind>& value, ReadError& error) {
    if constexpr (kind == FieldKind::Float) {
        if (end - at < 4) return error.Fail("the data ends inside a value");
        std::memcpy(&value, at, 4);
        return at + 4;
    } else {
        uint64_t bits;
        at = ReadVarint(at, end, bits, error);
        if (!at) return nullptr;
        if (kind == FieldKind::Bool && bits > 1) return error.Fail("a bool is neither 0 nor 1");
        value = FromVarint<kind>(bits);
        return at;
    }
}

QUILLORY_INLINE void* AddRecord(const Field& field, void* message) {
    const MessageType& type = *field.record;
    if (field.repeated) return As<RecordListBase>(message, field.offset).Add(type);
    bool& present = RecordPresence(field, message);
    void* record = RecordMemory(field, message);
    if (!present) type.reset(type, record);
    present = true;
    return record;
}

/// Reads a value after its tag. Single values are replaced, nested messages are merged, and lists and bytes are
/// extended.
template <FieldKind kind, bool repeated>
QUILLORY_INLINE const uint8_t* ReadField(const Field& field, void* message, const uint8_t* at, const uint8_t* end,
                                         ReadError& error) {
    if constexpr (!IsNumber(kind)) {
        const uint8_t* bodyEnd;
        at = ReadLength(at, end, bodyEnd, error);
        if (!at) return nullptr;
        if constexpr (kind == FieldKind::Record) {
            return field.record->read(*field.record, AddRecord(field, message), at, bodyEnd, error);
        } else {
            const auto* text = reinterpret_cast<const char*>(at);
            if constexpr (repeated) {
                MemberOf<kind, repeated>(field, message).emplace_back(text, bodyEnd - at);
            } else if constexpr (kind == FieldKind::String) {
                MemberOf<kind, repeated>(field, message).assign(text, bodyEnd - at);
            } else {
                std::string& value = MemberOf<kind, repeated>(field, message).Make();
                if (kind != FieldKind::Bytes) value.clear();
                value.append(text, bodyEnd - at);
            }
            return bodyEnd;
        }
    } else if constexpr (repeated) {
        Value<kind> value;
        at = ReadNumber<kind>(at, end, value, error);
        if (at) MemberOf<kind, repeated>(field, message).push_back(value);
        return at;
    } else {
        return ReadNumber<kind>(at, end, MemberOf<kind, repeated>(field, message), error);
    }
}

/// Returns the next two bytes, to be compared with the tag of a field.
QUILLORY_INLINE uint32_t NextTag(const uint8_t* at) {
    uint16_t tag;
    std::memcpy(&tag, at, 2);
    return tag;
}
QUILLORY_INLINE bool Matches(const Field& field, uint32_t next) {
    return field.tagSize == 1 ? static_cast<uint8_t>(next) == field.tag : next == field.tag;
}

/// Reads a field that is unknown, out of order, or encoded in an unusual way.
const uint8_t* ReadUnexpectedField(const MessageType& type, void* message, const uint8_t* at, const uint8_t* end,
                                   ReadError& error);

}  // namespace Quillory
