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

}  // namespace Quillory
