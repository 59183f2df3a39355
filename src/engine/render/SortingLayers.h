#pragma once

#include <string_view>

namespace Quillory {

/// Transparent renderers are drawn in order of their sorting layer, and within a layer in order of their
/// `sortingOrder`.
struct SortingLayers {
    /// Layers with a lower rank are farther back. Unknown names count as "Default", which has rank 0.
    static constexpr int Rank(std::string_view name) {
        return name == "BackGround" ? -1 : name == "ForeGround" ? 1 : name == "UI" ? 2 : 0;
    }
};

}  // namespace Quillory
