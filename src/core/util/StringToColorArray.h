#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/math/Color.h"

namespace Quillory {

/// Parses colours. Throws `Error` for anything but hexadecimal numbers of up to 8 digits.
class StringToColorArray {
public:
    /// Parses "FF8000" or, with alpha, "FF800080".
    static Color32 HexToColor32(std::string_view hex);
    /// Parses a list of colours, such as "FF0000|00FF00".
    static std::vector<Color32> ParseStringToColorArray(std::string_view input);
};

}  // namespace Quillory
