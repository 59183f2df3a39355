#pragma once

#include <string>

#include "protocol/codec/MessageType.h"

namespace Quillory {

/// Returns the name of a protocol enum value, or its number if it has no name.
template <class Enum>
std::string EnumName(Enum value) {
    const EnumMember* member = SchemaOf(value).Find(value);
    return member ? member->name : std::to_string(value);
}

}  // namespace Quillory
