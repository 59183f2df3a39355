#pragma once

#include <cstdint>

namespace Quillory {

/// The layer in which a window is drawn.
enum class WindowType : int32_t { Normal, Fixed, Hint, Tutorial, FullScreenMask, Notice, MaxWindowType };

enum class WindowShowMode : int32_t {
    Normal,
    /// While the window is shown, all windows of the same type below it are hidden.
    HideOther,
};

/// Sorting order of the lowest canvas in each layer.
struct WindowTypeSortingOrder {
    static constexpr int32_t Normal = 0;
    static constexpr int32_t Fixed = 1000;
    static constexpr int32_t Hint = 2000;
    static constexpr int32_t Notice = 5000;

    /// Returns the sorting order for a window type. The types without a constant above use the same order as `Normal`.
    static constexpr int32_t GetOrderByWndType(WindowType wndType) {
        switch (wndType) {
            case WindowType::Fixed: return WindowTypeSortingOrder::Fixed;
            case WindowType::Hint: return WindowTypeSortingOrder::Hint;
            case WindowType::Notice: return WindowTypeSortingOrder::Notice;
            default: return WindowTypeSortingOrder::Normal;
        }
    }
};

}  // namespace Quillory
