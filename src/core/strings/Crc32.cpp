#include "core/strings/Crc32.h"

namespace Quillory {

namespace {

constexpr std::array<uint32_t, 256> MakeTable() {
    std::array<uint32_t, 256> table{};
    for (uint32_t i = 0; i < table.size(); ++i) {
        table[i] = i << 24;
        for (int bit = 0; bit < 8; ++bit) table[i] = table[i] << 1 ^ (table[i] >> 31 ? 0x04C11DB7 : 0);
    }
    return table;
}

constexpr std::array<uint32_t, 256> kCrcTable = MakeTable();

}  // namespace

uint32_t GetCRC32::crcMake(std::string_view str) {
    uint32_t crc = 0xFFFFFFFF;
    for (const uint8_t byte : str) crc = kCrcTable[(crc ^ byte) & 0xFF] ^ crc >> 8;
    return crc;
}

}  // namespace Quillory
