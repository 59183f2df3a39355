/*
 * Converts between a `ProtoValue` and bytes, with the key choosing the type: messages are looked
 * up first, then enums. A message goes straight to the codec, while an enum number travels inside
 * a small wrapper message, so that both use the same encoding. Wrong value types and numbers
 * outside the enum end in an `Error`, and an unknown key gives no output.
 */
#include "protocol/pool/GamePBSerializer.h"

#include "engine/base/Format.h"
#include "protocol/codec/Codec.h"
#include "protocol/codec/MessageCodec.h"
#include "protocol/types/MessageLibrary.h"

namespace Quillory {

namespace {

/// The message in which an enum value is encoded.
struct EnumWrapper {
    int32_t value = 0;
    UnknownFields extensionObject;
    static const MessageType Schema;
};
// Without `AlwaysWritten`, the number 0 would equal the default and be left out; with it, 0
// becomes the bytes 08 00.
constexpr std::array<Field, 1> EnumWrapper_Fields = {
    Field(1, "value", FieldKind::Int32, offsetof(EnumWrapper, value)).AlwaysWritten()};
constexpr MessageType EnumWrapper::Schema =
    Describe<LoopedCodec, EnumWrapper, EnumWrapper_Fields>("EnumWrapper", -1, offsetof(EnumWrapper, extensionObject));

[[noreturn]] void ThrowWrongValue(const char* type) {
    throw Error(Format("The value isn't a {0}", type));
}

/// Returns the number of an enum value. Throws `Error` if `value` is something else.
int32_t NumberOf(const EnumType& type, const ProtoValue& value) {
    const auto* number = std::get_if<EnumValue>(&value);
    if (!number) ThrowWrongValue(type.name);
    return number->number;
}

}  // namespace

void GamePBSerializer::Serialize(int32_t key, const ProtoValue& value, ByteBuffer& dest) {
    if (const MessageType* type = MessageLibrary::FindMessage(key)) {
        const auto* message = std::get_if<AnyMessage>(&value);
        // Types are compared by address, so the value must refer to the very object that the
        // library returns for this key.
        if (!message || message->Type() != type) ThrowWrongValue(type->name);
        Encode(*type, message->Get(), dest);
    } else if (const EnumType* values = MessageLibrary::FindEnum(key)) {
        const int32_t number = NumberOf(*values, value);
        // Checked before encoding, so a number that is refused adds nothing to `dest`.
        if (!values->Find(number)) {
            throw Error(Format("No wire-value is mapped to the enum PbProtocol.{0}.{1} at position {2}", values->name,
                               number, dest.Size()));
        }
        Encode(EnumWrapper{.value = number}, dest);
    }
}

ProtoValue GamePBSerializer::Deserialize(int32_t key, ProtoValue value, std::string_view source) {
    const bool hasValue = !std::holds_alternative<std::monostate>(value);
    if (const MessageType* type = MessageLibrary::FindMessage(key)) {
        if (!hasValue) value = ProtoFactory::Get(*type);
        const auto* message = std::get_if<AnyMessage>(&value);
        if (!message || message->Type() != type) ThrowWrongValue(type->name);
        // The message isn't reset first, so fields that `source` lacks keep their values.
        Decode(*type, source, message->Get());
        return value;
    }
    const EnumType* values = MessageLibrary::FindEnum(key);
    // With an unknown key, the given value is dropped, not returned.
    if (!values) return {};
    // Only check the type of the given value: an enum value is replaced, not decoded into.
    if (hasValue && !std::holds_alternative<EnumValue>(value)) ThrowWrongValue(values->name);
    const int32_t number = Decode<EnumWrapper>(source).value;
    if (!values->Find(number)) {
        throw Error(Format("No PbProtocol.{0} enum is mapped to the wire-value {1}", values->name, number));
    }
    return EnumValue{values, number};
}

}  // namespace Quillory
