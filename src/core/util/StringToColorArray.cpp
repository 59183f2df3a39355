/*
 * Reads each colour as one hexadecimal number and cuts it into four bytes, from the highest to the
 * lowest; lists are split at "|" first.
 */
#include "core/util/StringToColorArray.h"

#include <charconv>

#include "core/strings/StringFunctions.h"
#include "engine/base/Error.h"

namespace Quillory {

Color32 StringToColorArray::HexToColor32(std::string_view hex) {
    uint32_t value = 0;
    const char* end = hex.data() + hex.size();
    const auto [last, failure] = std::from_chars(hex.data(), end, value, 16);
    // `from_chars` stops at the first character that isn't a digit, so `last` must have reached
    // the end: "FF80G0" is rejected.
    if (hex.size() > 8 || failure != std::errc() || last != end) {
        throw Error("Not a colour: \"" + std::string(hex) + "\"");
    }
    // Six digits lack alpha, so it is set to opaque: FF8000 becomes FF8000FF.
    if (hex.size() == 6) value = value << 8 | 0xFF;
    const auto channel = [value](int shift) { return static_cast<uint8_t>(value >> shift); };
    return {channel(24), channel(16), channel(8), channel(0)};
}

std::vector<Color32> StringToColorArray::ParseStringToColorArray(std::string_view input) {
    std::vector<Color32> colors;
    for (const std::string_view hex : SplitFields(input, '|')) colors.push_back(HexToColor32(hex));
    return colors;
}

}  // namespace Quillory
