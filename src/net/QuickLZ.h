#pragma once

#include <cstdint>
#include <span>

namespace Quillory {

/// Decompresses the bodies of received frames: QuickLZ 1.5.0, levels 1 to 3.
struct QuickLZ {
    /// Returns the decompressed size in bytes, or -1 if the block is malformed or doesn't fit into `target`.
    static int Decompress(std::span<const uint8_t> block, std::span<uint8_t> target);
};

}  // namespace Quillory
