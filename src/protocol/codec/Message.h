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

/// A type that the schema made.
template <class T>
concept MessageClass = std::same_as<decltype(T::Schema), const MessageType>;

/// Whether both messages would be written as the same bytes.
bool Equal(const MessageType& type, const void* a, const void* b);
/// The message as one line in the text form of Protocol Buffers, for logs and tests.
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
/// How tests show a message.
template <MessageClass T>
void PrintTo(const T& message, auto* out) {
    *out << ToText(message);
}

}  // namespace PbProtocol

}  // namespace Quillory
