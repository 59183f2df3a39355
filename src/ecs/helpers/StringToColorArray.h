#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace Quillory {

struct Color32 {
    uint8_t r = 0, g = 0, b = 0, a = 255;

    bool operator==(const Color32&) const = default;
};

/// Colours from hexadecimal texts. Both throw for anything that is not a number of at most 8 digits.
class StringToColorArray {
public:
    /// "FF8000" or, with its opacity, "FF800080".
    static Color32 HexToColor32(std::string_view hex);
    /// "FF0000|00FF00"
    static std::vector<Color32> ParseStringToColorArray(std::string_view input);
};

}  // namespace Quillory
