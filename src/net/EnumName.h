#pragma once

#include <string>

#include "protocol/codec/MessageType.h"

namespace Quillory {

/// The name of a value of the protocol's enumerations; the number where it has none.
template <class Enum>
std::string EnumName(Enum value) {
    const EnumMember* member = SchemaOf(value).Find(value);
    return member ? member->name : std::to_string(value);
}

}  // namespace Quillory
