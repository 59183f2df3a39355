#include "engine/render/materials/PngDecoder.h"

#include <stb/stb_image.h>

#include <climits>
#include <memory>

namespace Quillory {

std::vector<uint8_t> DecodePng(std::string_view file, int width, int height) {
    // Accept PNG files only. The library would also read many other formats.
    if (!file.starts_with("\x89PNG") || file.size() > INT_MAX) return {};
    const auto* bytes = reinterpret_cast<const stbi_uc*>(file.data());
    const auto size = static_cast<int>(file.size());
    int ownWidth = 0, ownHeight = 0, channels = 0;
    stbi_info_from_memory(bytes, size, &ownWidth, &ownHeight, &channels);
    if (ownWidth != width || ownHeight != height) return {};
    const std::unique_ptr<stbi_uc, decltype(&stbi_image_free)> rows(
        stbi_load_from_memory(bytes, size, &ownWidth, &ownHeight, &channels, 4), &stbi_image_free);
    if (!rows) return {};
    // Reverse the order of the rows: the file starts with the top one.
    const size_t stride = size_t(width) * 4;
    std::vector<uint8_t> pixels;
    pixels.reserve(stride * height);
    for (size_t row = height; row-- > 0;)
        pixels.insert(pixels.end(), rows.get() + row * stride, rows.get() + (row + 1) * stride);
    return pixels;
}

}  // namespace Quillory
