#pragma once

#include "protocol/codec/ReadFields.h"

namespace Quillory {

/// Sets a field to its default value. Strings, lists and nested messages keep their memory.
template <FieldKind kind, bool repeated>
QUILLORY_INLINE void ResetField(const Field& field, void* message) {
    auto& member = MemberOf<kind, repeated>(field, message);
    if constexpr (IsNumber(kind) && !repeated) {
        member = static_cast<Value<kind>>(field.defaultValue);
    } else if constexpr (kind == FieldKind::Record && !repeated) {
        RecordPresence(field, message) = false;
    } else if constexpr (requires { member.Clear(); }) {
        // An `Optional` or a list of messages.
        member.Clear();
    } else {
        // A `std::string` or `std::vector`.
        member.clear();
    }
}

/// Appends the fields that the message's type doesn't know, as they were received.
QUILLORY_INLINE uint8_t* WriteUnknown(const MessageType& type, const void* message, uint8_t* out, ByteBuffer& buffer) {
    const auto& unknown = As<UnknownFields>(message, type.unknownOffset);
    return unknown.Empty() ? out : buffer.Put(out, unknown.Bytes());
}

/// Resets, writes and reads messages of any type with a loop over the field table. Small, and fast enough for most
/// types.
struct LoopedCodec {
    static constexpr bool Pooled = true;
    static void Reset(const MessageType& type, void* message);
    static uint8_t* Write(const MessageType& type, const void* message, uint8_t* out, ByteBuffer& buffer);
    static const uint8_t* Read(const MessageType& type, void* message, const uint8_t* at, const uint8_t* end,
                               ReadError& error);

    template <const auto&>
    using For = LoopedCodec;
};

/// Resets, writes and reads messages of one type with an unrolled loop, in which each field is a constant. Faster but
/// larger, so it is only used for battle messages and config tables. All fields of a type are inlined into one
/// function, which keeps the current position in a register.
template <const auto& fields, class Indices = std::make_index_sequence<fields.size()>>
struct UnrolledCodec;

template <const auto& fields, size_t... i>
struct UnrolledCodec<fields, std::index_sequence<i...>> {
    static void Reset(const MessageType& type, void* message) {
        (ResetField<fields[i].kind, fields[i].repeated>(fields[i], message), ...);
        As<UnknownFields>(message, type.unknownOffset).Clear();
    }

    static uint8_t* Write(const MessageType& type, const void* message, uint8_t* out, ByteBuffer& buffer) {
        out = buffer.Ensure(out);
        ((out = WriteField<fields[i].kind, fields[i].repeated>(fields[i], message, out, buffer)), ...);
        return WriteUnknown(type, message, out, buffer);
    }

    /// Reads a message. Fields in the usual order cost one comparison each. All other fields have to be looked up by
    /// their number.
    static const uint8_t* Read(const MessageType& type, void* message, const uint8_t* at, const uint8_t* end,
                               ReadError& error) {
        while (end - at >= 2) {
            [[maybe_unused]] uint32_t next = NextTag(at);
            if ((ReadRun<i>(message, at, end, next, error) && ...))
                at = ReadUnexpectedField(type, message, at, end, error);
            if (!at) return error.In(type);
        }
        if (at != end) error.Fail("the data ends inside a field");
        return at == end ? at : error.In(type);
    }

private:
    /// Reads the field `fields[index]`, including all repetitions, if it comes next in the data. Returns false at the
    /// end of the data or after an error.
    template <size_t index>
    QUILLORY_INLINE static bool ReadRun(void* message, const uint8_t*& at, const uint8_t* end, uint32_t& next,
                                        ReadError& error) {
        constexpr const Field& field = fields[index];
        while (Matches(field, next)) {
            at = ReadField<field.kind, field.repeated>(field, message, at + field.tagSize, end, error);
            if (!at || end - at < 2) return false;
            next = NextTag(at);
            if (!field.repeated) break;
        }
        return true;
    }
};

/// Resets, writes and reads messages that are often sent or received. Uses `UnrolledCodec` for speed, except in builds
/// with sanitizers.
struct FastCodec {
    static constexpr bool Pooled = true;
#ifdef QUILLORY_SANITIZED
    template <const auto&>
    using For = LoopedCodec;
#else
    template <const auto& fields>
    using For = UnrolledCodec<fields>;
#endif
};

/// Resets, writes and reads config tables. These need no pool, because they are read once and stay in memory.
struct TableCodec : FastCodec {
    static constexpr bool Pooled = false;
};

/// Creates the description of a message type. Types that are declared inside another message type have no pool.
template <class Codec, class T, const auto& fields>
constexpr MessageType Describe(std::string_view name, int32_t key, size_t unknownOffset) {
    using FieldCodec = typename Codec::template For<fields>;
    static_assert(fields.size() * 12 <= ByteBuffer::Room,
                  "numbers are written without checking the size of the buffer");
    return {
        .name = name.data(),
        .key = key,
        .fields = fields,
        .size = sizeof(T),
        .unknownOffset = static_cast<uint16_t>(unknownOffset),
        .pooled = Codec::Pooled && name.find('.') == name.npos,
        .reset = &FieldCodec::Reset,
        .write = &FieldCodec::Write,
        .read = &FieldCodec::Read,
    };
}

}  // namespace Quillory
