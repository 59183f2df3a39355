#pragma once

#include <span>

#include "protocol/codec/Message.h"

namespace Quillory {

class ByteBuffer;
struct ReadError;

enum class FieldKind : uint8_t {
    // Numbers come first, see `IsNumber`.
    Int32,
    Int64,
    UInt32,
    UInt64,
    SInt32,
    SInt64,
    Float,
    Bool,
    String,
    OptionalString,
    Bytes,
    /// A nested message.
    Record,
};

/// Returns whether fields of this kind are stored as numbers or bools.
constexpr bool IsNumber(FieldKind kind) {
    return kind < FieldKind::String;
}

enum class WireType : uint8_t { Varint, Fixed64, Length, GroupStart, GroupEnd, Fixed32 };

constexpr WireType WireTypeOf(FieldKind kind) {
    if (kind == FieldKind::Float) return WireType::Fixed32;
    return IsNumber(kind) ? WireType::Varint : WireType::Length;
}

/// Describes a field: where its struct stores it, and how it is encoded.
struct Field {
    const char* name = "";
    const MessageType* record = nullptr;
    /// Default value of a number or bool. The field isn't written while it has this value.
    int32_t defaultValue = 0;
    uint16_t number = 0;
    uint16_t offset = 0;
    FieldKind kind = FieldKind::Int32;
    bool repeated = false;
    /// Whether the field is written even if it has its default value.
    bool alwaysWritten = false;
    /// Size of `tag` in bytes.
    uint8_t tagSize = 1;
    /// The encoded tag, with its first byte in the lowest bits.
    uint16_t tag = 0;

    constexpr Field() = default;
    constexpr Field(int fieldNumber, const char* fieldName, FieldKind fieldKind, size_t memberOffset,
                    const MessageType* recordType = nullptr)
        : name(fieldName), record(recordType), number(fieldNumber), offset(memberOffset), kind(fieldKind) {
        const uint32_t plain = fieldNumber << 3 | static_cast<uint32_t>(WireTypeOf(fieldKind));
        tagSize = plain < 128 ? 1 : 2;
        tag = plain < 128 ? plain : (plain & 127) | 128 | plain >> 7 << 8;
    }
    constexpr Field List() const {
        Field list = *this;
        list.repeated = true;
        return list;
    }
    constexpr Field WithDefault(int32_t value) const {
        Field field = *this;
        field.defaultValue = value;
        return field;
    }
    constexpr Field AlwaysWritten() const {
        Field field = *this;
        field.alwaysWritten = true;
        return field;
    }
};

/// Describes a message type: its fields in ascending order, and the functions that reset, write and read its messages.
struct MessageType {
    const char* name;
    int32_t key;
    std::span<const Field> fields;
    uint16_t size;
    /// Offset of the unknown fields from the start of the message, in bytes.
    uint16_t unknownOffset;
    bool pooled;
    void (*reset)(const MessageType& type, void* message);
    uint8_t* (*write)(const MessageType& type, const void* message, uint8_t* out, ByteBuffer& buffer);
    /// Decodes the bytes into the message. Returns `end`, or null after an error.
    const uint8_t* (*read)(const MessageType& type, void* message, const uint8_t* at, const uint8_t* end,
                           ReadError& error);

    const Field* Find(uint64_t number) const;
    const Field* Find(std::string_view fieldName) const;
};

/// A named value of an enum.
struct EnumMember {
    const char* name;
    int32_t value;
};

/// Describes an enum.
struct EnumType {
    const char* name;
    int32_t key;
    std::span<const EnumMember> members;

    const EnumMember* Find(int32_t value) const;
};

}  // namespace Quillory
