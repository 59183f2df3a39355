#pragma once

#include "engine/ui/RectTransform.h"

namespace Quillory {

/// Small helpers around components. Nothing in the game uses them: it asks `RectTransform::Of`.
struct ComponentExtensions {
    /// The component's rectangle; none under a plain transform. Throws `Error` without a component.
    static RectTransform* rectTransform(const Component* cp) {
        return RectTransform::Of(need(cp, "component").GetTransform());
    }

    /// Carries a value from one range over to another, also beyond their ends.
    static constexpr float Remap(float value, float from1, float to1, float from2, float to2) {
        return (value - from1) / (to1 - from1) * (to2 - from2) + from2;
    }
};

}  // namespace Quillory
