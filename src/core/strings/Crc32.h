#pragma once

#include <cstdint>
#include <string_view>

namespace Quillory {

/// Checksum for scripts. Not a standard CRC-32: the table is meant for processing the highest bit first, but is used as
/// if it were for the lowest bit first.
class GetCRC32 {
public:
    static uint32_t crcMake(std::string_view str);
};

}  // namespace Quillory
