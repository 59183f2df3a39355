#pragma once

#include <cstdint>
#include <span>

namespace Quillory {

/// Unpacks the compressed bodies of received frames: QuickLZ 1.5.0 blocks of the levels 1 to 3.
struct QuickLZ {
    /// Unpacks a block. Gives the unpacked size in bytes; -1 for a broken block or one that does not fit the target.
    static int Decompress(std::span<const uint8_t> block, std::span<uint8_t> target);
};

}  // namespace Quillory
