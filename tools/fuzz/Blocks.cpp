#include "net/QuickLZ.h"
#include "net/sockets/ConvertEndianHelper.h"

using Quillory::ConvertEndianHelper;

/// Decompresses a block into a buffer of exactly the size that the block states, so that the sanitizer catches every
/// write past its end.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size < 9) return 0;
    const uint32_t unpacked = data[0] & 2 ? ConvertEndianHelper::Read<uint32_t>(data + 5) : data[2];
    if (unpacked > 81920) return 0;
    std::vector<uint8_t> target(unpacked);
    const int result = Quillory::QuickLZ::Decompress({data, size}, target);
    if (result != -1 && result != static_cast<int>(unpacked)) std::abort();
    return 0;
}
