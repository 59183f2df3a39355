#pragma once

#include <cstdint>
#include <string_view>

namespace Quillory {

/// The checksum of texts that the scripts compare. It is none of the usual CRC-32 sums: the table is built from the
/// highest bit, but read from the lowest byte.
class GetCRC32 {
public:
    static uint32_t crcMake(std::string_view str);
};

}  // namespace Quillory
