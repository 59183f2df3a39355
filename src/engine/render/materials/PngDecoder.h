#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace Quillory {

/// Returns four bytes per pixel, in rows from the bottom up. Empty if the file is invalid, or if the image has a
/// different size.
std::vector<uint8_t> DecodePng(std::string_view file, int width, int height);

}  // namespace Quillory
