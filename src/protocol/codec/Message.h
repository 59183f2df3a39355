#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "protocol/codec/Optional.h"
#include "protocol/codec/RecordList.h"
#include "protocol/codec/UnknownFields.h"

namespace Quillory {

struct MessageType;
struct EnumType;

/// A message type generated from the schema.
template <class T>
concept MessageClass = std::same_as<decltype(T::Schema), const MessageType>;

/// Returns whether both messages are encoded as the same bytes.
bool Equal(const MessageType& type, const void* a, const void* b);
/// Returns the message as one line in the text format of Protocol Buffers, for logs and tests.
std::string ToText(const MessageType& type, const void* message);

template <MessageClass T>
std::string ToText(const T& message) {
    return ToText(T::Schema, &message);
}

namespace PbProtocol {

template <MessageClass T>
bool operator==(const T& a, const T& b) {
    return Equal(T::Schema, &a, &b);
}
/// Lets GoogleTest print messages.
template <MessageClass T>
void PrintTo(const T& message, auto* out) {
    *out << ToText(message);
}

}  // namespace PbProtocol

}  // namespace Quillory
