/*
 * Decodes a PNG in memory to RGBA pixels with the bottom row first. The result is empty if
 * decoding fails or the size isn't the expected one.
 */
#include "engine/render/PngDecoder.h"

#include <png.h>

namespace Quillory {

std::vector<uint8_t> DecodePng(std::string_view file, int width, int height) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    std::vector<uint8_t> pixels;
    if (png_image_begin_read_from_memory(&image, file.data(), file.size()) && image.width == uint32_t(width) &&
        image.height == uint32_t(height)) {
        image.format = PNG_FORMAT_RGBA;
        // Four bytes per pixel: 2 by 3 pixels need 24.
        pixels.resize(size_t(width) * height * 4);
        // A stride below zero puts the last row first.
        if (!png_image_finish_read(&image, nullptr, pixels.data(), -width * 4, nullptr)) pixels.clear();
    }
    png_image_free(&image);
    return pixels;
}

}  // namespace Quillory
