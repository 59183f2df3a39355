#pragma once

#include <bit>
#include <cstdint>

namespace Quillory {

// The container: a header, `count` records sorted by name, their texts, then the bytes of each entry, aligned to 16.
// Entries of one name keep the order in which they were added. All numbers are little-endian.

static_assert(std::endian::native == std::endian::little);

struct BundleHeader {
    static constexpr char kMagic[8] = {'Q', 'B', 'U', 'N', 'D', 'L', 'E', '1'};

    char magic[8];
    uint32_t count;
    uint32_t textSize;
};

struct BundleRecord {
    /// Where the entry's bytes begin, counted from the start of the file.
    uint64_t offset;
    uint64_t size;
    /// Where the name begins, in bytes from the start of the texts; `title` and `kind` count likewise.
    uint32_t name;
    uint32_t nameSize;
    uint32_t title;
    uint32_t titleSize;
    uint32_t kind;
    uint32_t kindSize;
};

constexpr uint64_t kBundleAlignment = 16;

}  // namespace Quillory
