#pragma once

namespace Quillory {

struct ComponentExtensions {
    /// Carries a value from one range over to another, also beyond their ends.
    static constexpr float Remap(float value, float from1, float to1, float from2, float to2) {
        return (value - from1) / (to1 - from1) * (to2 - from2) + from2;
    }
};

}  // namespace Quillory
