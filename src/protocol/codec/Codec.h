#pragma once

#include "protocol/codec/ByteBuffer.h"
#include "protocol/codec/MessageType.h"

namespace Quillory {

/// Appends the message to the buffer in Protocol Buffers form.
void Encode(const MessageType& type, const void* message, ByteBuffer& buffer);
/// Reads the bytes into the message: numbers and texts are replaced, records merge, lists grow. Throws `Error` when the
/// bytes are broken; the message is then partly filled.
void Decode(const MessageType& type, std::string_view bytes, void* message);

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

}  // namespace Quillory
