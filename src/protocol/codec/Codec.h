#pragma once

#include <ostream>

#include "protocol/codec/ByteBuffer.h"
#include "protocol/codec/MessageType.h"

namespace Quillory {

/// Appends the message to the buffer in Protocol Buffers form.
void Encode(const MessageType& type, const void* message, ByteBuffer& buffer);
/// Reads the bytes into the message: numbers and texts are replaced, records merge, lists grow. Throws `Error` when the
/// bytes are broken; the message is then partly filled.
void Decode(const MessageType& type, std::string_view bytes, void* message);
/// Whether both would be written as the same bytes.
bool Equal(const MessageType& type, const void* a, const void* b);
/// One line in the text form of Protocol Buffers, for logs and tests.
std::string ToText(const MessageType& type, const void* message);

template <MessageClass T>
void Encode(const T& message, ByteBuffer& buffer) {
    Encode(T::Schema, &message, buffer);
}
template <MessageClass T>
std::string Encode(const T& message) {
    ByteBuffer buffer;
    Encode(message, buffer);
    return std::string(buffer.View());
}
template <MessageClass T>
void Decode(std::string_view bytes, T& message) {
    Decode(T::Schema, bytes, &message);
}
template <MessageClass T>
T Decode(std::string_view bytes) {
    T message;
    Decode(bytes, message);
    return message;
}
template <MessageClass T>
std::string ToText(const T& message) {
    return ToText(T::Schema, &message);
}

namespace PbProtocol {

template <MessageClass T>
bool operator==(const T& a, const T& b) {
    return Equal(T::Schema, &a, &b);
}
/// How the tests show a message.
template <MessageClass T>
void PrintTo(const T& message, std::ostream* out) {
    *out << ToText(message);
}

}  // namespace PbProtocol

}  // namespace Quillory
