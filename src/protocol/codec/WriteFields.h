#pragma once

#include "protocol/codec/ByteBuffer.h"
#include "protocol/codec/Values.h"

#define QUILLORY_INLINE [[gnu::always_inline]] inline

namespace Quillory {

template <class Number>
QUILLORY_INLINE uint8_t* PutVarint(uint8_t* out, Number value) {
    while (value >= 128) {
        *out++ = static_cast<uint8_t>(value | 128);
        value >>= 7;
    }
    *out++ = static_cast<uint8_t>(value);
    return out;
}

QUILLORY_INLINE uint8_t* PutTag(uint8_t* out, const Field& field) {
    std::memcpy(out, &field.tag, 2);
    return out + field.tagSize;
}

/// Zigzag encoding, which keeps small negative numbers short: 0, -1, 1, -2 become 0, 1, 2, 3.
template <class Number>
QUILLORY_INLINE std::make_unsigned_t<Number> ZigzagOf(Number value) {
    using Unsigned = std::make_unsigned_t<Number>;
    constexpr int kSignBit = 8 * sizeof(Number) - 1;
    return static_cast<Unsigned>(value) << 1 ^ static_cast<Unsigned>(value >> kSignBit);
}

template <FieldKind kind>
QUILLORY_INLINE uint8_t* PutNumber(uint8_t* out, Value<kind> value) {
    if constexpr (kind == FieldKind::Float) {
        std::memcpy(out, &value, 4);
        return out + 4;
    } else if constexpr (kind == FieldKind::Bool) {
        *out = value;
        return out + 1;
    } else if constexpr (kind == FieldKind::Int32) {
        // Protocol Buffers encodes negative values with 64 bits.
        if (value < 0) return PutVarint(out, static_cast<uint64_t>(static_cast<int64_t>(value)));
        return PutVarint(out, static_cast<uint32_t>(value));
    } else if constexpr (kind == FieldKind::SInt32 || kind == FieldKind::SInt64) {
        return PutVarint(out, ZigzagOf(value));
    } else {
        return PutVarint(out, static_cast<std::make_unsigned_t<Value<kind>>>(value));
    }
}

QUILLORY_INLINE uint8_t* PutText(uint8_t* out, const Field& field, const std::string& text, ByteBuffer& buffer) {
    out = PutVarint(PutTag(out, field), text.size());
    return buffer.Put(out, text);
}

/// Called if the length of a nested message doesn't fit into the byte that was reserved for it. Moves the message's
/// data, which ends at `out`, to make room, and writes the length.
uint8_t* WidenLength(size_t lengthAt, uint8_t* out, ByteBuffer& buffer);

/// Writes a nested message. Reserves one byte for its length. If that isn't enough, the data is moved afterwards.
QUILLORY_INLINE uint8_t* PutRecord(uint8_t* out, const Field& field, const void* record, ByteBuffer& buffer) {
    out = PutTag(out, field);
    const size_t lengthAt = out - buffer.Data();
    out = field.record->write(*field.record, record, out + 1, buffer);
    const size_t length = out - buffer.Data() - lengthAt - 1;
    if (length >= 128) return WidenLength(lengthAt, out, buffer);
    buffer.Data()[lengthAt] = static_cast<uint8_t>(length);
    return buffer.Ensure(out);
}

/// Writes a field. The buffer always has room for all numbers of a message that aren't in lists, so only lists, strings
/// and nested messages have to check for room.
template <FieldKind kind, bool repeated>
QUILLORY_INLINE uint8_t* WriteField(const Field& field, const void* message, uint8_t* out, ByteBuffer& buffer) {
    if constexpr (kind == FieldKind::Record) {
        if constexpr (repeated) {
            const auto& list = MemberOf<kind, repeated>(field, message);
            for (size_t i = 0; i < list.size(); ++i) out = PutRecord(out, field, list.Records()[i], buffer);
            return out;
        } else {
            const void* record = FindRecord(field, message);
            return record ? PutRecord(out, field, record, buffer) : out;
        }
    } else if constexpr (repeated) {
        for (const auto& value : MemberOf<kind, repeated>(field, message)) {
            if constexpr (kind == FieldKind::String) {
                out = PutText(out, field, value, buffer);
            } else {
                out = buffer.Ensure(PutNumber<kind>(PutTag(out, field), value));
            }
        }
        return out;
    } else {
        const auto& value = MemberOf<kind, repeated>(field, message);
        if constexpr (kind == FieldKind::String) {
            return value.empty() ? out : PutText(out, field, value, buffer);
        } else if constexpr (kind == FieldKind::OptionalString || kind == FieldKind::Bytes) {
            return value ? PutText(out, field, *value.Get(), buffer) : out;
        } else {
            if (value == static_cast<Value<kind>>(field.defaultValue) && !field.alwaysWritten) return out;
            return PutNumber<kind>(PutTag(out, field), value);
        }
    }
}

}  // namespace Quillory
