#pragma once

#include <span>

#include "protocol/codec/Message.h"

namespace Quillory {

class ByteBuffer;
struct ReadError;

enum class FieldKind : uint8_t {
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
    Record,
};

enum class WireType : uint8_t { Varint, Fixed64, Length, GroupStart, GroupEnd, Fixed32 };

constexpr WireType WireTypeOf(FieldKind kind) {
    if (kind == FieldKind::Float) return WireType::Fixed32;
    return kind < FieldKind::String ? WireType::Varint : WireType::Length;
}

/// Where one field lies in its struct and how it is written.
struct Field {
    const char* name = "";
    const MessageType* record = nullptr;
    /// The value that a number or bool starts with; it is left out while it has that value.
    int32_t initial = 0;
    uint16_t number = 0;
    uint16_t offset = 0;
    FieldKind kind = FieldKind::Int32;
    bool repeated = false;
    /// Whether the field is written at its initial value too.
    bool always = false;
    /// The size in bytes of `tag`, which stands there as on the wire, the first byte lowest.
    uint8_t tagSize = 1;
    uint16_t tag = 0;

    constexpr Field() = default;
    constexpr Field(int fieldNumber, const char* fieldName, FieldKind fieldKind, size_t place,
                    const MessageType* held = nullptr)
        : name(fieldName), record(held), number(fieldNumber), offset(place), kind(fieldKind) {
        const uint32_t plain = fieldNumber << 3 | static_cast<uint32_t>(WireTypeOf(fieldKind));
        tagSize = plain < 128 ? 1 : 2;
        tag = plain < 128 ? plain : (plain & 127) | 128 | plain >> 7 << 8;
    }
    constexpr Field List() const {
        Field list = *this;
        list.repeated = true;
        return list;
    }
    constexpr Field Starts(int32_t value) const {
        Field field = *this;
        field.initial = value;
        return field;
    }
    constexpr Field Always() const {
        Field field = *this;
        field.always = true;
        return field;
    }
};

/// One message type of the library: its name, its type key, its fields in ascending order, and the steps that are made
/// from them.
struct MessageType {
    const char* name;
    int32_t key;
    std::span<const Field> fields;
    uint16_t size;
    /// Where the unknown fields lie, in bytes from the start of the message.
    uint16_t unknown;
    bool pooled;
    void (*reset)(const MessageType& type, void* message);
    uint8_t* (*write)(const MessageType& type, const void* message, uint8_t* out, ByteBuffer& buffer);
    /// Reads the bytes into the message. Gives their end, or null after an error.
    const uint8_t* (*read)(const MessageType& type, void* message, const uint8_t* at, const uint8_t* end,
                           ReadError& error);

    const Field* Find(uint64_t number) const;
    const Field* Find(std::string_view fieldName) const;
};

/// A value of an enumeration that has a name.
struct EnumMember {
    const char* name;
    int32_t value;
};

/// One enumeration of the library.
struct EnumType {
    const char* name;
    int32_t key;
    std::span<const EnumMember> members;

    const EnumMember* Find(int32_t value) const;
};

}  // namespace Quillory
