#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace Quillory {

/// Four bytes a pixel, rows from the bottom up. Empty when the file is broken or of another size.
std::vector<uint8_t> DecodePng(std::string_view file, int width, int height);

}  // namespace Quillory
