#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/math/Color.h"

namespace Quillory {

/// Colours from hexadecimal texts. Both throw for anything that is not a number of at most 8 digits.
class StringToColorArray {
public:
    /// The colour of "FF8000" or, with its opacity, "FF800080".
    static Color32 HexToColor32(std::string_view hex);
    /// The colours of "FF0000|00FF00".
    static std::vector<Color32> ParseStringToColorArray(std::string_view input);
};

}  // namespace Quillory
