#pragma once

#include <bit>
#include <cstdint>

namespace Quillory {

// Format of a bundle file: a header, `count` records sorted by name, the string table, then the content of each entry,
// aligned to 16 bytes. Entries with the same name stay in the order in which they were added. All numbers are
// little-endian.

static_assert(std::endian::native == std::endian::little);

struct BundleHeader {
    static constexpr char kMagic[8] = {'Q', 'B', 'U', 'N', 'D', 'L', 'E', '1'};

    char magic[8];
    uint32_t count;
    uint32_t textSize;
};

struct BundleRecord {
    /// Position of the entry's bytes in the file.
    uint64_t offset;
    uint64_t size;
    /// Position of the name in the string table, in bytes.
    uint32_t name;
    uint32_t nameSize;
    /// Position of the title in the string table, in bytes.
    uint32_t title;
    uint32_t titleSize;
    /// Position of the kind in the string table, in bytes.
    uint32_t kind;
    uint32_t kindSize;
};

constexpr uint64_t kBundleAlignment = 16;

}  // namespace Quillory
