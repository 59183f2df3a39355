#pragma once

#include "protocol/codec/MessageType.h"

namespace Quillory {

/// All types of the message library, by the key that the schema gives them and by name.
namespace MessageLibrary {

/// All message types, in the order of their keys.
std::span<const MessageType* const> Messages();
std::span<const EnumType* const> Enums();

/// The message type with that key or name; null where none has it.
const MessageType* FindMessage(int32_t key);
const MessageType* FindMessage(std::string_view name);
const EnumType* FindEnum(int32_t key);

}  // namespace MessageLibrary

}  // namespace Quillory
