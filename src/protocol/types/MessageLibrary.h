#pragma once

#include "protocol/codec/MessageType.h"

namespace Quillory {

/// Finds the types of the schema by their name or key.
namespace MessageLibrary {

/// Returns all message types, sorted by key.
std::span<const MessageType* const> Messages();
std::span<const EnumType* const> Enums();

/// Returns the message type with that key. Null if there is none.
const MessageType* FindMessage(int32_t key);
const MessageType* FindMessage(std::string_view name);
const EnumType* FindEnum(int32_t key);

}  // namespace MessageLibrary

}  // namespace Quillory
