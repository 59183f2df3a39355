#pragma once

#include "protocol/codec/ByteBuffer.h"
#include "protocol/codec/MessageType.h"

namespace Quillory {

/// Appends the message to the buffer, in the wire format of Protocol Buffers.
void Encode(const MessageType& type, const void* message, ByteBuffer& buffer);
/// Decodes the bytes into an existing message: numbers and strings are replaced, nested messages are merged, and lists
/// are extended. If the bytes are malformed, throws `Error` and leaves the message partially filled.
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
