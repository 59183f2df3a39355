#pragma once

#include "engine/ui/RectTransform.h"

namespace Quillory {

/// Small helpers for components. Unused: the game calls `RectTransform::Of` instead.
struct ComponentExtensions {
    /// Returns the component's `RectTransform`, or null if it has a plain transform. Throws `Error` if `cp` is null.
    static RectTransform* rectTransform(const Component* cp) {
        return RectTransform::Of(need(cp, "component").GetTransform());
    }

    /// Maps a value from one range to another, without clamping it.
    static constexpr float Remap(float value, float from1, float to1, float from2, float to2) {
        return (value - from1) / (to1 - from1) * (to2 - from2) + from2;
    }
};

}  // namespace Quillory
