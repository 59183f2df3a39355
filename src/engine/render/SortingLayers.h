#pragma once

#include <string_view>

namespace Quillory {

/// What is transparent is drawn by sorting layer first, then by sorting order.
struct SortingLayers {
    /// Lower ones lie behind. Any name but these three counts as "Default", whose rank is 0.
    static constexpr int Rank(std::string_view name) {
        return name == "BackGround" ? -1 : name == "ForeGround" ? 1 : name == "UI" ? 2 : 0;
    }
};

}  // namespace Quillory
